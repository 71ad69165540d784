// Shows a long list with few rows: children of its object that leave the window are moved to the other end and filled
// again. They are `itemSize` apart in the direction of the scroll view above. With `columnLimit`, they form a grid. Row
// 0 is at the object's origin, so the object itself must be at 0 in that direction.
#pragma once
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "ui/layer.h"
#include "ui/scroll_view.h"

class CustomUIWrapContent : public Component {
public:
    int itemSize = 100;              // distance between rows
    int minIndex = 0, maxIndex = 0;  // range of data indices; maxIndex is set with the count
    bool IsLoop = false;             // endless: also uses data indices below 0 and above the last one
    int columnLimit = 0;             // cells per row; 0 for a simple list
    int otherItemSize = 0;           // distance between the cells of a row
    FIELDS(itemSize, minIndex, maxIndex, IsLoop, columnLimit, otherItemSize)

    Callback<Ref<Object>, int, int> onInitializeItem;  // row, its index in the pool, data index to show
    Callback<> onWrappedContent;

    void ResetContents(int count);    // scrolls to the start
    void RefreshContents(int count);  // keeps the scroll position
    using ResetRows = Flag<struct ResetRowsTag>;
    Ref<Object> SetCenter(int count, int dataIndex, ResetRows mustReset);
    Ref<Object> SetCenter(int dataIndex, ResetRows mustReset);  // returns the middle one of the reused rows
    void MoveToCenter(int realIndex, int count);
    Ref<Object> GetCenterItem() const;
    void UpdateItemForReflash();  // fills all rows again
    void HideChildItem();
    void SetLoop(bool isLoop) { IsLoop = isLoop; }
    bool IsInIndexRange(int index) const { return IsLoop || (index >= minIndex && index <= maxIndex); }
    void WrapContent();
    void SortBasedOnScrollMovement();
    int GetRealIndex(Vector3 position) const;
    virtual void UpdateItem(bool needsRefill, const Ref<Object>& child, int poolIndex);
    virtual void OnMove(Ref<DrawLayer>) { WrapContent(); }

protected:
    void OnStart() override { Awaken(FILL_ROWS); }

private:
    using Rows = std::vector<Ref<Object>>;
    using FillRows = Flag<struct FillRowsTag>;
    static constexpr FillRows FILL_ROWS = true;  // fills the rows at once, not when the count is set
    void Awaken(FillRows fillsRows = false);
    bool CacheScrollView();
    void SetCount(int count);
    void ResetChildPositions(const Rows& rows, int start);
    void ResetPosition();
    void CalcAnchorPos();
    void ScrollIntoBoundsAtOnce();
    void MoveRowsToNewEnd();
    void RestoreRows(int start);
    Rows Children() const;
    float ScrollCoordinate(Vector3 position) const { return mHorizontal ? position.x : position.y; }
    bool IsBackward() const;                                                     // rows continue leftwards or downwards
    int IndexAtOrigin() const { return mCenterIndex == -1 ? 0 : mCenterIndex; }  // data index at the object's origin

    Ref<DrawLayer> mPanel;
    Ref<ScrollView> mScroll;
    bool mHorizontal = false, mFirstTime = true;
    Rows mChildren;  // rows in use
    int mCenterIndex = -1;
    float mColumnLimitedHalfSize = 0;
    Vector3 mDefaultPos;  // rest position of the scroll view
};
