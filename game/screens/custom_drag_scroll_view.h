// Forwards the touches of a widget in a scroll view to a given view, or to one of two nested views.
#pragma once
#include "ui/scroll_view.h"

class DragForwarder : public Component, public Touchable {  // base of the two components below
public:
    Ref<ScrollView> scrollView;      // null: the nearest scroll view above this object
    Ref<ScrollView> draggablePanel;  // the name of `scrollView` in older layouts
    FIELDS(scrollView, draggablePanel)

    virtual void FindScrollView();
    void ScrollByWheel(float notches) override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnStart() override;
    bool IsActiveAndEnabled() const { return IsEnabled() && Host()->IsActive(); }
    void UpdateNearestView();  // finds the view again, since the widget may have a new parent

    Ref<ScrollView> mScroll;  // the view in use
    bool mAutoFind = false, mStarted = false, mPressed = false;
};

class CustomDragScrollView : public DragForwarder {
public:
    bool isOnlyCheckDrag = false;
    Ref<CenterOnChild> centerChild;  // if isOnlyCheckDrag: centres a page on release
    FIELDS(isOnlyCheckDrag, centerChild)

    void Press(bool pressed) override;
    void Drag(Vector2 step) override;
};

class CustomHVDragScrollView : public DragForwarder {  // The first movement of a touch selects the view. Not used yet.
public:
    Ref<ScrollView> scrollViewH;  // `scrollView` is the vertical one
    FIELDS(scrollViewH)

    void FindScrollView() override;
    void Press(bool pressed) override;
    void Drag(Vector2 step) override;

protected:
    void OnDisable() override;

private:
    bool m_isDirection = false;  // the view was selected for this touch
    bool m_isVertical = false;
};
