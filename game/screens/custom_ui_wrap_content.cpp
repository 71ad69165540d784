/*
 * Shows a long list with a few child rows by letting a row's position decide which data it shows.
 * When the layer's clip window moves, WrapContent() shifts rows that are too far from its centre
 * by the length of the pool, and UpdateItem() has the callback fill them. Setting a count stores
 * maxIndex and raises mFirstTime, which makes WrapContent() refill unmoved rows too until the flag
 * is cleared. mCenterIndex is the data index at the origin of a simple list, so such a list can be
 * laid out around any entry.
 */
#include "game/screens/custom_ui_wrap_content.h"

#include <algorithm>
#include <cmath>

#include "core/flag.h"
#include "game/foundation/utility_objects.h"
#include "ui/controls.h"
#include "ui/layout.h"

COMPONENT(CustomUIWrapContent, Component)

static int Round(float value) { return int(std::lrint(value)); }

// -- finding the view

void CustomUIWrapContent::Awaken(FillRows fillsRows) {
    // A set mPanel marks this as done, so if a count arrives before OnStart(), the later call
    // doesn't fill the rows again. Without a layer above, mPanel stays null and the next call
    // tries again.
    if (mPanel) return;
    if (columnLimit > 0) mColumnLimitedHalfSize = float((columnLimit - 1) * otherItemSize) * 0.5f;
    if (!CacheScrollView()) return;
    if (fillsRows) {
        SortBasedOnScrollMovement();
        WrapContent();
        mFirstTime = false;
    } else if (mChildren.empty()) {
        mChildren = Children();
    }
    mPanel->OnClipMove.Set(this, &CustomUIWrapContent::OnMove);
    mDefaultPos = mScroll->Host()->LocalPosition();
    const Ref<Anchors> anchors = mPanel->Host()->Get<Anchors>();
    if (anchors && (anchors->left.target || anchors->right.target || anchors->top.target || anchors->bottom.target))
        Restart("CalcAnchorPos", After(0.05f, [this] { CalcAnchorPos(); }));
}

bool CustomUIWrapContent::CacheScrollView() {
    mPanel = Host()->Above<DrawLayer>();
    mScroll = mPanel ? mPanel->Host()->Get<ScrollView>() : Ref<ScrollView>();
    mHorizontal = mScroll && mScroll->movement == ScrollView::Movement::Horizontal;
    return bool(mScroll);
}

// Called when the screen's layout has placed the scroll view. Updates the view's rest position.
void CustomUIWrapContent::CalcAnchorPos() {
    mPanel->Host()->Get<Anchors>()->Update();
    // A list laid out around a centre entry keeps its positions here.
    if (mCenterIndex == -1) ResetChildPositions(Children(), 0);
    const Rect content = WidgetBounds(mPanel->Host(), mPanel->Host(), HIDDEN_TOO);
    const Vector2 offset = mPanel->OffsetToFit(content, mScroll->pivot);
    mDefaultPos += mHorizontal ? Vector3(offset.x, 0, 0) : Vector3(0, offset.y, 0);
    mFirstTime = true;
    WrapContent();
    mFirstTime = false;
    ScrollIntoBoundsAtOnce();
}

CustomUIWrapContent::Rows CustomUIWrapContent::Children() const {
    return Rows(Host()->Children().begin(), Host()->Children().end());
}

void CustomUIWrapContent::SortBasedOnScrollMovement() {
    if (!CacheScrollView()) return;
    mChildren = Children();
    // The topmost or leftmost row comes first: rows at y = 0, -100 and -200 get the keys 0, 100
    // and 200. Cells on the same line have equal keys and keep their child order.
    std::ranges::stable_sort(mChildren, {}, [this](const Ref<Object>& row) {
        return mHorizontal ? row->LocalPosition().x : -row->LocalPosition().y;
    });
    ResetChildPositions(mChildren, 0);
}

// -- positions and data indices

bool CustomUIWrapContent::IsBackward() const {
    // Relies on the numeric order of the pivots, three to a line: remainder 2 means aligned right,
    // and values below 3 mean aligned at the top.
    const int pivot = mScroll ? int(mScroll->pivot) : 0;
    return mHorizontal ? pivot % 3 == 2 : pivot < 3;
}

void CustomUIWrapContent::ResetChildPositions(const Rows& rows, int start) {
    const float rowStep = float(IsBackward() ? -itemSize : itemSize);
    for (int i = 0; i < int(rows.size()); ++i) {
        const float scrollPosition = rowStep * float(columnLimit > 0 ? i / columnLimit : start + i);
        const float crossPosition =
            columnLimit > 0 ? float(i % columnLimit * otherItemSize) - mColumnLimitedHalfSize : 0.f;
        rows[size_t(i)]->SetLocalPosition(mHorizontal ? Vector3(scrollPosition, crossPosition, 0)
                                                      : Vector3(crossPosition, scrollPosition, 0));
    }
}

int CustomUIWrapContent::GetRealIndex(Vector3 position) const {
    if (itemSize <= 0) return 0;
    if (!mChildren.empty()) position += Host()->LocalPosition();
    const float linesFromOrigin = (IsBackward() ? -1.f : 1.f) * ScrollCoordinate(position) / float(itemSize);
    if (columnLimit > 0 && otherItemSize > 0) {
        const float crossPosition = mHorizontal ? position.y : position.x;
        return Round((crossPosition + mColumnLimitedHalfSize) / float(otherItemSize)) +
               columnLimit * Round(linesFromOrigin);
    }
    return Round(linesFromOrigin) + IndexAtOrigin();
}

// -- recycling rows

void CustomUIWrapContent::WrapContent() {
    // With an itemSize of 0 the pool would have no length, and the loop that moves a row might
    // never end.
    if (!mPanel || itemSize <= 0) return;
    const int rowCount = int(mChildren.size());
    const int lineCount = columnLimit > 0 ? (rowCount + columnLimit - 1) / columnLimit : rowCount;
    const float poolLength = float(itemSize * lineCount);
    const auto corners = mPanel->Corners();
    const float viewCenter =
        (ScrollCoordinate(Host()->ToLocal(corners[0])) + ScrollCoordinate(Host()->ToLocal(corners[2]))) / 2;

    bool areAllRowsMoved = true;
    for (int i = 0; i < int(mChildren.size()); ++i) {
        const Ref<Object> row = mChildren[size_t(i)];
        if (!row) continue;
        // The view may have jumped by more than the length of the pool, so move the row repeatedly.
        Vector3 position = row->LocalPosition();
        bool isMoved = false;
        // Five rows 100 apart make a pool of 500, so a row more than 250 from the centre moves by
        // 500. Near the ends of the data the index check stops this, and the row stays where it
        // is.
        for (float offset = viewCenter - ScrollCoordinate(position); std::abs(offset) > poolLength / 2;
             offset = viewCenter - ScrollCoordinate(position)) {
            Vector3 newPosition = position;
            (mHorizontal ? newPosition.x : newPosition.y) += std::copysign(poolLength, offset);
            if (!IsInIndexRange(GetRealIndex(newPosition))) break;
            position = newPosition;
            isMoved = true;
        }
        if (isMoved) row->SetLocalPosition(position);
        areAllRowsMoved = areAllRowsMoved && isMoved;
        UpdateItem(isMoved || mFirstTime, row, i);
    }
    // The view is released from its bounds when this pass has moved every row, which is also the
    // result for an empty pool.
    if (mScroll) mScroll->SetStaysInBounds(!areAllRowsMoved);
    onWrappedContent();
}

void CustomUIWrapContent::UpdateItem(bool needsRefill, const Ref<Object>& child, int poolIndex) {
    const int index = GetRealIndex(child->LocalPosition());
    // This comes before the needsRefill test, so an unmoved row is also hidden once its index is
    // out of range. It is shown again only by a refill.
    if (!IsLoop && (index < 0 || index > maxIndex)) return child->SetActive(false);
    if (!needsRefill) return;
    child->SetActive(true);
    child->name = std::to_string(index);
    onInitializeItem(child, poolIndex, index);
}

void CustomUIWrapContent::UpdateItemForReflash() {
    // The copy keeps the loop valid if onInitializeItem changes mChildren, for example by
    // resetting the list.
    const Rows rows = mChildren;
    for (int i = 0; i < int(rows.size()); ++i)
        if (rows[size_t(i)]) UpdateItem(true, rows[size_t(i)], i);
}

// Leaves mChildren as it is. A later RefreshContents() of a list that isn't endless then finds no
// active row and starts from the top.
void CustomUIWrapContent::HideChildItem() {
    for (const Ref<Object>& row : Children()) row->SetActive(false);
}

// -- the number of rows

void CustomUIWrapContent::SetCount(int count) {
    // Finds mScroll first, or the new count couldn't be sent to the view, whose scroll bar depends
    // on it.
    if (!mPanel) Awaken();
    mFirstTime = true;
    maxIndex = count - 1;
    if (mScroll) mScroll->Host()->Send("OnUpdateItemCount", count);
}

void CustomUIWrapContent::ResetContents(int count) {
    SetCount(count);
    mCenterIndex = -1;
    mChildren.clear();
    ResetPosition();  // while mChildren is empty, so that this scrolling doesn't fill any rows
    for (const Ref<Object>& row : Children()) {
        const bool isUsed = IsLoop || int(mChildren.size()) <= maxIndex;
        row->SetActive(isUsed);
        if (isUsed) mChildren.push_back(row);
    }
    ResetChildPositions(mChildren, 0);
    WrapContent();
    mFirstTime = false;
    ScrollIntoBoundsAtOnce();
    if (!Host()->IsActive()) return;
    // The view is passed as an argument because a coroutine keeps its parameters across co_await,
    // whereas captures would be lost with the temporary lambda.
    Restart("ScrollModifier", [](Ref<ScrollView> view) -> Routine {
        co_await EndOfFrame();
        if (!view) co_return;
        for (const Ref<Slider>& scrollbar : {view->verticalBar, view->horizontalBar})
            if (scrollbar) scrollbar->ShowValue(0);
    }(mScroll));
}

void CustomUIWrapContent::RefreshContents(int count) {
    SetCount(count);
    if (!IsLoop) {
        std::vector<int> shownIndices;
        // Read before any row is moved, since the positions still tell which data was on screen.
        for (const Ref<Object>& row : Children())
            if (row->IsActiveSelf()) shownIndices.push_back(GetRealIndex(row->LocalPosition()));
        if (shownIndices.empty()) return ResetContents(count);
        const auto [lowestIndex, highestIndex] = std::ranges::minmax(shownIndices);
        if (highestIndex > maxIndex)
            MoveRowsToNewEnd();
        else if (int(mChildren.size()) < Host()->Count())
            RestoreRows(lowestIndex);
    }
    WrapContent();
    mFirstTime = false;
    ScrollIntoBoundsAtOnce();
}

// After the list has become shorter: moves the rows back into it, and hides rows for which there is no data.
void CustomUIWrapContent::MoveRowsToNewEnd() {
    // If 5 rows showed 6 to 10 and the count drops to 8, start is 3 and they show 3 to 7. With a
    // count of 3, start is -2, so two rows are hidden and the others show 0 to 2.
    int start = maxIndex + 1 - int(mChildren.size());
    for (; start < 0 && !mChildren.empty(); ++start) {
        mChildren.front()->SetActive(false);
        mChildren.erase(mChildren.begin());
    }
    ResetChildPositions(mChildren, start - IndexAtOrigin());
}

// After the list has become longer: uses hidden rows again.
void CustomUIWrapContent::RestoreRows(int start) {
    const Rows rows = Children();
    // The limit keeps the pool from outgrowing the data: with 5 children and a count of 4, the
    // last child stays hidden.
    for (int i = 0; i < int(rows.size()) && i <= maxIndex; ++i) {
        if (std::ranges::find(mChildren, rows[size_t(i)]) != mChildren.end()) continue;
        rows[size_t(i)]->SetActive(true);
        mChildren.push_back(rows[size_t(i)]);
    }
    ResetChildPositions(mChildren, start - IndexAtOrigin());
}

// -- scrolling by code

void CustomUIWrapContent::ResetPosition() {
    if (!mScroll) return;
    // Stops movement that is still going on, which could carry the view away from its rest
    // position again.
    mScroll->Halt();
    const Vector3 offset = mDefaultPos - mScroll->Host()->LocalPosition();
    mScroll->MoveBy(mHorizontal ? Vector2(offset.x, 0) : Vector2(0, offset.y));
}

void CustomUIWrapContent::ScrollIntoBoundsAtOnce() {
    if (!mScroll) return;
    const Vector2 offset = mPanel->OffsetToFit(mScroll->ContentBounds(), mScroll->pivot);
    mScroll->MoveBy(mHorizontal ? Vector2(offset.x, 0) : Vector2(0, offset.y));
}

Ref<Object> CustomUIWrapContent::SetCenter(int count, int dataIndex, ResetRows mustReset) {
    SetCount(count);
    return SetCenter(dataIndex, mustReset);
}

Ref<Object> CustomUIWrapContent::SetCenter(int dataIndex, ResetRows mustReset) {
    if (!mPanel) Awaken();
    if (mChildren.empty()) return {};
    const int middleIndex = int(mChildren.size()) / 2;
    if (mustReset || dataIndex != mCenterIndex) {
        mCenterIndex = dataIndex;
        mFirstTime = true;
        // Puts the middle row at the origin, which now stands for dataIndex. With 5 rows and
        // dataIndex 10, they start at -2 and stand for 8 to 12.
        ResetChildPositions(mChildren, -middleIndex);
        WrapContent();
        ResetPosition();
        ScrollIntoBoundsAtOnce();
    } else {
        WrapContent();
    }
    mFirstTime = false;
    return mChildren[size_t(middleIndex)];
}

void CustomUIWrapContent::MoveToCenter(int realIndex, int count) {
    if (realIndex == 0 || !mScroll || itemSize <= 0) return;
    const int visibleRowCount = int(mPanel->region.height) / itemSize;
    if (visibleRowCount >= count) return;
    const bool isNearEnd = realIndex >= count - visibleRowCount;
    if (!isNearEnd && realIndex < visibleRowCount) return;
    // The distance is measured from the start of the list but applied to the current position, so
    // the view must be at the start. With 5 visible rows of 100 and a count of 20, index 10 moves
    // by 900, which leaves one row above it. Index 18 is near the end and moves by 1600, 100 too
    // far, which RestrictWithinBounds() corrects.
    mScroll->MoveBy({0, float(itemSize * (realIndex - (isNearEnd ? 2 : 1)))});
    WrapContent();
    if (isNearEnd) mScroll->RestrictWithinBounds();
}

// Hidden rows in the pool are compared too, and of two equally near rows the earlier one wins. The
// result is null before the layer is found or if the pool is empty.
Ref<Object> CustomUIWrapContent::GetCenterItem() const {
    Ref<Object> nearestRow;
    float leastDistance = 999999;
    if (!mPanel) return nearestRow;
    const Rect window = mPanel->Window();
    const Vector3 viewCenter(window.x + window.width / 2, window.y + window.height / 2, 0);
    for (const Ref<Object>& row : mChildren) {
        const float offset =
            std::abs(ScrollCoordinate(row->LocalPosition() + Host()->LocalPosition()) - ScrollCoordinate(viewCenter));
        if (offset >= leastDistance) continue;
        leastDistance = offset;
        nearestRow = row;
    }
    return nearestRow;
}
