// Areas of the interface that can be touched, and their events.
#pragma once
#include "device/input.h"
#include "ui/widget.h"

class ScrollView;

class TouchArea : public Component {
public:
    Vector2 center, size;        // in the object's units; size 0: the box of its widget, or of the widgets below it
    Key key = Key::None;         // acts like a touch at the area's centre
    bool scrolls = true;         // false: drags and the wheel don't move the scroll view
    bool isSeeThrough = false;   // players see the buttons behind it, which accept taps as soon as it disappears
    Ref<ScrollView> scrollView;  // moved by drags; null: the nearest scroll view above this object
    Event<Ref<Object>> OnClick;
    Event<Ref<Object>, bool> OnPress;    // true down, false up
    Event<Ref<Object>, Vector2> OnDrag;  // design units since the last event
    FIELDS(center, size, key, scrolls, isSeeThrough, scrollView, OnClick, OnPress, OnDrag)
    SETTER(Center, center)
    SETTER(Size, size)
    SETTER(Key, key)
    SETTER(Scrolls, scrolls)
    Rect LocalRect() const;  // the area's box in the object's units

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// Base of components that react to touches of their object. Enabled ones are notified before the area's subscribers.
struct Touchable {
    virtual void Click() {}
    virtual void Press(bool) {}
    virtual void Drag(Vector2) {}
    virtual void ScrollByWheel(float) {}

protected:
    ~Touchable() = default;
};

// Return the events of the object's area. Add an area if there is none. Accept an empty reference.
Event<Ref<Object>>& Clicked(const Ref<Object>& object);
Event<Ref<Object>, bool>& Pressed(const Ref<Object>& object);
Event<Ref<Object>, Vector2>& Dragged(const Ref<Object>& object);
const Touch& CurrentTouch();  // the touch being handled, or the last one handled
