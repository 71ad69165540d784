/*
 * Runs one world's interface from its input and layout events. The state is created on first
 * request and then found again, so its handlers are added once. Input goes to touches, then to the
 * focused field's keys. Layout places waiting anchors and grids, advances springs and scroll
 * views, and ends by drawing. Drawing turns recorded object changes into layer updates, repeats
 * these until the layers settle, and sends a draw list that is kept between frames. The flags
 * isListOutdated and isOrderOutdated, which layers set too, decide whether that list is rebuilt
 * and the layers are sorted.
 */
#include "ui/interface.h"

#include <algorithm>

#include "core/flag.h"
#include "core/log.h"
#include "ui/controls.h"
#include "ui/glyphs.h"
#include "ui/inner.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/stage.h"
#include "ui/text_layout.h"
#include "ui/touch_dispatcher.h"
#include "ui/tween.h"
#include "world/template.h"
#include "world/world.h"

InterfaceState& InterfaceState::Of(World& world) {
    if (InterfaceState* existing = Find(world)) return *existing;
    Input::Attach(world);
    auto state = std::make_shared<InterfaceState>(world);  // the OnInput handler owns it
    world.OnInput.Add(nullptr, [state](float) { state->HandleInput(); });
    // Captures a plain pointer, so this handler is valid only while the OnInput handler above
    // keeps the state alive.
    world.OnLayout.Add(nullptr, [statePointer = state.get()](float seconds) { statePointer->Layout(seconds); });
    return *state;
}
InterfaceState* InterfaceState::Get() { return World::Exists() ? &Of(World::Current()) : nullptr; }

InterfaceState::InterfaceState(World& hostWorld)
    : PerWorld(hostWorld), dispatcher(std::make_unique<TouchDispatcher>(*this)) {}
InterfaceState::~InterfaceState() = default;

void Interface::Attach(World& world) { InterfaceState::Of(world); }
void Interface::LoadSharedResources() {
    (void)FindTemplate("UI");
    (void)FallbackFontsVersion();
}
const DrawStats& Interface::Stats() {
    static const DrawStats s_emptyStats;
    return World::Exists() ? InterfaceState::Of(World::Current()).stats : s_emptyStats;
}

void InterfaceState::HandleInput() {
    dispatcher->HandleTouches();
    // focusedInput is read after the touches, so a touch that moves the focus also decides which
    // field gets this frame's keys.
    if (focusedInput) LogExceptions([&] { focusedInput->HandleKeys(); });
}

// Empties the list, and calls `work` for its components. `work` may add new ones to the list.
template <class T, class F>
static void ProcessWaiting(std::vector<Ref<T>>& waitingComponents, F&& work) {
    std::vector<Ref<T>> components;
    // The swap empties the list before any work starts. What `work` adds lands in the member list
    // for the next round and can't invalidate this loop.
    components.swap(waitingComponents);
    for (Ref<T>& component : components)
        if (component) LogExceptions([&] { work(*component); });
}

void InterfaceState::Layout(float realSeconds) {
    // Must come before the rounds below, because FitToScreen puts all anchors of the world on the
    // waiting list.
    if (m_screenWidth != Screen::Width() || m_screenHeight != Screen::Height()) {
        m_screenWidth = Screen::Width();
        m_screenHeight = Screen::Height();
        if (Ref<Root> root = Root::Current()) root->FitToScreen();
    }
    // Placing anchors can queue grids and the reverse, so both lists are processed in turn. After
    // four rounds the rest stays queued for the next call, which keeps a cycle from hanging the
    // frame.
    for (int round = 0; round < 4 && !(anchors.empty() && grids.empty()); ++round) {
        ProcessWaiting(anchors, [](Anchors& anchorsToPlace) {
            if (anchorsToPlace.IsEnabled()) anchorsToPlace.Update();
        });
        ProcessWaiting(grids, [](Grid& grid) {
            if (!grid.IsEnabled()) return;
            grid.Reposition();
            // A grid switches itself off after one repositioning, so a second entry for it in the
            // list is skipped by the check above.
            grid.SetEnabled(false);
        });
    }
    auto springsCopy = springs;
    for (Ref<Spring>& spring : springsCopy)
        if (spring) LogExceptions([&] { spring->Advance(realSeconds); });
    auto viewsCopy = scrollViews;
    // These are plain pointers, and an earlier view's callbacks may have removed a later one. Each
    // is looked up in the live list before it is used.
    for (ScrollView* view : viewsCopy)
        if (std::find(scrollViews.begin(), scrollViews.end(), view) != scrollViews.end())
            LogExceptions([&] {
                view->Coast(realSeconds);
                view->AdaptToContent();
            });
    Draw();
}

// -- drawing the layers
void InterfaceState::Refresh(const Object& object, AlphaChanged hasAlphaChanged) {
    // Passes a change to the layer that contains the object. If no layer contains it, the shown
    // widgets below it that have no layer lose their drawings.
    if (!object.IsActive()) return;
    DrawLayer* layer = LayerOf(&object);
    if (layer && (hasAlphaChanged || layer->Host() != &object)) {
        LayerDrawing::Of(*layer).Refresh(object);
        return;
    }
    if (layer) return;  // the layer itself has moved, and its widgets with it
    for (Ref<Widget>& widget : object.AllBelow<Widget>(ONLY_SHOWN))
        if (!LayerOf(widget->Host())) LayerDrawing::Forget(*widget);
}

void InterfaceState::SortLayers() {
    auto isBefore = [](const DrawLayer* a, const DrawLayer* b) {
        // Equal depths fall back to the order in the hierarchy. The test a != b makes a layer
        // compare false with itself, as sorting requires.
        return a->depth != b->depth ? a->depth < b->depth : a != b && a->Host()->IsBefore(*b->Host());
    };
    if (!std::is_sorted(layers.begin(), layers.end(), isBefore)) std::sort(layers.begin(), layers.end(), isBefore);
}

void InterfaceState::UpdateLayers() {
    auto markTextsOutdated = [&] {
        m_glyphGeneration = Glyphs::Generation();
        for (DrawLayer* layer : layers) LayerDrawing::Of(*layer).MarkTextsOutdated();
    };
    Glyphs::BeginFrame();
    if (m_glyphGeneration != Glyphs::Generation()) markTextsOutdated();  // e.g. Font::Prepare has cleared the texture
    // Repeats until nothing changes, because a layer may take widgets from another one that was already updated.
    for (bool areLayersUpdated = false; !areLayersUpdated;) {
        areLayersUpdated = true;
        for (DrawLayer* layer : layers)
            if (LayerDrawing::Of(*layer).Update(stats)) areLayersUpdated = false, isListOutdated = true;
        // With a change in this pass, `continue` starts another one. With no change and the same
        // glyph generation, it ends the loop.
        if (!areLayersUpdated || m_glyphGeneration == Glyphs::Generation()) continue;
        markTextsOutdated();  // the glyphs' texture was full and has been cleared: all texts must be drawn again
        areLayersUpdated = false;
    }
}

void InterfaceState::Draw() {
    stats = {};
    if (m_seenChangeCount != world.ChangeCount()) {
        for (const Ref<Object>& object : world.Changes()) {
            Refresh(*object);
            // Content that changed below a view makes its measured bounds stale. A change of the
            // view's own host is left out.
            for (ScrollView* view : scrollViews)
                if (view->Host() != object.Target() && IsSameOrAbove(*view->Host(), *object)) view->m_hasBounds = false;
        }
        for (DrawLayer* layer : layers) LayerDrawing::Of(*layer).CheckForMovedRenderers();
        m_seenChangeCount = world.ChangeCount();
        isListOutdated = isOrderOutdated = true;
    }
    // Takes the list away first, so that fades recorded from here on are kept for the next frame.
    auto objects = std::exchange(fadedObjects, {});
    for (const Ref<Object>& object : objects)
        if (object) Refresh(*object, ALPHA_CHANGED), isListOutdated = true;
    for (const Ref<Stage>& stage : std::vector(stages))
        if (stage) LogExceptions([&] { stage->Draw(); });
    UpdateLayers();
    // Sorting comes before listing, because MakeDrawList appends the calls in the order of
    // `layers`.
    if (std::exchange(isOrderOutdated, false)) SortLayers();
    if (std::exchange(isListOutdated, false)) MakeDrawList();
    SendDrawList();
}

void InterfaceState::MakeDrawList() {
    list.clear();
    m_listResources.clear();
    for (DrawLayer* layer : layers) LayerDrawing::Of(*layer).AddDrawCallsTo(list);
    // Removes calls that have neither a texture nor renderers left.
    std::erase_if(list, [](const DrawCall& call) {
        // A call with quads needs its texture; one without needs at least one renderer that still
        // exists.
        return call.quads.count ? !call.texture
                                : std::none_of(call.renderers.begin(), call.renderers.end(),
                                               [](const Ref<Renderer>& renderer) { return bool(renderer); });
    });
    for (const DrawCall& call : list) {
        if (call.texture) m_listResources.insert(call.texture);
        m_listResources.insert(call.renderers.begin(), call.renderers.end());
    }
}

void InterfaceState::SendDrawList() {
    // A resource destroyed since the list was made shows up as a null reference here, and the list
    // is made again without it.
    if (!std::all_of(m_listResources.begin(), m_listResources.end(),
                     [](const Ref<Tracked>& resource) { return bool(resource); }))
        MakeDrawList();
    stats.drawCallsSent = int(list.size());
    Ref<Root> root = Root::Current();
    // The camera is expected on the parent of the root's host. Without one, nothing is sent and
    // the overlay isn't taken.
    Ref<Camera> camera =
        root && root->Host()->ParentPointer() ? root->Host()->ParentPointer()->Get<Camera>() : Ref<Camera>();
    if (!camera) return;
    Render::Draw(camera, list);
    DrawList overlay = TakeOverlay();
    if (!overlay.empty()) Render::Draw(camera, overlay);
}
