/*
 * Converts between pixels and interface units, and manages the layers that widgets are drawn in.
 * Interface space has its origin in the middle of the screen and is two units high. Enabled layers
 * stand in the list of InterfaceState, and their changes set the flags that make the next Draw
 * sort and list them again. The root is a layer too: it scales its host so that the design area
 * fills this space, and queues the anchors to be placed anew.
 */
#include "ui/layer.h"

#include <algorithm>

#include "ui/fit_width.h"
#include "ui/inner.h"
#include "ui/layout.h"
#include "world/world.h"

COMPONENT(DrawLayer, Component)
COMPONENT(Root, DrawLayer)

float PixelsPerInterfaceUnit() { return std::max(float(Screen::Height()), 1.f) / 2; }
Vector3 PixelToInterface(Vector2 pixel) {
    // On a screen of 1920 x 1080 one unit is 540 pixels, so pixel (1920, 1080) becomes about
    // (1.78, 1).
    return Vector3((pixel - Vector2(Screen::Width(), Screen::Height()) / 2.f) / PixelsPerInterfaceUnit(), 0);
}
Vector2 InterfaceToPixel(Vector3 point) {
    return Vector2(point) * PixelsPerInterfaceUnit() + Vector2(Screen::Width(), Screen::Height()) / 2.f;
}

// -- layers
DrawLayer::DrawLayer() : m_drawing(std::make_unique<LayerDrawing>(*this)) {}
DrawLayer::~DrawLayer() = default;

void DrawLayer::SetRegion(Rect newRegion) { WriteField(*this, region, newRegion); }
void DrawLayer::SetOffset(Vector2 newOffset) { WriteField(*this, offset, newOffset); }

Rect DrawLayer::Window() const {
    if (clips) return {region.x + offset.x, region.y + offset.y, region.width, region.height};
    Ref<Root> root = Host() ? Host()->Above<Root>() : Ref<Root>();
    if (!root) root = Root::Current();
    Vector2 size = root ? root->VisibleSize() : Vector2(Screen::Width(), Screen::Height());
    // The window is given in the layer's own units, so the scale of a part around it is divided
    // out.
    if (const Ref<FitWidth> part = Host() ? Host()->Above<FitWidth>() : Ref<FitWidth>()) size /= part->Scale();
    return {-size.x / 2, -size.y / 2, size.x, size.y};
}

std::array<Vector3, 4> DrawLayer::Corners() const { return CornersOf(Window(), Host()); }

static float ShiftToFit(float contentStart, float contentSize, float windowStart, float windowSize, float pivot) {
    // Content that fits is aligned by the pivot. Larger content is moved just far enough to leave
    // no gap: in a window from 0 to 100, content from 10 to 160 moves by -10, and content from -80
    // to 70 by 30.
    if (contentSize <= windowSize) return windowStart + windowSize * pivot - (contentStart + contentSize * pivot);
    if (contentStart > windowStart) return windowStart - contentStart;
    return std::max(windowStart + windowSize - (contentStart + contentSize), 0.f);
}

Vector2 DrawLayer::OffsetToFit(Rect content, Pivot pivot) const {
    Rect w = Window();
    Vector2 at = PivotPoint(pivot);
    return {ShiftToFit(content.x, content.width, w.x, w.width, at.x),
            ShiftToFit(content.y, content.height, w.y, w.height, at.y)};
}

void DrawLayer::Changed() {
    if (Host() && Host()->IsActive()) {
        InterfaceState* state = InterfaceState::Get();
        state->isListOutdated = state->isOrderOutdated = true;
    }
    if (m_notifiedRegion == region && m_notifiedOffset == offset) return;
    // Stored before the call, so a handler that changes the layer again is compared with the
    // current values.
    m_notifiedRegion = region;
    m_notifiedOffset = offset;
    OnClipMove(this);
}

// A layer takes widgets from the layer around it when it is enabled, and gives them back when it is disabled.
static void MarkOutdatedWithOuterLayer(DrawLayer& layer) {
    LayerDrawing::Of(layer).RequestRebuild();
    for (const Object* from : {&*layer.Host(), layer.Host()->ParentPointer()})
        if (DrawLayer* other = LayerOf(from)) LayerDrawing::Of(*other).RequestRebuild();
}

void DrawLayer::OnEnable() {
    InterfaceState* state = InterfaceState::Get();
    // Enabling counts the present window as already reported, so the next Changed doesn't announce
    // a move that didn't happen.
    m_notifiedRegion = region;
    m_notifiedOffset = offset;
    state->layers.push_back(this);
    state->isListOutdated = state->isOrderOutdated = true;
    MarkOutdatedWithOuterLayer(*this);
}

void DrawLayer::OnDisable() {
    InterfaceState* state = InterfaceState::Get();
    RemoveFrom(state->layers, this);
    state->isListOutdated = true;
    MarkOutdatedWithOuterLayer(*this);
}

// -- root of the interface
Vector2 Root::VisibleSize() const {
    float aspect = float(std::max(Screen::Width(), 1)) / float(std::max(Screen::Height(), 1));
    // Keeps the whole design area visible: 1280 x 720 on a square screen gives 1280 x 1280. The
    // sizes are at least 1 above, which avoids a division by zero.
    float visibleHeight = std::max(float(height), float(width) / aspect);
    return {visibleHeight * aspect, visibleHeight};
}
Vector3 Root::ToInterface(Vector2 pixel) const { return PixelToInterface(pixel); }
Vector2 Root::ToPixel(Vector3 interfacePoint) const { return InterfaceToPixel(interfacePoint); }

Ref<Root> Root::Current() {
    InterfaceState* state = InterfaceState::Get();
    if (!state) return {};
    // Disabled layers aren't in this list, so a disabled root isn't found.
    for (DrawLayer* layer : state->layers)
        if (layer->Class()->Is(s_type<Root>)) return static_cast<Root*>(layer);
    return {};
}

void Root::FitToScreen() {
    // Interface space is two units high, so a visible height of 1280 gives a scale of 2 / 1280.
    float scale = 2 / VisibleSize().y;
    Host()->SetLocalScale({scale, scale, scale});
    for (Ref<FitWidth>& part : World::Current().All<FitWidth>()) part->Changed();
    // The anchors are only queued here; InterfaceState::Layout places them.
    for (Ref<Anchors>& anchors : World::Current().All<Anchors>()) InterfaceState::Get()->anchors.push_back(anchors);
}

void Root::Changed() {
    DrawLayer::Changed();
    if (Host() && Host()->IsActive()) FitToScreen();
}

void Root::OnEnable() {
    // Comes first, so that this root is in the layer list and Root::Current can find it while its
    // parts are refitted.
    DrawLayer::OnEnable();
    FitToScreen();
    if (Object* parent = Host()->ParentPointer()) Render::ClaimForDrawLists(parent);
}
