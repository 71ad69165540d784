// A long list on few rows: its object's children are moved to the other end as they leave the window, and filled anew.
// They lie `itemSize` apart along the scroll view above, in a grid with `columnLimit`. Row 0 rests at the object's
// origin, so that stands at 0 along the scrolling.
#pragma once
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "ui/layer.h"
#include "ui/scroll_view.h"

class CustomUIWrapContent : public Component {
public:
    int itemSize = 100;              // from row to row
    int minIndex = 0, maxIndex = 0;  // of the data shown; the latter is set with the count
    bool IsLoop = false;             // without ends: data indices below 0 and above the last are asked for, too
    int columnLimit = 0;             // cells in a row; 0: one, and no grid
    int otherItemSize = 0;           // from cell to cell in a row
    FIELDS(itemSize, minIndex, maxIndex, IsLoop, columnLimit, otherItemSize)

    Callback<Ref<Object>, int, int> onInitializeItem;  // the row, its place in the pool, the data index to show
    Callback<> onWrappedContent;

    void ResetContents(int count);    // from the start
    void RefreshContents(int count);  // where it stands
    using Anew = Flag<struct AnewTag>;
    Ref<Object> SetCenter(int count, int dataIndex, Anew reset);
    Ref<Object> SetCenter(int dataIndex, Anew reset);  // gives the row that shows it
    void MoveToCenter(int realIndex, int count);
    Ref<Object> GetCenterItem() const;
    void UpdateItemForReflash();  // fills every row again
    void HideChildItem();
    void SetLoop(bool isLoop) { IsLoop = isLoop; }
    bool IsInIndexRange(int index) const { return IsLoop || (index >= minIndex && index <= maxIndex); }
    void WrapContent();
    void SortBasedOnScrollMovement();
    int GetRealIndex(Vector3 position) const;
    virtual void UpdateItem(bool isUpdate, const Ref<Object>& child, int wrapIndex);
    virtual void OnMove(Ref<DrawLayer>) { WrapContent(); }

protected:
    void OnStart() override { Awaken(FILLED); }

private:
    using Rows = std::vector<Ref<Object>>;
    using Filled = Flag<struct FilledTag>;
    static constexpr Filled FILLED = true;  // else whoever tells the count fills the rows
    void Awaken(Filled isFilled = false);
    bool CacheScrollView();
    void SetCount(int count);
    void ResetChildPositions(const Rows& rows, int start);
    void ResetPosition();
    void CalcAnchorPos();
    void RestrictAtOnce();
    void StepBack();
    void TakeBack(int start);
    Rows Children() const;
    float Along(Vector3 position) const { return mHorizontal ? position.x : position.y; }
    bool IsBackward() const;                                                  // rows follow each other against the axis
    int FirstIndex() const { return mCenterIndex == -1 ? 0 : mCenterIndex; }  // of the data, at the object's origin

    Ref<DrawLayer> mPanel;
    Ref<ScrollView> mScroll;
    bool mHorizontal = false, mFirstTime = true;
    Rows mChildren;  // the pool
    int mCenterIndex = -1;
    float mColumnLimitedHalfSize = 0;
    Vector3 mDefaultPos;  // of the scroll view at rest
};
