/*
 * Compares the position of one object with two markers and passes two flags to the callback given
 * to Init. Init subscribes to the scroll view only if the list doesn't fit; from then on, a drag
 * or momentum starts a routine that repeats the check each frame, and the end of either stops it.
 * The subclasses supply the axis and the markers.
 */
#include "game/screens/ui_object_fixed_using_grid.h"

COMPONENT(UIObjectFixedUsingGrid, MonoBehaviourObject)
COMPONENT(UIObjectFixedTopDownUsingGrid, UIObjectFixedUsingGrid)
COMPONENT(UIObjectFixedLeftRightUsingGrid, UIObjectFixedUsingGrid)

void UIObjectFixedUsingGrid::Init(int itemCount, Ref<Object> target, EdgeCallback callback) {
    m_transTarget = target;
    m_callback = std::move(callback);
    if (!scrollview) return Clear();
    // Drops the handlers of an earlier Init, which would otherwise keep running for a list that
    // now fits.
    for (Event<>* event : {&scrollview->OnDragStarted, &scrollview->OnMomentumMove, &scrollview->OnDragFinished,
                           &scrollview->OnStoppedMoving})
        event->Clear();
    if (!IsScrollable(itemCount)) return Clear();
    scrollview->OnDragStarted.Set(this, &UIObjectFixedUsingGrid::OnScrollStart);
    scrollview->OnMomentumMove.Set(this, &UIObjectFixedUsingGrid::OnScrollStart);
    scrollview->OnDragFinished.Set(this, &UIObjectFixedUsingGrid::OnScrollEnd);
    scrollview->OnStoppedMoving.Set(this, &UIObjectFixedUsingGrid::OnScrollEnd);
    // Set before the first check, because TargetPosition converts into this object's space. The
    // markers' local positions must be in the same space.
    m_transParent = scrollview->Host()->Parent();
    CheckTopBottomContents();
}

void UIObjectFixedUsingGrid::Clear() {
    OnScrollEnd();
    ReportRowVisible();
}

void UIObjectFixedUsingGrid::OnScrollStart() { Restart("UpdateScroll", UpdateScroll()); }

Routine UIObjectFixedUsingGrid::UpdateScroll() {
    while (true) {
        CheckTopBottomContents();
        co_await NextFrame();
    }
}

Vector3 UIObjectFixedUsingGrid::TargetPosition() const {
    const Vector3 position = m_transTarget->Position();
    return m_transParent ? m_transParent->ToLocal(position) : position;
}

Rect UIObjectFixedUsingGrid::Region() const {
    const Ref<DrawLayer> layer = scrollview ? scrollview->Layer() : Ref<DrawLayer>();
    return layer ? layer->region : Rect{};
}

static bool ExceedsView(int count, float viewSize, float cellSize) {
    // Only whole cells count: a view of 500 with cells of 120 holds int(4.17) = 4, so 5 items
    // scroll and 4 don't.
    return cellSize > 0 && int(viewSize / cellSize) < count;
}

// -- vertical lists

bool UIObjectFixedTopDownUsingGrid::IsScrollable(int itemCount) const {
    return grid && ExceedsView(itemCount, Region().height, grid->cellHeight);
}

void UIObjectFixedTopDownUsingGrid::CheckTopBottomContents() {
    if (!m_transTarget || !transTopContent || !transBottomContent) return ReportRowVisible();
    const float y = TargetPosition().y, top = transTopContent->LocalPosition().y,
                bottom = transBottomContent->LocalPosition().y;
    // y grows upwards: with markers at 200 and -200, a target at 250 gives (true, false).
    m_callback(top < y, y < bottom);
}

// -- horizontal lists

bool UIObjectFixedLeftRightUsingGrid::IsScrollable(int itemCount) const {
    return grid && ExceedsView(itemCount, Region().width, grid->cellWidth);
}

void UIObjectFixedLeftRightUsingGrid::CheckTopBottomContents() {
    if (!m_transTarget || !transLeftContent || !transRightContent) return ReportRowVisible();
    const float x = TargetPosition().x, left = transLeftContent->LocalPosition().x,
                right = transRightContent->LocalPosition().x;
    m_callback(x < left, right < x);
}
