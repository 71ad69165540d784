// The interface's root and the layers in which widgets are drawn, faded and clipped together.
//
// Units: pixels (from the bottom left) in Screen and Input; design units below the root; interface units in the world:
// the screen's centre is the origin, half its height is 1.
#pragma once
#include <memory>

#include "ui/widget.h"

class LayerDrawing;

class DrawLayer : public Component {
public:
    DrawLayer();
    ~DrawLayer() override;
    int depth = 0;       // drawing order among all layers, whether nested or not
    float alpha = 1;     // multiplied with the alpha of widgets in this layer and in layers nested in it
    bool clips = false;  // true: hides what is outside Window()
    Rect region{-50, -50, 100, 100};
    Vector2 offset;    // moves the region
    Vector2 softness;  // fades over this many units inside the window's edges
    FIELDS(depth, alpha, clips, region, offset, softness)
    SETTER(Depth, depth)
    SETTER(Alpha, alpha)
    SETTER(Clips, clips)
    void SetRegion(Rect region);
    void SetOffset(Vector2 offset);

    Rect Window() const;  // region + offset; if `clips` is false, a rectangle of the screen's size around the origin
    std::array<Vector3, 4> Corners() const;  // corners of the window, in interface units; 0 and 2 are opposite
    // Returns the shortest move that leaves no gap between the content's edges and the window's. Smaller content is
    // aligned with the window at the pivot.
    Vector2 OffsetToFit(Rect content, Pivot pivot) const;
    Event<Ref<DrawLayer>> OnClipMove;  // raised by every call that changes region or offset
    void Changed() override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LayerDrawing;
    std::unique_ptr<LayerDrawing> m_drawing;
    Rect m_notifiedRegion;
    Vector2 m_notifiedOffset;
};

class Root : public DrawLayer {  // at most one per scene, a layer of depth 0; its parent has the interface camera
public:
    int width = 1136, height = 640;  // the design size, all of it always visible
    FIELDS(width, height)
    SETTER(Width, width)
    SETTER(Height, height)
    Vector2 VisibleSize() const;  // design units
    Vector3 ToInterface(Vector2 pixel) const;
    Vector2 ToPixel(Vector3 interfacePoint) const;
    static Ref<Root> Current();
    void FitToScreen();  // adapts to the screen's size at once; enabled anchors follow at the layout stage
    void Changed() override;

protected:
    void OnEnable() override;
};

// The box around widgets on and below the object, in units of `space`. Scroll views below it count as their window.
Rect WidgetBounds(Ref<Object> object, Ref<Object> space, bool hiddenToo = false);
