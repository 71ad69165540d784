// Base of the interface's sprites, texts and other widgets: a box, a tint, and a place in the drawing order.
// Fields are read directly. To write, use the setters, or write several and call Changed() once.
#pragma once
#include <array>
#include <memory>

#include "core/maths.h"
#include "world/object.h"

class DrawLayer;
class Material;
class Texture;

enum class Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
NAMES(Pivot, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)
Vector2 PivotPoint(Pivot pivot);  // 0 to 1 from the lower left

// Writes a component's field and calls Changed(), unless the field already has this value.
template <class C, class F>
void WriteField(C& component, F& field, F value) {
    if constexpr (requires { field == value; })
        if (field == value) return;
    field = std::move(value);
    component.Changed();
}
#define SETTER(Name, field) \
    void Set##Name(decltype(field) value_) { WriteField(*this, field, std::move(value_)); }

Component* DummyComponent(const Type& type);  // stays alive at least until the end of the statement
// A reference whose -> never throws: without a target it returns a new T without an object, so that writes have no
// effect and reads return defaults. For widgets that a layout may leave out.
template <class T>
class Maybe : public Ref<T> {
public:
    using Ref<T>::Ref;
    Maybe() = default;
    Maybe(const Ref<T>& other) : Ref<T>(other) {}
    T* operator->() const {
        Tracked* target = this->Target();
        return target ? static_cast<T*>(target) : static_cast<T*>(DummyComponent(s_type<T>));
    }
    T& operator*() const { return *operator->(); }
};
template <class T>
struct std::hash<Maybe<T>> : std::hash<Ref<T>> {};

void Show(const Ref<Object>& object, bool on = true);   // an empty reference is accepted
void Show(const Ref<Component>& part, bool on = true);  // shows or hides its whole object

class Painter;
struct DrawingData;

class Widget : public Component {
public:
    Widget();
    ~Widget() override;
    Color tint;
    int width = 100, height = 100;  // design units
    int order = 0;                  // drawing order in the layer; equal ones in tree order
    Pivot pivot = Pivot::Center;    // this point of the box is at the object's origin
    bool gradient = false;          // runs from top to bottom, multiplied by the tint
    Color gradientTop, gradientBottom;
    FIELDS(tint, width, height, order, pivot, gradient, gradientTop, gradientBottom)
    SETTER(Tint, tint)
    SETTER(Width, width)
    SETTER(Height, height)
    SETTER(Order, order)
    SETTER(Pivot, pivot)
    SETTER(Gradient, gradient)
    SETTER(GradientTop, gradientTop)
    SETTER(GradientBottom, gradientBottom)
    void SetAlpha(float alpha);  // writes tint.a

    Rect LocalRect() const;
    std::array<Vector3, 4> Corners() const;  // interface units: lower left, upper left, upper right, lower right
    virtual void TakeNativeSize() {}         // takes the size of its image or text
    Ref<DrawLayer> Layer() const;            // the nearest enabled layer on this object or above it
    float DrawnAlpha() const;                // the widget's alpha times that of all widgets and layers above it

    // A second tint, multiplied with the first when drawn. Buttons use it, so that they never overwrite `tint`.
    void SetShade(Color shade) { WriteField(*this, m_shade, shade); }
    Color Shade() const { return m_shade; }
    void SetDownOffset(int units) { WriteField(*this, m_downOffset, units); }  // draws it lower, as on a pressed button
    void Changed() override;

    // Called by the layer that draws the widget.
    virtual Ref<Texture> Image() const;          // the texture of its rectangles
    virtual Ref<Material> DrawMaterial() const;  // null: the shader "Interface"
    virtual void Paint(Painter& painter);

protected:
    // Returns tint, shade and gradient multiplied, at a height from 0 (bottom) to 1 (top), without the tint's alpha.
    Color TintAt(float heightShare) const;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LayerDrawing;
    Color m_shade;
    int m_downOffset = 0;
    float m_notifiedAlpha = 1;                   // alpha when the widgets below were last notified
    Rect m_notifiedBox;                          // box when the scroll views above were last notified
    std::unique_ptr<DrawingData> m_drawingData;  // data of the layer that drew it last; may be null
};
