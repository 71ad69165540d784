// What the sources of this folder share: the interface of one running world.
#pragma once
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
    static InterfaceState& Of(World& world);  // made and connected at the first call
    static InterfaceState* Get();             // the current world's, or null without a world
    explicit InterfaceState(World& of);
    ~InterfaceState();

    std::vector<DrawLayer*> layers;  // active and enabled, in drawing order once sorted
    std::vector<TouchArea*> areas;
    std::vector<ScrollView*> views;
    std::vector<Ref<Anchors>> anchors;  // waiting for the layout stage
    std::vector<Ref<Grid>> grids;       // the same
    std::vector<Ref<Spring>> springs;   // at work
    std::vector<Ref<Stage>> stages;
    std::vector<Ref<Object>> touched;  // alphas of widgets below have to be found anew
    Ref<TextInput> focus;
    std::unique_ptr<TouchDispatcher> desk;
    DrawStats stats;
    uint64_t boxCount = 1;  // rises when a widget below some scroll view got another box

    // A resting screen leaves all flags down and sends the list of the frame before.
    bool isOrderOld = true;  // of the layers; raised with the next one by every change of a placement, parent, order or
                             // activity in the world, and by a layer that comes, goes or gets another depth
    bool isListOld = true;   // of what is sent; raised by any layer that was drawn anew, moved, faded or clipped
    DrawList list;

    void Input();
    void Layout(float realSeconds);
    void Draw();

private:
    using Faded = Flag<struct FadedTag>;
    static constexpr Faded FADED = true;
    void Refresh(const Object& changed, Faded isFaded = false);
    void SortLayers();
    void UpdateLayers();
    void MakeList();
    void Send();
    std::unordered_set<Ref<Tracked>> m_needed;  // textures and renderers in the list
    int m_width = 0, m_height = 0;
    uint64_t m_seen = ~uint64_t(0);
    int m_glyphs = 0;  // the generation with which everybody is drawn
};

DrawLayer* LayerOf(const Object* object);  // the nearest enabled one on it or above, or null
DrawList TakeOverlay();                    // what was asked for in this frame
void NeedArea(Object& object);             // what is tapped has one
float PixelsPerInterfaceUnit();
Vector3 PixelToInterface(Vector2 pixel);
Vector2 InterfaceToPixel(Vector3 point);

// How an object lies in the units of one above it. Found without the world's matrices, so whole numbers stay whole.
struct Pose {
    glm::mat3 axes{1};
    Vector3 origin;
    Pose Of(const Object& child) const;
    Vector3 operator()(Vector3 local) const { return origin + axes * local; }
    Vector3 Undo(Vector3 point) const;
};
bool IsAbove(const Object& above, const Object& object);  // or the same
Pose PoseIn(const Object& object, const Object& space);   // also of one that stands elsewhere
// Of a rectangle in an object's units, in the interface's: lower left, upper left, upper right, lower right.
std::array<Vector3, 4> CornersOf(const Rect& rect, const Object* of);

template <class T>
void Leave(std::vector<T*>& all, T* one) {
    all.erase(std::remove(all.begin(), all.end(), one), all.end());
}

// Takes the rectangles that a widget draws, in the widget's own units.
class Painter {
public:
    // Corners and tints run: lower left, lower right, upper right, upper left.
    using Corners = std::array<Vector2, 4>;
    void Quad(const Corners& corners, const Corners& uv, const std::array<Color, 4>& tints);
    void Quad(const Rect& place, const Rect& uv, const std::array<Color, 4>& tints);

    std::vector<QuadVertex>& out;
    Vector2 x, y, origin;                       // the widget's axes and origin in its layer
    float alpha = 1;                            // of the widget and those above it
    float layerPixels = 1;                      // in one unit of the layer
    Vector2 layerOrigin;                        // pixels
    bool mustBeSharp = false, isRough = false;  // a text that is growing keeps its glyphs until it rests
};
Color Times(Color a, Color b);

// What a layer keeps of a widget that it draws.
struct DrawnWidget {
    Ref<DrawLayer> layer;
    int index = 0;       // in tree order
    int drawnOrder = 0;  // its `order` when the batches were made
    int batch = -1;
    int first = 0, room = 0;  // its rectangles in the layer's buffer
    Vector2 x, y, origin;     // its axes and origin in the layer
    float alphaAbove = 1;     // of the widgets above
    bool isOld = true;
};

// How one layer draws its widgets: their rectangles in one buffer, neighbours with the same texture in one batch.
//
// What is old, from cheap to dear:
// - a widget (isOld, and in m_old): a field was written through a setter or Changed(), or it moved or faded in its
//   layer. Its rectangles are written over the old ones.
// - the texts (m_areTextsOld): the layer rests at another size on the screen, or the glyphs' texture was cleared.
// - the structure (m_isStructureOld): a widget came, went, changed its layer, its `order` or its rank in the tree; it
//   needs more rectangles than it has room for, or another texture or material. All batches are made anew.
class LayerDrawing {
public:
    explicit LayerDrawing(DrawLayer& layer) : m_layer(layer) {}
    static LayerDrawing& Of(DrawLayer& layer) { return *layer.m_drawing; }
    static void Forget(Widget& widget);  // it leaves the picture

    void MarkStructure() { m_isStructureOld = true; }
    void MarkOld(Widget& widget);
    void MarkTexts();                     // their glyphs are gone, or have another size now
    void Refresh(const Object& changed);  // placements, order or alphas on and below it
    void CheckRenderers();                // one may have been taken elsewhere
    bool Update(DrawStats& stats);        // true: something was drawn anew
    void AddTo(DrawList& list) const;

private:
    struct Inherited {  // what an object has from those above it, as far as its layer
        Pose pose;
        float alpha = 1;
    };
    struct Batch {
        int first = 0, count = 0;
        Ref<Texture> texture;
        Ref<Material> material;
        std::vector<Ref<Renderer>> renderers;
        Vector2 low, high;  // what it covers, in the layer's units
    };
    template <class W, class R>
    static void Walk(const Object& object, Inherited above, Widget* slot, W& onWidget, R& onRenderer);
    Inherited Above(const Object& object) const;
    Widget* SlotAbove(const Object& object) const;
    static bool Move(DrawnWidget& drawn, const Inherited& above);  // false: it hasn't moved or faded
    void Gather();
    void Rebuild(DrawStats& stats);
    bool Rewrite(Widget& widget);  // false: the batches have to be made anew
    void Paint(Widget& widget);    // into m_scratch
    void AddToBatches(Widget& widget);
    void AddRenderers(const Widget* slot);
    void Cover(Batch& batch, const QuadVertex* from, int count) const;
    bool Cut(Rect& window) const;  // false: nothing is left to see
    float Alpha() const;           // of all layers, and of the widgets above this one
    void Rest();

    DrawLayer& m_layer;
    QuadBuffer m_quads;
    std::vector<Widget*> m_tree, m_ordered, m_old;
    std::vector<std::pair<Widget*, Ref<Renderer>>> m_renderers;  // with their slots; null: behind all widgets
    std::vector<Batch> m_batches;
    std::vector<QuadVertex> m_scratch;
    bool m_isStructureOld = true, m_areTextsOld = false;
    float m_pixels = 0, m_seenPixels = 0;  // in one unit: as drawn, and as seen in the frame before
    int m_restedFrames = 0;
    Vector2 m_origin;                              // pixels
    std::vector<std::pair<Widget*, int>> m_rough;  // and the frames since
};
