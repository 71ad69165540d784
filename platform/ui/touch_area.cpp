/*
 * Lists enabled touch areas for the dispatcher, computes their boxes, and adds an area to an
 * object whose touch events are asked for.
 */
#include "ui/touch_area.h"

#include "ui/inner.h"
#include "ui/scroll_view.h"
#include "ui/touch_dispatcher.h"

COMPONENT(TouchArea, Component)

Rect TouchArea::LocalRect() const {
    // With a size, center is the middle of the box: center 10 and size 4 span 8 to 12. Without
    // one, it shifts the widget's box.
    if (size != Vector2(0)) return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
    if (!Host()) return {};
    Ref<Widget> widget = Host()->Get<Widget>();
    Rect box = widget ? widget->LocalRect() : WidgetBounds(Host(), Host());
    return {box.x + center.x, box.y + center.y, box.width, box.height};
}

void TouchArea::OnEnable() {
    InterfaceState::Get()->touchAreas.push_back(this);
    InterfaceState::Get()->dispatcher->OnAppear(*this);
}
void TouchArea::OnDisable() { RemoveFrom(InterfaceState::Get()->touchAreas, this); }

static TouchArea& FindOrAddArea(const Ref<Object>& object) {
    // An empty reference gets a dummy's events, so callers can subscribe without a check.
    if (!object) return *static_cast<TouchArea*>(DummyComponent(s_type<TouchArea>));
    Ref<TouchArea> area = object->Get<TouchArea>();
    return area ? *area : *object->Add<TouchArea>();
}
Event<Ref<Object>>& Clicked(const Ref<Object>& object) { return FindOrAddArea(object).OnClick; }
Event<Ref<Object>, bool>& Pressed(const Ref<Object>& object) { return FindOrAddArea(object).OnPress; }
Event<Ref<Object>, Vector2>& Dragged(const Ref<Object>& object) { return FindOrAddArea(object).OnDrag; }
