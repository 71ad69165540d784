#include "game/screens/custom_drag_scroll_view.h"

#include <cmath>

COMPONENT(DragForwarder, Component)
COMPONENT(CustomDragScrollView, DragForwarder)
COMPONENT(CustomHVDragScrollView, DragForwarder)

// -- finding the view

void DragForwarder::OnWake() {
    Pressed(Host());                              // adds a touch area if there is none
    Host()->Get<TouchArea>()->SetScrolls(false);  // or the view would receive each drag twice
}

void DragForwarder::OnEnable() {
    if (!scrollView && draggablePanel) scrollView = std::exchange(draggablePanel, {});
    if (mStarted && (mAutoFind || !mScroll)) FindScrollView();
}

void DragForwarder::OnStart() {
    mStarted = true;
    FindScrollView();
}

void DragForwarder::FindScrollView() {
    const Ref<ScrollView> nearestView = Host()->Above<ScrollView>();
    if (!scrollView) scrollView = nearestView;
    if (scrollView == nearestView) mAutoFind = true;
    mScroll = scrollView;
}

void DragForwarder::UpdateNearestView() {
    if (mAutoFind) scrollView = mScroll = Host()->Above<ScrollView>();
}

void DragForwarder::ScrollByWheel(float notches) {
    if (scrollView && IsActiveAndEnabled()) scrollView->ScrollByWheel(notches);
}

// -- dragging one view

void CustomDragScrollView::Press(bool pressed) {
    if (mAutoFind && mScroll != scrollView) {  // `scrollView` was changed by code
        mScroll = scrollView;
        mAutoFind = false;
    }
    if (!scrollView || !(pressed ? IsActiveAndEnabled() : mPressed)) return;
    mPressed = pressed;
    scrollView->Press(pressed);
    if (pressed) return;
    UpdateNearestView();
    if (isOnlyCheckDrag && centerChild) centerChild->Recenter();
}

void CustomDragScrollView::Drag(Vector2) {
    if (scrollView && IsActiveAndEnabled()) scrollView->Drag();
}

// -- dragging a vertical or a horizontal view

void CustomHVDragScrollView::FindScrollView() {
    if (mAutoFind) scrollView = Host()->Above<ScrollView>();
    DragForwarder::FindScrollView();
}

// Also forwards the release if the views have been disabled since the press.
void CustomHVDragScrollView::Press(bool pressed) {
    if (!scrollView || !(pressed ? scrollView->isScroll && IsActiveAndEnabled() : mPressed)) return;
    mPressed = pressed;
    m_isDirection = false;
    scrollView->Press(pressed);
    if (scrollViewH) scrollViewH->Press(pressed);
    if (!pressed) UpdateNearestView();
}

void CustomHVDragScrollView::Drag(Vector2 step) {
    if (!mPressed) return;
    if (!m_isDirection) {
        if (std::abs(step.x) == std::abs(step.y)) return;
        m_isDirection = true;
        m_isVertical = std::abs(step.x) < std::abs(step.y);
        mScroll = m_isVertical ? scrollView : scrollViewH;
        if (mScroll) mScroll->Press(true, ScrollView::RESET);
    }
    if (mScroll && IsActiveAndEnabled()) mScroll->Drag();
}

// If a RecyclingList hides the touched row, the view stays pressed until the release.
void CustomHVDragScrollView::OnDisable() {
    if (!mPressed || !mScroll || mScroll->Host()->Below<RecyclingList>()) return;
    mScroll->Press(false);
    mScroll = {};
}
