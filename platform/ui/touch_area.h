// Where the interface can be touched, and who hears of it.
#pragma once
#include "device/input.h"
#include "ui/widget.h"

class ScrollView;

class TouchArea : public Component {
public:
    Vector2 center, size;        // in the object's units; size 0: its widget's box, else the widgets below it
    Key key = Key::None;         // acts as a finger on the area's centre
    bool scrolls = true;         // off: only the area hears of drags
    Ref<ScrollView> scrollView;  // moved by drags; none: the nearest above
    Event<Ref<Object>> OnClick;
    Event<Ref<Object>, bool> OnPress;    // true down, false up
    Event<Ref<Object>, Vector2> OnDrag;  // design units since the last one
    FIELDS(center, size, key, scrolls, scrollView, OnClick, OnPress, OnDrag)
    SETTER(Center, center)
    SETTER(Size, size)
    SETTER(Key, key)
    SETTER(Scrolls, scrolls)
    Rect LocalRect() const;  // the box in force

protected:
    void OnEnable() override;
    void OnDisable() override;
};

// For components on the touched object itself: enabled ones hear before the area's subscribers.
struct Touchable {
    virtual void Click() {}
    virtual void Press(bool) {}
    virtual void Drag(Vector2) {}
    virtual void Wheel(float) {}

protected:
    ~Touchable() = default;
};

// The events of the object's area, which is added when there is none. An empty reference is accepted.
Event<Ref<Object>>& Clicked(const Ref<Object>& object);
Event<Ref<Object>, bool>& Pressed(const Ref<Object>& object);
Event<Ref<Object>, Vector2>& Dragged(const Ref<Object>& object);
const Touch& CurrentTouch();  // the touch at work; afterwards the latest one
