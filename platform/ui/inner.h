// Shared by the sources of this folder: the state of a world's interface, and how layers draw their widgets.
#pragma once
#include <algorithm>
#include <memory>
#include <unordered_set>
#include <vector>

#include "core/flag.h"
#include "render/render.h"
#include "ui/interface.h"
#include "ui/layer.h"
#include "ui/touch_area.h"
#include "world/per_world.h"

class Anchors;
class Grid;
class Spring;
class Stage;
class TextInput;
class TouchDispatcher;

class InterfaceState : public PerWorld<InterfaceState> {
public:
    static InterfaceState& Of(World& world);  // created and attached to the world at the first call
    static InterfaceState* Get();             // the current world's, or null without a world
    explicit InterfaceState(World& hostWorld);
    ~InterfaceState();

    std::vector<DrawLayer*> layers;  // active and enabled layers; in drawing order unless isOrderOutdated
    std::vector<TouchArea*> touchAreas;
    std::vector<ScrollView*> scrollViews;
    std::vector<Ref<Anchors>> anchors;  // waiting for the layout stage
    std::vector<Ref<Grid>> grids;       // waiting for the layout stage, too
    std::vector<Ref<Spring>> springs;   // enabled springs
    std::vector<Ref<Stage>> stages;
    std::vector<Ref<Object>> fadedObjects;  // objects whose widget changed its alpha, which widgets below inherit
    Ref<TextInput> focusedInput;
    std::unique_ptr<TouchDispatcher> dispatcher;
    DrawStats stats;
    uint64_t boxVersion = 1;  // increases when a widget's box changes, appears or disappears

    // While nothing changes, both flags stay false, and the previous frame's draw list is sent again.
    bool isOrderOutdated = true;  // the layers must be sorted; set with isListOutdated by every change of a position,
                                  // parent, order or activity in the world, and when a layer appears or changes a field
    bool isListOutdated = true;   // the list must be made again; also set when a layer is redrawn, fades or disappears
    DrawList list;

    void HandleInput();
    void Layout(float realSeconds);
    void Draw();

private:
    using AlphaChanged = Flag<struct AlphaChangedTag>;
    static constexpr AlphaChanged ALPHA_CHANGED = true;
    void Refresh(const Object& object, AlphaChanged hasAlphaChanged = false);
    void SortLayers();
    void UpdateLayers();
    void MakeDrawList();
    void SendDrawList();
    std::unordered_set<Ref<Tracked>> m_listResources;  // textures and renderers in the list
    int m_screenWidth = 0, m_screenHeight = 0;
    uint64_t m_seenChangeCount = ~uint64_t(0);
    int m_glyphGeneration = 0;  // the Glyphs::Generation() with which all texts are drawn
};

DrawLayer* LayerOf(const Object* object);  // the nearest enabled layer on the object or above it, or null
DrawList TakeOverlay();                    // returns what the functions of overlay.h have drawn, and clears it
void EnsureTouchArea(Object& object);
float PixelsPerInterfaceUnit();
Vector3 PixelToInterface(Vector2 pixel);
Vector2 InterfaceToPixel(Vector3 point);

// Axes and origin of an object in the units of another one, or of the world. `Of` and PoseIn don't use Object::Matrix,
// so that integers stay exact.
struct Pose {
    glm::mat3 axes{1};
    Vector3 origin;
    Pose Of(const Object& child) const;
    Vector3 operator()(Vector3 local) const { return origin + axes * local; }
    Vector3 ToLocal(Vector3 point) const;
};

bool IsSameOrAbove(const Object& ancestor, const Object& object);
Pose PoseIn(const Object& object, const Object& space);  // `space` needn't be above `object`
// Converts a rectangle from an object's units to the interface's: lower left, upper left, upper right, lower right.
std::array<Vector3, 4> CornersOf(const Rect& rect, const Object* object);

template <class T>
void RemoveFrom(std::vector<T*>& items, T* item) {
    items.erase(std::remove(items.begin(), items.end(), item), items.end());
}

// Receives the rectangles that a widget draws, in the widget's own units.
class Painter {
public:
    // Order of corners and tints: lower left, lower right, upper right, upper left.
    using Corners = std::array<Vector2, 4>;
    void Draw(const Corners& corners, const Corners& uv, const std::array<Color, 4>& tints);
    void Draw(const Rect& rect, const Rect& uv, const std::array<Color, 4>& tints);

    std::vector<QuadVertex>& vertices;
    Vector2 x, y, origin;                                  // the widget's axes and origin in its layer
    float alpha = 1;                                       // the widget's alpha times its ancestors' in the layer
    float pixelsPerUnit = 1;                               // scale of the layer's texts
    Vector2 layerOriginPixel;                              // where the layer's origin is on the screen
    bool mustBeSharp = false, hasStretchedGlyphs = false;  // mustBeSharp avoids stretched glyphs
};
Color Tint(Color color, Color tint);

// A layer's data about a widget that it draws.
struct DrawingData {
    Ref<DrawLayer> layer;
    int index = 0;       // position in tree order
    int drawnOrder = 0;  // its `order` when the batches were made
    int batchIndex = -1;
    int first = 0, capacity = 0;  // its range of rectangles in the layer's buffer
    Vector2 x, y, origin;         // its axes and origin in the layer
    float alphaAbove = 1;         // product of its ancestors' alphas in the layer
    bool isOutdated = true;
};

// Draws a layer's widgets from one buffer. Neighbours with the same texture and material form a batch.
//
// What can be out of date, beginning with the cheapest to update:
// - a widget (isOutdated, in m_outdatedWidgets): a setter or Changed() wrote a field, or it moved or faded in its
//   layer. Its rectangles replace the old ones.
// - the texts: they need new glyphs, for example after the layer has stopped changing its size on the screen.
// - the structure (m_isStructureOutdated): a widget appeared, disappeared, or changed its layer, `order` or place in
//   the tree; or it needs more rectangles than it has room for, or another texture or material. All batches are made
//   again.
class LayerDrawing {
public:
    explicit LayerDrawing(DrawLayer& layer) : m_layer(layer) {}
    static LayerDrawing& Of(DrawLayer& layer) { return *layer.m_drawing; }
    static void Forget(Widget& widget);  // removes the widget from the layer that draws it

    void RequestRebuild() { m_isStructureOutdated = true; }
    void MarkOutdated(Widget& widget);
    void MarkTextsOutdated();            // call it when glyphs were cleared or need another size
    void Refresh(const Object& object);  // call it after changes of position, order or alpha on `object` or below
    void CheckForMovedRenderers();       // finds renderers that moved to another layer or a stage
    bool Update(DrawStats& stats);       // true if anything was redrawn
    void AddDrawCallsTo(DrawList& list) const;

private:
    struct InheritedState {  // an object's place in the layer, and the alpha that it inherits there
        Pose pose;
        float alpha = 1;
    };
    struct Batch {
        int first = 0, count = 0;
        Ref<Texture> texture;
        Ref<Material> material;
        std::vector<Ref<Renderer>> renderers;
        Vector2 low, high;  // bounds in the layer's units
    };
    template <class W, class R>
    static void Walk(const Object& object, InheritedState inherited, Widget* slot, W& onWidget, R& onRenderer);
    InheritedState StateInheritedBy(const Object& object) const;
    Widget* RenderSlotAbove(const Object& object) const;
    static bool Move(DrawingData& widget, const InheritedState& inherited);  // false if nothing has changed
    void GatherWidgets();
    void Rebuild(DrawStats& stats);
    bool RepaintInPlace(Widget& widget);  // false if the batches must be made again
    void Paint(Widget& widget);           // writes into m_vertices
    void AddToBatches(Widget& widget);
    void AddRenderers(const Widget* slot);
    void ExtendBounds(Batch& batch, const QuadVertex* from, int count) const;
    bool Clip(Rect& window) const;  // sets `window` to the visible part if a layer clips it; false if all is hidden
    float Alpha() const;            // product of the alphas of this layer and all layers and widgets above it
    void UpdateTextScale();

    DrawLayer& m_layer;
    QuadBuffer m_quads;
    std::vector<Widget*> m_widgets, m_sortedWidgets, m_outdatedWidgets;
    std::vector<std::pair<Widget*, Ref<Renderer>>> m_renderers;  // each renderer's RenderSlot widget; null: drawn last
    std::vector<Batch> m_batches;
    std::vector<QuadVertex> m_vertices;
    bool m_isStructureOutdated = true, m_areTextsOutdated = false;
    float m_textPixelsPerUnit = 0, m_previousPixelsPerUnit = 0;  // scale of the texts; the layer's scale one frame ago
    int m_framesWithSameScale = 0;
    Vector2 m_originPixel;                                   // where the layer's origin is on the screen
    std::vector<std::pair<Widget*, int>> m_stretchedLabels;  // labels, and the frames since each was painted
};
