/*
 * Measures widgets, finds their alpha and reports their changes to the drawing code. A setter ends
 * in Changed(), which compares the box and the alpha with the values last reported, so that lists
 * and faded objects are updated only when these differ. OnEnable stores the same two values as the
 * starting point. WidgetBounds walks the tree through ForEachBox and joins the boxes found there.
 */
#include "ui/widget.h"

#include <algorithm>
#include <deque>

#include "core/bundle_rules.h"
#include "core/flag.h"
#include "ui/inner.h"
#include "ui/scroll_view.h"
#include "ui/stage.h"

COMPONENT(Widget, Component)
FOR_BUNDLES(Widget)

Vector2 PivotPoint(Pivot pivot) {
    int index = int(pivot);
    // Relies on the order of the enum: three columns from left to right, three rows from top to
    // bottom. Right is 5: 5 % 3 = 2 gives x = 1, and 5 / 3 = 1 gives y = 0.5.
    return {float(index % 3) / 2, 1 - float(index / 3) / 2};
}

// Keeps the newest 64 dummies alive, because callers may still use one after this function has returned another.
Component* DummyComponent(const Type& type) {
    static std::deque<std::unique_ptr<Component>> s_dummies;
    s_dummies.emplace_back(type.Ready().make());
    Component* dummy = s_dummies.back().get();
    if (s_dummies.size() > 64) {
        auto oldestDummy = std::move(s_dummies.front());  // destroyed last: its destructor may call this function
        s_dummies.pop_front();
    }
    return dummy;
}

void Show(const Ref<Object>& object, bool on) {
    if (object) object->SetActive(on);
}
void Show(const Ref<Component>& part, bool on) {
    if (part && part->Host()) part->Host()->SetActive(on);
}

Widget::Widget() = default;
Widget::~Widget() = default;

void Widget::SetAlpha(float alpha) {
    Color color = tint;
    color.a = alpha;
    SetTint(color);
}

Rect Widget::LocalRect() const {
    Vector2 at = PivotPoint(pivot), size(width, height);
    // The pivot is at the origin, so the corner lies at minus its share of the size: for 100 x
    // 100, Center gives x = y = -50, and TopLeft gives x = 0, y = -100.
    return {-at.x * size.x, -at.y * size.y, size.x, size.y};
}

std::array<Vector3, 4> CornersOf(const Rect& rect, const Object* object) {
    std::array<Vector3, 4> out{Vector3(rect.x, rect.y, 0), Vector3(rect.x, rect.y + rect.height, 0),
                               Vector3(rect.x + rect.width, rect.y + rect.height, 0),
                               Vector3(rect.x + rect.width, rect.y, 0)};
    if (object)
        for (Vector3& corner : out) corner = object->ToWorld(corner);
    return out;
}
std::array<Vector3, 4> Widget::Corners() const { return CornersOf(LocalRect(), Host()); }

Ref<DrawLayer> Widget::Layer() const { return LayerOf(Host()); }

float Widget::DrawnAlpha() const {
    float out = 1;
    for (const Object* at = Host(); at; at = at->ParentPointer())
        for (Component* part : at->Parts()) {
            // On the widget's own object only the widget itself counts, not others beside it; on
            // the objects above, all widgets count. Clamping keeps an alpha of 2 from making up
            // for a faded parent.
            if (part->Class()->Is(s_type<Widget>))
                out *= part == this || at != Host() ? std::clamp(static_cast<Widget*>(part)->tint.a, 0.f, 1.f) : 1;
            else if (part->Class()->Is(s_type<DrawLayer>))
                out *= std::clamp(static_cast<DrawLayer*>(part)->alpha, 0.f, 1.f);
        }
    return out;
}

static bool IsRunning(const Component& part) { return part.Host() && part.Host()->IsActive() && part.IsEnabled(); }

void Widget::Changed() {
    InterfaceState* state = Host() ? InterfaceState::Get() : nullptr;
    Rect box = LocalRect();
    if (state && !(m_notifiedBox == box)) {  // also for hidden widgets, because hidden lists are measured, too
        m_notifiedBox = box;
        ++state->boxVersion;
    }
    // Nothing is drawn while hidden, so it is enough to mark the old data. The alpha isn't
    // compared here, because OnEnable stores it anew.
    if (!state || !Host()->IsActive()) {
        if (m_drawingData) m_drawingData->isOutdated = true;
        return;
    }
    // A widget that a layer already draws only needs its own data renewed. One that runs without
    // such data isn't in the layer's drawing yet, so the layer must be rebuilt.
    if (m_drawingData && m_drawingData->layer)
        LayerDrawing::Of(*m_drawingData->layer).MarkOutdated(*this);
    else if (IsRunning(*this))
        if (DrawLayer* layer = LayerOf(Host())) LayerDrawing::Of(*layer).RequestRebuild();
    // Stores the new alpha even when returning. Without children or other components, nothing else
    // depends on this object's alpha, so it isn't listed.
    if (std::exchange(m_notifiedAlpha, tint.a) == tint.a) return;
    if (!Host()->Children().empty() || Host()->Parts().size() > 1) state->fadedObjects.emplace_back(Host());
}

void Widget::OnEnable() {
    if (DrawLayer* layer = LayerOf(Host())) LayerDrawing::Of(*layer).RequestRebuild();
    m_notifiedAlpha = tint.a;
    m_notifiedBox = LocalRect();
    ++InterfaceState::Get()->boxVersion;
}

void Widget::OnDisable() {
    LayerDrawing::Forget(*this);
    ++InterfaceState::Get()->boxVersion;
}

Ref<Texture> Widget::Image() const { return {}; }
Ref<Material> Widget::DrawMaterial() const { return {}; }
void Widget::Paint(Painter&) {}

Color Widget::TintAt(float heightShare) const {
    // The tint's alpha is replaced by 1; the alpha of shade and gradient stays in the result.
    Color out = Tint({tint.r, tint.g, tint.b, 1}, m_shade);
    if (!gradient) return out;
    return Tint(out, Lerp(gradientBottom, gradientTop, heightShare));
}

using IsTopObject = Flag<struct IsTopObjectTag>;
static constexpr IsTopObject TOP_OBJECT = true, BELOW_TOP = false;

// Visits the boxes of widgets on and below the object. Each RecyclingList, and each clipping layer below the object,
// counts as one box.
template <class F>
static void ForEachBox(const Object& object, const Pose& pose, IsTopObject isTopObject, bool hiddenToo, F&& visit) {
    // The top object is measured even if it is hidden itself; `hiddenToo` decides only about those
    // below it.
    if (!isTopObject && !hiddenToo && !object.IsActiveSelf()) return;
    for (Component* part : object.Parts()) {
        if (part->Class()->Is(s_type<Widget>) && !part->Class()->Is(s_type<RenderSlot>))
            visit(static_cast<Widget*>(part)->LocalRect(), pose);
        else if (!isTopObject && part->Class()->Is(s_type<DrawLayer>) && static_cast<DrawLayer*>(part)->clips)
            return visit(static_cast<DrawLayer*>(part)->Window(), pose);
        else if (part->Class()->Is(s_type<RecyclingList>))
            return visit(static_cast<RecyclingList*>(part)->FullBounds(), pose);
    }
    // Not reached after a clipping layer or list, whose single box stands for its whole content.
    for (const Object* child : object.Children()) ForEachBox(*child, pose.Of(*child), BELOW_TOP, hiddenToo, visit);
}

Rect WidgetBounds(Ref<Object> object, Ref<Object> space, bool hiddenToo) {
    if (!object) return {};
    // Starts inside out, so that the first point sets both corners. If no box is visited, low
    // stays above high, and the result is an empty Rect.
    Vector2 low(1e9f), high(-1e9f);
    Pose pose;
    if (space)
        pose = PoseIn(*object, *space);
    else
        pose = {glm::mat3(object->Matrix()), Vector3(object->Matrix()[3])};
    ForEachBox(*object, pose, TOP_OBJECT, hiddenToo, [&](const Rect& r, const Pose& boxPose) {
        for (int i = 0; i < 4; ++i) {
            // Bit 0 of i picks right, bit 1 picks top. All four corners are needed, because a
            // rotated box can have its extremes at any of them.
            Vector2 point(boxPose({r.x + (i & 1 ? r.width : 0), r.y + (i & 2 ? r.height : 0), 0}));
            low = min(low, point);
            high = max(high, point);
        }
    });
    if (low.x > high.x) return {};
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}
