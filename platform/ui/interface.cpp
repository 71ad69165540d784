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
#include "ui/touch_dispatcher.h"
#include "ui/tween.h"
#include "world/world.h"

InterfaceState& InterfaceState::Of(World& world) {
    if (InterfaceState* known = Find(world)) return *known;
    Input::Attach(world);
    auto state = std::make_shared<InterfaceState>(world);  // ends with the world's events
    world.OnInput.Add(nullptr, [state](float) { state->Input(); });
    world.OnLayout.Add(nullptr, [one = state.get()](float seconds) { one->Layout(seconds); });
    return *state;
}
InterfaceState* InterfaceState::Get() { return World::Exists() ? &Of(World::Current()) : nullptr; }

InterfaceState::InterfaceState(World& of) : PerWorld(of), desk(std::make_unique<TouchDispatcher>(*this)) {}
InterfaceState::~InterfaceState() = default;

void Interface::Attach(World& world) { InterfaceState::Of(world); }
const DrawStats& Interface::Stats() {
    static const DrawStats s_none;
    return World::Exists() ? InterfaceState::Of(World::Current()).stats : s_none;
}

void InterfaceState::Input() {
    desk->Work();
    if (focus) LogExceptions([&] { focus->TakeKeys(); });
}

// What waits may be joined by more while it works: a row that a grid shows brings anchors of its own.
template <class T, class F>
static void Empty(std::vector<Ref<T>>& waiting, F&& work) {
    std::vector<Ref<T>> now;
    now.swap(waiting);
    for (Ref<T>& one : now)
        if (one) LogExceptions([&] { work(*one); });
}

void InterfaceState::Layout(float realSeconds) {
    if (m_width != Screen::Width() || m_height != Screen::Height()) {
        m_width = Screen::Width();
        m_height = Screen::Height();
        if (Ref<Root> root = Root::Current()) root->Refit();
    }
    for (int round = 0; round < 4 && !(anchors.empty() && grids.empty()); ++round) {
        Empty(anchors, [](Anchors& one) {
            if (one.IsEnabled()) one.Update();
        });
        Empty(grids, [](Grid& one) {
            if (!one.IsEnabled()) return;
            one.Reposition();
            one.SetEnabled(false);
        });
    }
    auto moving = springs;
    for (Ref<Spring>& one : moving)
        if (one) LogExceptions([&] { one->Advance(realSeconds); });
    auto scrolled = views;
    for (ScrollView* view : scrolled)
        if (std::find(views.begin(), views.end(), view) != views.end())
            LogExceptions([&] {
                view->Coast(realSeconds);
                view->FollowContent();
            });
    Draw();
}

// -- drawing
void InterfaceState::Refresh(const Object& changed, Faded isFaded) {
    if (!changed.IsActive()) return;
    DrawLayer* layer = LayerOf(&changed);
    if (layer && (isFaded || layer->Host() != &changed)) {
        LayerDrawing::Of(*layer).Refresh(changed);
        return;
    }
    if (layer) return;  // its widgets moved along
    for (Ref<Widget>& one : changed.AllBelow<Widget>(ONLY_SHOWN))
        if (!LayerOf(one->Host())) LayerDrawing::Forget(*one);  // taken out of the interface
}

void InterfaceState::SortLayers() {
    auto isBefore = [](const DrawLayer* a, const DrawLayer* b) {
        return a->depth != b->depth ? a->depth < b->depth : a != b && a->Host()->IsBefore(*b->Host());
    };
    if (!std::is_sorted(layers.begin(), layers.end(), isBefore)) std::sort(layers.begin(), layers.end(), isBefore);
}

void InterfaceState::UpdateLayers() {
    auto markTexts = [&] {
        m_glyphs = Glyphs::Generation();
        for (DrawLayer* layer : layers) LayerDrawing::Of(*layer).MarkTexts();
    };
    Glyphs::BeginFrame();
    if (m_glyphs != Glyphs::Generation()) markTexts();  // cleared by glyphs that were loaded ahead
    // A layer that is gathered may take widgets from one that was already done.
    for (bool isDone = false; !isDone;) {
        isDone = true;
        for (DrawLayer* layer : layers)
            if (LayerDrawing::Of(*layer).Update(stats)) isDone = false, isListOld = true;
        if (!isDone || m_glyphs == Glyphs::Generation()) continue;
        markTexts();  // the texture of the glyphs was full and has been cleared: everybody again
        isDone = false;
    }
}

void InterfaceState::Draw() {
    stats = {};
    if (m_seen != world.ChangeCount()) {
        for (const Ref<Object>& one : world.Changes()) {
            Refresh(*one);
            for (ScrollView* view : views)
                if (view->Host() != one.Target() && IsAbove(*view->Host(), *one)) view->m_hasBounds = false;
        }
        for (DrawLayer* layer : layers) LayerDrawing::Of(*layer).CheckRenderers();
        m_seen = world.ChangeCount();
        isListOld = isOrderOld = true;
    }
    auto now = std::exchange(touched, {});
    for (const Ref<Object>& one : now)
        if (one) Refresh(*one, FADED), isListOld = true;
    for (const Ref<Stage>& one : std::vector(stages))
        if (one) LogExceptions([&] { one->Draw(); });
    UpdateLayers();
    if (std::exchange(isOrderOld, false)) SortLayers();
    if (std::exchange(isListOld, false)) MakeList();
    Send();
}

void InterfaceState::MakeList() {
    list.clear();
    m_needed.clear();
    for (DrawLayer* layer : layers) LayerDrawing::Of(*layer).AddTo(list);
    // A texture may be unloaded while it is shown, and effects end by themselves.
    std::erase_if(list, [](const DrawCall& call) {
        return call.quads.count ? !call.texture
                                : std::none_of(call.renderers.begin(), call.renderers.end(),
                                               [](const Ref<Renderer>& one) { return bool(one); });
    });
    for (const DrawCall& call : list) {
        if (call.texture) m_needed.insert(call.texture);
        m_needed.insert(call.renderers.begin(), call.renderers.end());
    }
}

void InterfaceState::Send() {
    if (!std::all_of(m_needed.begin(), m_needed.end(), [](const Ref<Tracked>& one) { return bool(one); })) MakeList();
    stats.callsSent = int(list.size());
    Ref<Root> root = Root::Current();
    Ref<Camera> camera = root && root->Host()->Owner() ? root->Host()->Owner()->Get<Camera>() : Ref<Camera>();
    if (!camera) return;
    Render::Draw(camera, list);
    DrawList above = TakeOverlay();
    if (!above.empty()) Render::Draw(camera, above);
}
