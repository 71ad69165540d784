// How a layer draws its widgets: marks what has changed, groups widgets into batches, and turns these into draw calls.
#include <algorithm>

#include "ui/inner.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "ui/stage.h"

// While their size changes, texts keep their old glyphs, stretched.
static constexpr int STEADY_LABEL_FRAMES = 2;  // a label gets new glyphs after more than this many unchanged frames
static constexpr int STEADY_SCALE_FRAMES = 3;  // a layer's texts get new glyphs after this many frames of equal scale

Color Tint(Color color, Color tint) { return {color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a}; }

// -- rectangles
void Painter::Draw(const Corners& corners, const Corners& uv, const std::array<Color, 4>& tints) {
    // Appends four vertices per call. The batches rely on this when they divide vertex counts by 4
    // to get quads.
    for (size_t i = 0; i < 4; ++i) {
        const Color& c = tints[i];
        vertices.push_back(
            {origin + x * corners[i].x + y * corners[i].y, uv[i], PackColor({c.r, c.g, c.b, Clamp01(c.a) * alpha})});
    }
}

void Painter::Draw(const Rect& rect, const Rect& uv, const std::array<Color, 4>& tints) {
    auto toCorners = [](const Rect& r) {
        return Corners{Vector2(r.x, r.y), Vector2(r.x + r.width, r.y), Vector2(r.x + r.width, r.y + r.height),
                       Vector2(r.x, r.y + r.height)};
    };
    Draw(toCorners(rect), toCorners(uv), tints);
}

// -- positions in the layer
Pose Pose::Of(const Object& child) const {
    // The child's position is measured along the parent's axes, so it is transformed before
    // rotation and scale are applied. With a parent scale of 2, a child at x = 10 with scale 3
    // gets origin 20 and axes of length 6.
    Pose childPose{axes, origin + axes * child.LocalPosition()};
    Quaternion rotation = child.LocalRotation();
    if (rotation.w != 1) childPose.axes = axes * glm::mat3_cast(rotation);
    Vector3 scale = child.LocalScale();
    for (int i = 0; i < 3; ++i) childPose.axes[i] *= scale[i];
    return childPose;
}

Vector3 Pose::ToLocal(Vector3 point) const {
    // Axes squeezed flat by a zero scale have no inverse; the result is then the origin.
    return determinant(axes) == 0 ? Vector3(0) : inverse(axes) * (point - origin);
}

bool IsSameOrAbove(const Object& ancestor, const Object& object) {
    const Object* at = &object;
    while (at && at != &ancestor) at = at->ParentPointer();
    return at;
}

// Multiplies the local poses from below `top` down to `object`. `top` must be the object itself or
// above it; null means the whole chain, including the pose of the topmost object.
static Pose PoseBelow(const Object* top, const Object& object) {
    if (&object == top) return {};
    const Object* parent = object.ParentPointer();
    return (parent ? PoseBelow(top, *parent) : Pose()).Of(object);
}

// Goes through the nearest common ancestor, so transforms above it don't matter. For siblings at x
// = 100 and x = 30, the first has x = 70 in the space of the second, if that is neither rotated
// nor scaled. A `space` with a zero scale yields the identity pose.
Pose PoseIn(const Object& object, const Object& space) {
    const Object* ancestor = &space;
    while (ancestor && !IsSameOrAbove(*ancestor, object)) ancestor = ancestor->ParentPointer();
    Pose to = PoseBelow(ancestor, object);
    if (ancestor == &space) return to;
    Pose from = PoseBelow(ancestor, space);
    if (determinant(from.axes) == 0) return {};
    return {inverse(from.axes) * to.axes, from.ToLocal(to.origin)};
}

static bool IsA(const Component* part, const Type& type) { return part->Class()->Is(type); }
// A disabled layer doesn't count, so its widgets belong to the next enabled layer above.
static bool IsLayer(const Object& object) {
    for (const Component* part : object.Parts())
        if (part->IsEnabled() && IsA(part, s_type<DrawLayer>)) return true;
    return false;
}

DrawLayer* LayerOf(const Object* object) {
    for (; object; object = object->ParentPointer())
        for (Component* part : object->Parts())
            if (part->IsEnabled() && IsA(part, s_type<DrawLayer>)) return static_cast<DrawLayer*>(part);
    return nullptr;
}

// Visits the layer's enabled widgets and its renderers, on the object and its active descendants.
template <class W, class R>
void LayerDrawing::Walk(const Object& object, InheritedState inherited, Widget* slot, W& onWidget, R& onRenderer) {
    // Collects the alpha for the children separately, because a widget's own alpha is applied in
    // Paint(). Disabled widgets aren't visited, but their alpha still dims what is below them.
    float childAlpha = inherited.alpha;
    for (Component* part : object.Parts()) {
        if (!IsA(part, s_type<Widget>)) continue;
        auto* widget = static_cast<Widget*>(part);
        if (IsA(part, s_type<RenderSlot>)) slot = widget;
        childAlpha *= Clamp01(widget->tint.a);
        if (part->IsEnabled()) onWidget(*widget, inherited);
    }
    // Runs after the loop over the widgets, so that a slot on the same object already applies to
    // its renderers.
    for (Component* part : object.Parts())
        if (IsA(part, s_type<Renderer>) && !object.FirstAbove(s_type<Stage>))  // a stage draws its own renderers
            onRenderer(static_cast<Renderer*>(part), slot);
    inherited.alpha = childAlpha;
    // A child with an enabled layer of its own is left out with everything below it; that layer
    // draws it.
    for (const Object* child : object.Children())
        if (child->IsActive() && !IsLayer(*child))
            Walk(*child, {inherited.pose.Of(*child), inherited.alpha}, slot, onWidget, onRenderer);
}

// Computes for one object what Walk() would pass down to it from the layer, so both must treat
// alpha and pose alike. `object` must be the layer's host or below it, since the recursion ends
// only there.
LayerDrawing::InheritedState LayerDrawing::StateInheritedBy(const Object& object) const {
    if (&object == m_layer.Host()) return {};
    const Object& owner = *object.ParentPointer();
    InheritedState inherited = StateInheritedBy(owner);
    for (Component* part : owner.Parts())
        if (IsA(part, s_type<Widget>)) inherited.alpha *= Clamp01(static_cast<Widget*>(part)->tint.a);
    inherited.pose = inherited.pose.Of(object);
    return inherited;
}

// Stores the new pose and alpha and tells whether they differ from the old ones. Only x and y are
// kept, so a shift in depth alone causes no repaint.
bool LayerDrawing::Move(DrawingData& widget, const InheritedState& inherited) {
    Vector2 x(inherited.pose.axes[0]), y(inherited.pose.axes[1]), origin(inherited.pose.origin);
    if (widget.x == x && widget.y == y && widget.origin == origin && widget.alphaAbove == inherited.alpha) return false;
    widget.x = x;
    widget.y = y;
    widget.origin = origin;
    widget.alphaAbove = inherited.alpha;
    return true;
}

// -- marking what must be redrawn
void LayerDrawing::Forget(Widget& widget) {
    // The old layer still has a pointer to this widget in its lists, so it must gather them anew.
    if (widget.m_drawingData && widget.m_drawingData->layer) Of(*widget.m_drawingData->layer).RequestRebuild();
    widget.m_drawingData = nullptr;
}

// The flag keeps a widget from entering the list twice. The widget must already have drawing data.
void LayerDrawing::MarkOutdated(Widget& widget) {
    if (std::exchange(widget.m_drawingData->isOutdated, true)) return;
    m_outdatedWidgets.push_back(&widget);
}

static bool HasGlyphs(const Widget& widget) { return IsA(&widget, s_type<Label>) || IsA(&widget, s_type<Block>); }

void LayerDrawing::MarkTextsOutdated() {
    // If a rebuild is due, the request is remembered here and GatherWidgets() carries it out.
    m_areTextsOutdated = m_isStructureOutdated;
    if (m_isStructureOutdated) return;  // left to GatherWidgets(), since m_widgets may contain destroyed widgets now
    for (Widget* widget : m_widgets)
        if (HasGlyphs(*widget)) MarkOutdated(*widget);
}

// Finds the slot that Walk() would have passed down to `object`: the nearest object above decides,
// and on it the last slot, hence the backward loop. Slots on `object` itself are left to Walk().
Widget* LayerDrawing::RenderSlotAbove(const Object& object) const {
    for (const Object* at = &object; at != m_layer.Host();) {
        at = at->ParentPointer();
        for (size_t i = at->Parts().size(); i-- > 0;)
            if (IsA(at->Parts()[i], s_type<RenderSlot>)) return static_cast<Widget*>(at->Parts()[i]);
    }
    return nullptr;
}

// Updates the widgets from `object` downwards without a rebuild, provided that the layer's lists
// still fit. The walk must meet widgets of this layer with consecutive indices: 4, 5, 6 is fine,
// while 4, 6 or a widget without drawing data leads to a rebuild.
void LayerDrawing::Refresh(const Object& object) {
    if (m_isStructureOutdated) return;
    Widget *first = nullptr, *last = nullptr;
    bool isInOrder = true;
    auto onWidget = [&](Widget& widget, const InheritedState& inherited) {
        DrawingData* drawingData = widget.m_drawingData.get();
        isInOrder = isInOrder && drawingData && drawingData->layer.Target() == &m_layer &&
                    (!last || drawingData->index == last->m_drawingData->index + 1);
        if (!isInOrder) return;  // GatherWidgets() will update all of them
        if (!first) first = &widget;
        last = &widget;
        if (Move(*drawingData, inherited)) MarkOutdated(widget);
    };
    auto onRenderer = [&](Renderer* renderer, Widget* slot) {
        // A renderer that is new, or that now belongs to another slot, isn't in the list as this
        // pair and also needs a rebuild.
        isInOrder &= std::find(m_renderers.begin(), m_renderers.end(), std::pair(slot, Ref<Renderer>(renderer))) !=
                     m_renderers.end();
    };
    Walk(object, StateInheritedBy(object), RenderSlotAbove(object), onWidget, onRenderer);
    if (isInOrder && first) {  // checks that the widgets are still between the same neighbours
        size_t from = size_t(first->m_drawingData->index), to = size_t(last->m_drawingData->index);
        if (from > 0) isInOrder = m_widgets[from - 1]->Host()->IsBefore(*first->Host());
        if (isInOrder && to + 1 < m_widgets.size()) isInOrder = last->Host()->IsBefore(*m_widgets[to + 1]->Host());
    }
    if (!isInOrder) RequestRebuild();
}

// Finds renderers that now belong to another layer or to a stage. Refresh() can't notice these, as
// it only looks at what is below its object now. Destroyed renderers are passed over.
void LayerDrawing::CheckForMovedRenderers() {
    if (m_isStructureOutdated) return;
    for (auto& [slot, renderer] : m_renderers) {
        const Object* host = renderer ? renderer->Host() : nullptr;
        if (host && (LayerOf(host) != &m_layer || host->FirstAbove(s_type<Stage>))) return RequestRebuild();
    }
}

// -- building the batches
void LayerDrawing::Paint(Widget& widget) {
    // The buffer is shared by all widgets of the layer, so callers must copy the vertices before
    // the next Paint().
    m_vertices.clear();
    DrawingData& drawingData = *widget.m_drawingData;
    Painter painter{m_vertices, drawingData.x, drawingData.y, drawingData.origin};
    // Moves along the widget's own y axis, so the offset is scaled and rotated with the widget.
    painter.origin -= drawingData.y * float(widget.m_downOffset);
    painter.alpha = drawingData.alphaAbove * Clamp01(widget.tint.a);
    painter.pixelsPerUnit = m_textPixelsPerUnit;
    painter.layerOriginPixel = m_originPixel;
    // A label that was painted with stretched glyphs is painted again three frames later, with sharp ones.
    auto stretchedLabel = std::find_if(m_stretchedLabels.begin(), m_stretchedLabels.end(),
                                       [&](auto& entry) { return entry.first == &widget; });
    painter.mustBeSharp = stretchedLabel != m_stretchedLabels.end() && stretchedLabel->second > STEADY_LABEL_FRAMES;
    widget.Paint(painter);
    if (stretchedLabel == m_stretchedLabels.end()) {
        if (painter.hasStretchedGlyphs) m_stretchedLabels.emplace_back(&widget, 0);
    } else if (painter.hasStretchedGlyphs) {
        // The glyphs are still stretched after this paint, so the wait for steady frames starts
        // again.
        stretchedLabel->second = 0;
    } else {
        m_stretchedLabels.erase(stretchedLabel);
    }
    if (painter.alpha == 0)  // moves all vertices of an invisible widget to one point, so that no pixels are drawn
        for (QuadVertex& vertex : m_vertices) vertex.position = m_vertices[0].position;
    drawingData.isOutdated = false;
}

// Overwrites the widget's quads in the buffer and leaves the batches as they are. Returns false if
// that can't work: its order has changed, it needs more quads than it has room for, or its texture
// or material no longer matches its batch. The caller must then rebuild.
bool LayerDrawing::RepaintInPlace(Widget& widget) {
    DrawingData& drawingData = *widget.m_drawingData;
    if (drawingData.drawnOrder != widget.order) return false;
    Paint(widget);
    int count = int(m_vertices.size() / 4);
    if (count > drawingData.capacity) {
        // Paint() has cleared the flag. Without setting it again, Rebuild() would copy the old
        // vertices instead of painting the widget.
        drawingData.isOutdated = true;
        return false;
    }
    // A widget without room was never put into a batch, so its batch index must not be used.
    if (!count && !drawingData.capacity) return true;
    Batch& batch = m_batches[size_t(drawingData.batchIndex)];
    if (count && (batch.texture != widget.Image() || batch.material != widget.DrawMaterial())) {
        drawingData.isOutdated = true;
        return false;
    }
    // The bounds only grow here. After a widget shrinks they may be too large until the next
    // rebuild, which at worst costs a needless draw call.
    ExtendBounds(batch, m_vertices.data(), count);
    // Fills unused room with equal vertices, which cover no pixels. With room for 10 quads and 7
    // painted, the last 3 no longer show old content.
    m_vertices.resize(size_t(drawingData.capacity) * 4);
    std::copy(m_vertices.begin(), m_vertices.end(), m_quads.vertices.begin() + drawingData.first * 4);
    m_quads.MarkChanged(drawingData.first * 4, drawingData.capacity * 4);
    return true;
}

void LayerDrawing::ExtendBounds(Batch& batch, const QuadVertex* from, int count) const {
    for (const QuadVertex* vertex = from; vertex != from + count * 4; ++vertex) {
        batch.low = min(batch.low, vertex->position);
        batch.high = max(batch.high, vertex->position);
    }
}

void LayerDrawing::GatherWidgets() {
    m_widgets.clear();
    m_renderers.clear();
    auto onWidget = [&](Widget& widget, const InheritedState& inherited) {
        // A widget that comes from another layer makes that layer rebuild, and starts here with
        // fresh drawing data.
        if (!widget.m_drawingData || widget.m_drawingData->layer.Target() != &m_layer) {
            Forget(widget);
            widget.m_drawingData = std::make_unique<DrawingData>(DrawingData{.layer = &m_layer});
        }
        DrawingData& drawingData = *widget.m_drawingData;
        // Move() must stay on the left: it stores the new pose, and `||` would skip it if the
        // other condition came first.
        if (Move(drawingData, inherited) || (m_areTextsOutdated && HasGlyphs(widget))) drawingData.isOutdated = true;
        drawingData.index = int(m_widgets.size());
        m_widgets.push_back(&widget);
    };
    auto onRenderer = [&](Renderer* renderer, Widget* slot) { m_renderers.emplace_back(slot, renderer); };
    // Of two layers on one object only the first draws. Otherwise they would take the widgets from each other forever.
    if (LayerOf(m_layer.Host()) == &m_layer) Walk(*m_layer.Host(), {}, nullptr, onWidget, onRenderer);
    m_areTextsOutdated = false;
    // Refresh() needs the tree order in m_widgets, so drawing gets a sorted copy. The stable sort
    // keeps the tree order among equals: orders 0, 1, 0 are drawn as first, third, second.
    m_sortedWidgets = m_widgets;
    std::stable_sort(m_sortedWidgets.begin(), m_sortedWidgets.end(),
                     [](const Widget* a, const Widget* b) { return a->order < b->order; });
    // Drops labels that have left the layer. Only the pointers are compared, as the widgets may be
    // destroyed by now.
    std::erase_if(m_stretchedLabels,
                  [&](auto& e) { return std::find(m_widgets.begin(), m_widgets.end(), e.first) == m_widgets.end(); });
}

void LayerDrawing::AddToBatches(Widget& widget) {
    DrawingData& drawingData = *widget.m_drawingData;
    Ref<Texture> texture = widget.Image();
    Ref<Material> material = widget.DrawMaterial();
    // Only the last batch can take the widget, since joining an earlier one would change what
    // covers what. Textures A, A, B, A thus give three batches. A batch with count 0 holds
    // renderers and takes no quads.
    bool fitsLastBatch = !m_batches.empty() && m_batches.back().count && m_batches.back().texture == texture &&
                         m_batches.back().material == material;
    if (!fitsLastBatch)
        m_batches.push_back({drawingData.first, 0, texture, material, {}, Vector2(1e9f), Vector2(-1e9f)});
    // Counts the reserved room, not just the painted quads, so that the batch stays one unbroken
    // range of the buffer.
    m_batches.back().count += drawingData.capacity;
    ExtendBounds(m_batches.back(), &m_quads.vertices[size_t(drawingData.first) * 4], drawingData.capacity);
    drawingData.batchIndex = int(m_batches.size()) - 1;
}

// Adds a batch without quads, which places the renderers directly after their slot in the drawing
// order. Those without a slot are added at the end, after all widgets.
void LayerDrawing::AddRenderers(const Widget* slot) {
    Batch batch;
    for (auto& [rendererSlot, renderer] : m_renderers)
        if (rendererSlot == slot) batch.renderers.push_back(renderer);
    if (!batch.renderers.empty()) m_batches.push_back(std::move(batch));
}

void LayerDrawing::Rebuild(DrawStats& stats) {
    ++stats.layersRebuilt;
    // Reset before the work starts, so that a rebuild requested in the meantime isn't lost.
    m_isStructureOutdated = false;
    GatherWidgets();
    // The old vertices must outlive the loop: until `first` is reassigned below, it refers to this
    // buffer, from which unchanged widgets are copied.
    std::vector<QuadVertex> oldVertices;
    oldVertices.swap(m_quads.vertices);
    m_quads.vertices.reserve(oldVertices.size());
    m_batches.clear();
    for (Widget* widget : m_sortedWidgets) {
        DrawingData& drawingData = *widget->m_drawingData;
        auto& to = m_quads.vertices;
        int first = int(to.size() / 4);
        if (drawingData.isOutdated) {
            Paint(*widget);
            ++stats.widgetsPainted;
            // The room never shrinks. A text that drops from 10 quads to 7 can return to 10
            // without another rebuild.
            drawingData.capacity = std::max(drawingData.capacity, int(m_vertices.size() / 4));
            m_vertices.resize(size_t(drawingData.capacity) * 4);
            to.insert(to.end(), m_vertices.begin(), m_vertices.end());
        } else {
            auto from = oldVertices.begin() + drawingData.first * 4;
            to.insert(to.end(), from, from + drawingData.capacity * 4);
        }
        drawingData.first = first;
        drawingData.drawnOrder = widget->order;
        if (drawingData.capacity) AddToBatches(*widget);
        if (!m_renderers.empty() && IsA(widget, s_type<RenderSlot>)) AddRenderers(widget);
    }
    if (!m_renderers.empty()) AddRenderers(nullptr);
    m_quads.MarkChanged(0, int(m_quads.vertices.size()));
    m_outdatedWidgets.clear();
}

// Texts get new glyphs only after the layer has stopped changing its size. Until then, the old glyphs are stretched.
void LayerDrawing::UpdateTextScale() {
    float pixelsPerUnit = std::abs(m_layer.Host()->Matrix()[1].y) * PixelsPerInterfaceUnit();
    // Counts the frames since the last change of scale; the frame of the change itself is 0.
    m_framesWithSameScale = pixelsPerUnit == m_previousPixelsPerUnit ? m_framesWithSameScale + 1 : 0;
    m_previousPixelsPerUnit = pixelsPerUnit;
    m_originPixel = InterfaceToPixel(m_layer.Host()->Position());
    // The first scale comes from the root's visible height if there is a root, so it doesn't
    // depend on a layer scale that may be changing just then.
    if (!m_textPixelsPerUnit) {
        Ref<Root> root = m_layer.Host()->Above<Root>();
        m_textPixelsPerUnit = root ? PixelsPerInterfaceUnit() * 2 / root->VisibleSize().y : pixelsPerUnit;
    }
    // The count passes this number once per steady period, so texts are marked at most once for
    // it. Differences below 0.5 % are ignored: at 2 pixels per unit, 2.009 keeps the glyphs.
    if (m_framesWithSameScale != STEADY_SCALE_FRAMES ||
        std::abs(pixelsPerUnit - m_textPixelsPerUnit) < 0.005f * m_textPixelsPerUnit || pixelsPerUnit == 0)
        return;
    m_textPixelsPerUnit = pixelsPerUnit;
    MarkTextsOutdated();
}

// Brings the quads and batches up to date and returns false if there was nothing to do. Widgets
// are repainted in place as long as that works; the first failure leads to a rebuild, which also
// paints the remaining ones, as their flags are still set.
bool LayerDrawing::Update(DrawStats& stats) {
    UpdateTextScale();
    if (!m_isStructureOutdated)
        for (auto& [widget, frames] : m_stretchedLabels)
            if (++frames > STEADY_LABEL_FRAMES) MarkOutdated(*widget);
    if (!m_isStructureOutdated && m_outdatedWidgets.empty()) return false;
    if (!m_isStructureOutdated) {
        std::vector<Widget*> outdatedWidgets;
        // Works on a separate list, so that widgets marked during painting don't change the one
        // being walked.
        outdatedWidgets.swap(m_outdatedWidgets);
        for (size_t i = 0; i < outdatedWidgets.size(); ++i) {
            if (!RepaintInPlace(*outdatedWidgets[i])) {
                RequestRebuild();
                break;
            }
            ++stats.widgetsPainted;
        }
    }
    if (m_isStructureOutdated) Rebuild(stats);
    return true;
}

// -- draw calls
float LayerDrawing::Alpha() const {
    float alpha = 1;
    for (const Object* at = m_layer.Host(); at; at = at->ParentPointer())
        for (Component* part : at->Parts()) {
            if (IsA(part, s_type<DrawLayer>)) alpha *= Clamp01(static_cast<DrawLayer*>(part)->alpha);
            if (at != m_layer.Host() && IsA(part, s_type<Widget>)) alpha *= Clamp01(static_cast<Widget*>(part)->tint.a);
        }
    return alpha;
}

// Limits the range to the layer's window, which must not be rotated: only two of its corners are used.
static void LimitToWindow(Vector2& low, Vector2& high, const DrawLayer& layer) {
    Rect window = layer.Window();
    Vector2 a(layer.Host()->ToWorld({window.x, window.y, 0}));
    Vector2 b(layer.Host()->ToWorld({window.x + window.width, window.y + window.height, 0}));
    // Sorting the corners keeps the range valid if a negative scale swaps them.
    low = max(low, min(a, b));
    high = min(high, max(a, b));
}

// Intersects the windows of all enabled clipping layers from this one upwards, in world space, and
// converts the result to the layer's own coordinates. Returns false if nothing can be visible.
// Without a clipping layer it returns true and leaves `window` untouched.
bool LayerDrawing::Clip(Rect& window) const {
    Vector2 low(-1e9f), high(1e9f);
    bool isClipped = false;
    for (const Object* at = m_layer.Host(); at; at = at->ParentPointer())
        for (Component* part : at->Parts())
            if (IsA(part, s_type<DrawLayer>) && part->IsEnabled() && static_cast<DrawLayer*>(part)->clips) {
                LimitToWindow(low, high, *static_cast<DrawLayer*>(part));
                isClipped = true;
            }
    if (!isClipped) return true;
    if (low.x >= high.x || low.y >= high.y) return false;
    Vector2 a(m_layer.Host()->ToLocal({low, 0})), b(m_layer.Host()->ToLocal({high, 0}));
    low = min(a, b);
    high = max(a, b);
    window = {low.x, low.y, high.x - low.x, high.y - low.y};
    return window.width > 0 && window.height > 0;
}

void LayerDrawing::AddDrawCallsTo(DrawList& list) const {
    if (m_batches.empty()) return;
    DrawCall call;
    call.alpha = Alpha();
    if (call.alpha == 0 || !Clip(call.window)) return;
    call.matrix = m_layer.Host()->Matrix();
    // Soft edges come from this layer alone, even if a layer above narrows the window.
    call.softness = m_layer.clips ? m_layer.softness : Vector2(0);
    for (const Batch& batch : m_batches) {
        const Rect& w = call.window;
        // Skips batches that lie wholly outside the window; touching its edge counts as outside.
        // Batches of renderers have no bounds to test and are always added.
        if (batch.count && w.width > 0 &&
            (batch.low.x >= w.x + w.width || batch.high.x <= w.x || batch.low.y >= w.y + w.height ||
             batch.high.y <= w.y))
            continue;
        list.push_back(call);
        list.back().quads = {batch.count ? Ref<QuadBuffer>(const_cast<QuadBuffer*>(&m_quads)) : Ref<QuadBuffer>(),
                             batch.first, batch.count};
        list.back().texture = batch.texture;
        list.back().material = batch.material;
        list.back().renderers = batch.renderers;
    }
}
