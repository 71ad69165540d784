/*
 * Turns pages by centring one child of a container at a time. A request first rebuilds the sorted
 * page list, then finds the centred page's index in it, adds a step, clamps the result and hands
 * that page to CenterOnChild. CollectPages has to come first, because CurrentPage and
 * GetValidIndex both read the list it fills. The two derived views differ in when they ask for a
 * page: one during the drag, the other on release.
 */
#include "game/screens/ui_scroll_view_smooth.h"

#include <algorithm>
#include <cmath>

#include "core/flag.h"

COMPONENT(UIScrollViewPages, ScrollView)
COMPONENT(UIScrollViewSmooth, UIScrollViewPages)
COMPONENT(UIScrollViewSmoothSecond, UIScrollViewPages)

// -- pages

bool UIScrollViewPages::CollectPages() {
    m_childList.clear();
    if (!m_centerOnChild) return false;
    for (Object* page : m_centerOnChild->Host()->Children()) m_childList.emplace_back(page);
    const bool isVertical = IsVertical();
    // Index 0 is the leftmost or lowest page. Pages at equal positions keep their order as
    // children.
    std::ranges::stable_sort(
        m_childList, {}, [=](const Ref<Object>& page) { return isVertical ? page->Position().y : page->Position().x; });
    return !m_childList.empty();
}

int UIScrollViewPages::CurrentPage() const {
    const Ref<Object> centeredPage = m_centerOnChild ? m_centerOnChild->CenteredObject() : Ref<Object>();
    if (!centeredPage) return -1;
    // Pages are matched by name, so each needs its own; among equal names the first index is
    // returned.
    const auto found =
        std::ranges::find(m_childList, centeredPage->name, [](const Ref<Object>& page) { return page->name; });
    return found == m_childList.end() ? -1 : int(found - m_childList.begin());
}

int UIScrollViewPages::GetValidIndex(int index) const {
    // With 3 pages, 3 becomes 2 and -1 becomes 0. An empty list also gives 0, which is no valid
    // index then, so callers check CollectPages first.
    return std::max(0, std::min(index, int(m_childList.size()) - 1));
}

void UIScrollViewPages::CenterOn(bool isNext) {
    // If no page is centred, CurrentPage gives -1, and both directions lead to page 0.
    if (CollectPages())
        m_centerOnChild->CenterOn(m_childList[size_t(GetValidIndex(CurrentPage() + (isNext ? 1 : -1)))]);
}

// Touches are ignored until the page has arrived and CenterOnChild sets `isScroll` again.
void UIScrollViewPages::OnMoveScroll(bool isNext) {
    SetIsScroll(false);
    CenterOn(isNext);
}

void UIScrollViewPages::OnMoveScroll(int pageOffset, AtOnce atOnce) {
    if (!m_centerOnChild) return;
    SetIsScroll(false);
    if (!CollectPages()) return;
    // Without a centred object, counting starts at page 0, so an offset of 1 leads to page 1.
    const int from = m_centerOnChild->CenteredObject() ? CurrentPage() : 0;
    m_centerOnChild->CenterOn(m_childList[size_t(GetValidIndex(from + pageOffset))], atOnce);
}

void UIScrollViewPages::OnSetScrollPosition(int page) {
    if (!m_centerOnChild) return;
    SetIsScroll(false);
    if (CollectPages()) m_centerOnChild->CenterOn(m_childList[size_t(GetValidIndex(page))], AT_ONCE);
}

void UIScrollViewPages::ScrollByWheel(float notches) {
    // OnMoveScroll clears `isScroll`, so further notches are ignored while the page is moving.
    if (isScroll && CanScroll()) OnMoveScroll(notches < 0);
}

// -- one page per touch

void UIScrollViewSmooth::Press(bool isDown, Resets isReset) {
    if (isScroll) m_dragCount = 0;
    ScrollView::Press(isDown, isReset);
}

void UIScrollViewSmooth::Drag() {
    // Only the first drag after a press gets past the counter, which keeps a long swipe from
    // turning several pages.
    if (!isTouched || !isScroll || m_dragCount++ > 0) return;
    const Vector3 point = TouchPoint();
    const float deltaX = point.x - std::exchange(lastPoint, point).x;
    if (deltaX != 0) CenterOn(deltaX < 0);
}

void UIScrollViewSmooth::CenterOn(bool isNext) {
    if (!m_centerOnChild) return;
    if (onCenter) onCenter(isNext);
    UIScrollViewPages::CenterOn(isNext);
}

// -- content that follows the touch

void UIScrollViewSmoothSecond::Press(bool isDown, Resets isReset) {
    // The release doesn't reach ScrollView::Press, so the touch flags are cleared here instead.
    if (isDown) return ScrollView::Press(isDown, isReset);
    isTouched = isDragging = false;
    if (!isScroll) return;  // already moving to a requested page
    const MoveDirection direction = PressedMoveDirecton();
    if (!CollectPages()) return;
    // A slow release gives step 0, which pulls the content back to the page that is centred.
    const int pageStep = direction == MoveDirection::LEFET ? -1 : direction == MoveDirection::RIGHT ? 1 : 0;
    m_centerOnChild->CenterOn(m_childList[size_t(GetValidIndex(CurrentPage() + pageStep))]);
}

UIScrollViewSmoothSecond::MoveDirection UIScrollViewSmoothSecond::PressedMoveDirecton() const {
    // Distance that the content coasts per unit of momentum, with the usual deceleration.
    static const float s_coastFactor = 0.06f * (std::pow(0.991f, 1000.f) - 1) / std::log(0.991f);
    // The factor is about 6.64, so with MinDragMoveValue at 0.3, momentum times momentumAmount
    // must reach about 4.5 to turn the page. The minus sign makes content that moves left lead to
    // the page on the right.
    const Vector3 coastOffset = -momentum * momentumAmount * s_coastFactor * 0.01f;
    const float distance = movement == Movement::Horizontal ? coastOffset.x : coastOffset.y;
    if (std::abs(distance) < MinDragMoveValue) return MoveDirection::CURRENT;
    return distance > 0 ? MoveDirection::RIGHT : MoveDirection::LEFET;
}
