// Sits on a widget inside a scroll view and hands its touches on: to a view of choice, or to one of two nested views.
#pragma once
#include "ui/scroll_view.h"

class DragForwarder : public Component, public Touchable {  // what both have in common
public:
    Ref<ScrollView> scrollView;      // none: the nearest above
    Ref<ScrollView> draggablePanel;  // where older layouts name it
    FIELDS(scrollView, draggablePanel)

    virtual void FindScrollView();
    void Wheel(float notches) override;

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnStart() override;
    bool IsWorking() const { return IsEnabled() && Host()->IsActive(); }
    void TakeNearest();  // as the widget may have been put elsewhere

    Ref<ScrollView> mScroll;  // the one in use
    bool mAutoFind = false, mStarted = false, mPressed = false;
};

class CustomDragScrollView : public DragForwarder {
public:
    bool isOnlyCheckDrag = false;
    Ref<CenterOnChild> centerChild;  // with the flag: settles on a page when the finger lifts
    FIELDS(isOnlyCheckDrag, centerChild)

    void Press(bool pressed) override;
    void Drag(Vector2 step) override;
};

class CustomHVDragScrollView : public DragForwarder {  // the first movement decides which of the two scrolls
public:
    Ref<ScrollView> scrollViewH;  // `scrollView` is the vertical one
    FIELDS(scrollViewH)

    void FindScrollView() override;
    void Press(bool pressed) override;
    void Drag(Vector2 step) override;

protected:
    void OnDisable() override;

private:
    bool m_isDirection = false;  // decided for this touch
    bool m_isVertical = false;
};
