/*
 * Keeps a set of scenes and drives their components through frames. Step advances the clock, runs
 * hook passes, physics steps, routines, clips and events in a fixed order, then deletes dead
 * objects and applies scene requests, so a requested scene appears at the end of the frame. A
 * component stores its index in each list that holds it; leaving sets that slot to null and the
 * gaps are closed in bulk, which lets a pass go on while its components leave. Worlds form a
 * linked list from the latest to the oldest, and the free functions use the one that is stepping,
 * or else the latest.
 */
#include "world/world.h"

#include <algorithm>

#include "core/log.h"
#include "world/clip.h"
#include "world/copy.h"
#include "world/inner.h"
#include "world/template.h"

static World* s_latestWorld = nullptr;    // the one created last
static World* s_steppingWorld = nullptr;  // the one whose Step, Run or destructor is running
static World* CurrentWorld() { return s_steppingWorld ? s_steppingWorld : s_latestWorld; }
namespace {
// Restores the earlier value instead of null: if a second world is destroyed inside a frame, the
// first one is current again afterwards.
struct SteppingScope {
    World* previousWorld;
    explicit SteppingScope(World* world) : previousWorld(std::exchange(s_steppingWorld, world)) {}
    ~SteppingScope() { s_steppingWorld = previousWorld; }
};
}  // namespace

// Links this world in front of the earlier ones. The lasting scene must be added first, because
// Roots and the search by name go through the scenes in this order.
World::World() : m_inner(std::make_unique<Inner>()) {
    m_inner->previousWorld = s_latestWorld;
    s_latestWorld = this;
    m_inner->AddScene("");  // holds objects that survive scene changes
    m_inner->currentScene = m_inner->AddScene("");
}

World::~World() {
    {
        SteppingScope scope(this);  // makes this the current world while components run their last hooks
        // Temporary scenes end first, so their last hooks can still find the objects that survive
        // scene changes.
        m_inner->EndScenes(Inner::FIRST_TEMPORARY_SCENE);
        m_inner->EndScenes(0);
        DeleteDeadObjects();
    }
    // Unlinks this world wherever it stands in the list, so worlds may be destroyed in any order.
    World** at = &s_latestWorld;
    while (*at != this) at = &(*at)->m_inner->previousWorld;
    *at = m_inner->previousWorld;
}

World& World::Current() {
    if (!CurrentWorld()) throw std::logic_error("there is no world");
    return *CurrentWorld();
}
bool World::Exists() { return s_latestWorld; }
WorldInner* WorldInner::Get() { return CurrentWorld() ? CurrentWorld()->m_inner.get() : nullptr; }
const Clock& WorldClock() {
    static const Clock s_zeroClock;
    return CurrentWorld() ? CurrentWorld()->clock : s_zeroClock;
}
bool IsFrameEnding() { return CurrentWorld() && WorldInner::Get()->isFrameEnding; }

// -- calling hooks
static constexpr int NEW_INDEX_OFFSET = 1 << 30;  // added to a component's index while it is in Pass::newComponents

// Does nothing if the component is already in the pass. The offset records which list the index
// belongs to: the third newcomer of a running pass gets 1073741824 + 2.
void WorldInner::EnterPass(int pass, Component* part) {
    if (part->m_indices[pass] >= 0) return;
    Pass& target = passes[pass];
    auto& list = target.isRunning ? target.newComponents : target.components;
    part->m_indices[pass] = int(list.size()) + (target.isRunning ? NEW_INDEX_OFFSET : 0);
    list.push_back(part);
}

// Before its OnStart, a component is in the Start pass only. Step calls this again once the
// component counts as started, and it then joins each pass whose bit is set in its type's hooks.
void WorldInner::EnterPasses(Component* part) {
    if (!part->m_isStarted) return EnterPass(Start, part);
    for (int pass = 0; pass < Start; ++pass)
        if (part->m_type->hooks >> pass & 1) EnterPass(pass, part);
}

void WorldInner::LeavePasses(Component* part) {
    for (int pass = 0; pass <= Start; ++pass) LeavePass(pass, part);
}

// Sets the slot to null because erasing it would shift the stored indices of later components and
// the entries under a running loop. Gaps in newComponents aren't counted, since RunPass skips them
// when it appends that list.
void WorldInner::LeavePass(int pass, Component* part) {
    int index = std::exchange(part->m_indices[pass], -1);
    if (index < 0) return;
    if (index >= NEW_INDEX_OFFSET) {
        passes[pass].newComponents[size_t(index - NEW_INDEX_OFFSET)] = nullptr;
    } else {
        passes[pass].components[size_t(index)] = nullptr;
        ++passes[pass].gaps;
    }
}

template <class F>
void WorldInner::RunPass(int passIndex, F&& call) {
    Pass& pass = passes[passIndex];
    auto append = [&](std::vector<Component*>& from) {
        for (Component* part : from)
            if (part) part->m_indices[passIndex] = int(pass.components.size()), pass.components.push_back(part);
        from.clear();
    };
    // Closing gaps changes indices, so it happens before the loop starts; `append` stores each
    // component's new index as it moves it.
    if (pass.gaps) {
        std::vector<Component*> oldComponents;
        oldComponents.swap(pass.components);
        pass.components.reserve(oldComponents.size());
        append(oldComponents);
        pass.gaps = 0;
    }
    // Components that enter meanwhile go to a separate list, so this one is not reallocated. After an exception, the
    // outer loop continues with the next component.
    pass.isRunning = true;
    Component** at = pass.components.data();
    Component** const end = at + pass.components.size();
    // A component that leaves before its turn has a null slot by then and is skipped.
    while (at != end) {
        try {
            for (; at != end; ++at)
                if (Component* part = *at) call(part);
        } catch (...) {
            LogCaughtException();
            ++at;
        }
    }
    pass.isRunning = false;
    // Newcomers get their first call in the next run of this pass, which for physics can still be
    // in the same frame.
    append(pass.newComponents);
}

// The count is taken before the loop, so routines added by a running routine wait for the next
// call.
void WorldInner::StepRoutines() {
    std::erase_if(routines, [](const RoutineHandle& routine) { return !routine.IsRunning(); });
    for (size_t i = 0, count = routines.size(); i < count; ++i) routines[i].Step();
}

// -- running frames
void World::Step(float seconds) {
    Inner& inner = *m_inner;
    if (s_steppingWorld) return Log(ELog::Error, "World::Step was called inside a frame");
    SteppingScope scope(this);

    ++clock.frame;
    clock.realDelta = seconds;
    // Only game time is capped and scaled: with maxDelta 0.1 and scale 2, a frame of 0.5 s gives a
    // delta of 0.2 and a realDelta of 0.5.
    clock.delta = std::min(seconds, clock.maxDelta) * clock.scale;
    clock.realNow += clock.realDelta;
    clock.now += clock.delta;
    LogExceptions([&] { OnInput(clock.realDelta); });

    // The component changes passes before OnStart, so it gets its other hooks in this same frame,
    // even if OnStart throws. If OnStart takes it out of the passes, that isn't undone afterwards.
    inner.RunPass(Inner::Start, [&](Component* part) {
        inner.LeavePass(Inner::Start, part);
        part->m_isStarted = true;
        inner.EnterPasses(part);
        part->OnStart();
    });

    inner.physicsTime += clock.delta;
    // Time that doesn't fill a step is kept for later frames: with a step of 0.02, a delta of 0.05
    // runs two steps and leaves 0.01. The tolerance keeps rounding errors from delaying a step by
    // a frame, and a step of zero turns physics off instead of looping forever.
    while (clock.step > 0 && inner.physicsTime >= clock.step - 1e-6) {
        inner.physicsTime -= clock.step;
        inner.RunPass(Inner::Physics, [](Component* part) { part->OnPhysics(); });
        LogExceptions([&] { OnPhysics(clock.step); });
    }
    inner.RunPass(Inner::Frame, [](Component* part) { part->OnFrame(); });
    inner.StepRoutines();
    ClipPlayer::AdvanceAll(inner, clock.delta);
    inner.RunPass(Inner::Late, [](Component* part) { part->OnLateFrame(); });
    LogExceptions([&] { OnEffects(clock.delta); });
    LogExceptions([&] { OnLayout(clock.realDelta); });
    // Cleared only after OnLayout, whose handlers read the changes; what OnDraw changes is kept
    // for the next layout.
    inner.changes.clear();
    ++inner.layoutCount;
    LogExceptions([&] { OnDraw(clock.realDelta); });

    // The flag is reset before the routines run, so if it is set again meanwhile, it counts for
    // the next frame.
    if (std::exchange(inner.hasFrameEndWaits, false)) {
        inner.isFrameEnding = true;
        inner.StepRoutines();
        inner.isFrameEnding = false;
    }
    inner.DestroyDueObjects(clock.now);
    DeleteDeadObjects();
    // Comes after the hooks and routines, so none of them sees its scene vanish halfway. The
    // second deletion then removes what the old scene left.
    LogExceptions([&] { inner.ApplySceneRequests(); });
    DeleteDeadObjects();
}

// The scope covers only the calls to the wait and must be closed before Step, which refuses to run
// while a world is stepping. A wait that is already over runs no frame.
void World::Run(Wait until, float frameSeconds) {
    auto runAsCurrent = [&](auto&& call) {  // makes this the current world during the call
        SteppingScope scope(this);
        return call();
    };
    runAsCurrent([&] { return until.Begin(), true; });
    for (int frames = 0; !runAsCurrent([&] { return until.IsOver(BY_HAND); }); ++frames) {
        if (frames == 1000000) throw std::runtime_error("World::Run still waits after a million frames");
        Step(frameSeconds);
    }
}

void WorldInner::DestroyDueObjects(double now) {
    for (size_t i = 0; i < timedDestructions.size(); ++i)  // hooks may add more entries
        if (timedDestructions[i].first <= now)
            if (Ref<Object> object = timedDestructions[i].second) object->Destroy();
    // Entries go when their reference is empty, not by time, so this also drops objects that were
    // destroyed before they were due.
    std::erase_if(timedDestructions, [](auto& entry) { return !entry.second; });
}

// -- scenes
void World::LoadScene(std::string name) { m_inner->sceneRequests.push_back({std::move(name), false}); }
void World::AddScene(std::string name) { m_inner->sceneRequests.push_back({std::move(name), true}); }
bool World::WillLoadScene() const {
    return std::ranges::any_of(m_inner->sceneRequests, [](auto& request) { return !request.isAdditional; });
}
bool World::HasScene(std::string_view name) const {
    for (auto& [sceneName, scene] : m_inner->scenes)
        if (sceneName == name && !name.empty()) return true;
    return false;
}
std::string World::SceneName() const {
    for (auto& [name, scene] : m_inner->scenes)
        if (scene == m_inner->currentScene) return name;
    return {};
}

Object* WorldInner::AddScene(const std::string& name) {
    auto* scene = new Object;
    scene->m_isScene = scene->m_isActive = true;
    scene->m_world = this;
    scenes.emplace_back(name, scene);
    return scene;
}

// Leaves currentScene at a scene that has ended, so a caller that goes on using the world must set
// a new one.
void WorldInner::EndScenes(size_t from) {
    for (size_t i = from; i < scenes.size(); ++i) {
        currentScene = scenes[i].second;  // objects created by last hooks go here, never wake, and end with the scene
        currentScene->Destroy();
        currentScene->m_children.clear();
    }
    scenes.resize(from);
}

void WorldInner::ApplySceneRequests() {
    if (sceneRequests.empty()) return;
    // Requests made by hooks during the change go to the emptied list and wait for the next frame.
    auto newRequests = std::exchange(sceneRequests, {});
    size_t lastLoadIndex = newRequests.size();  // only the last LoadScene counts, and drops scenes added before it
    for (size_t i = 0; i < newRequests.size(); ++i)
        if (!newRequests[i].isAdditional) lastLoadIndex = i;
    // For the requests add A, load B, add C, load D, add E, B is skipped, and D ends the old scene
    // together with A and C, so D and E remain. If D can't be read, the old scene stays with A, C
    // and E.
    for (size_t i = 0; i < newRequests.size(); ++i) {
        if (!newRequests[i].isAdditional && i != lastLoadIndex) continue;
        Ref<Scene> source = Load<Scene>(newRequests[i].name);
        if (!source) continue;  // logged; the old scene stays
        if (!newRequests[i].isAdditional) EndScenes(FIRST_TEMPORARY_SCENE);
        Object* scene = AddScene(newRequests[i].name);
        if (!newRequests[i].isAdditional) currentScene = scene;
        // One copier takes all roots before any fields are copied. Activity is updated last, when
        // every root is attached, and a root may be gone by then.
        Copier copier;
        std::vector<Ref<Object>> roots;
        for (const Ref<Object>& root : source->roots) roots.emplace_back(copier.Add(*root));
        copier.CopyFields();
        for (Ref<Object>& root : roots) root->Attach(scene);
        copier.NotifyChanged();
        for (Ref<Object>& root : roots)
            if (root) root->UpdateActivity();
    }
}

// -- finding components and objects
void WorldInner::Register(Component* part) {
    Class& ownClass = classes[part->m_type];
    part->m_number = ++lastComponentNumber;
    part->m_indices[ClassList] = int(ownClass.components.size());
    ownClass.components.push_back(part);
}

void WorldInner::Unregister(Component* part) {
    LeavePasses(part);
    int index = std::exchange(part->m_indices[ClassList], -1);
    if (index < 0) return;
    Class& ownClass = classes[part->m_type];
    ownClass.components[size_t(index)] = nullptr;
    // Closes gaps only when there are at least 16 and they fill half of the list, so the cost of
    // renumbering is spread over many removals. A list of 40 shrinks at its 20th gap, a list of 20
    // at its 16th.
    if (++ownClass.gaps * 2 < ownClass.components.size() || ownClass.gaps < 16) return;
    std::erase(ownClass.components, nullptr);
    ownClass.gaps = 0;
    for (size_t i = 0; i < ownClass.components.size(); ++i) ownClass.components[i]->m_indices[ClassList] = int(i);
}

// Sorts active components before hidden ones, then by scene, then by order of registration.
// Disabled components are included, unlike in Visit.
std::vector<Ref<Component>> World::All(const Type& type, bool hiddenToo) {
    struct FoundComponent {
        bool isHidden;
        size_t scene;
        uint32_t number;
        Component* part;
        auto operator<=>(const FoundComponent&) const = default;
    };
    std::vector<FoundComponent> foundComponents;
    for (auto* derivedClass : m_inner->Family(type))
        for (Component* part : derivedClass->components) {
            if (!part || (!hiddenToo && !part->m_host->m_isActive)) continue;
            size_t scene = 0;
            // With just the lasting and the current scene, both count as scene 0 and the walk up
            // to the root is skipped. Otherwise the topmost object must be one of the scenes.
            if (m_inner->scenes.size() > 2) {
                Object* sceneRoot = part->m_host;
                while (sceneRoot->m_parent) sceneRoot = sceneRoot->m_parent;
                while (m_inner->scenes[scene].second != sceneRoot) ++scene;
            }
            foundComponents.push_back({!part->m_host->m_isActive, scene, part->m_number, part});
        }
    std::sort(foundComponents.begin(), foundComponents.end());
    std::vector<Ref<Component>> out;
    out.reserve(foundComponents.size());
    for (const FoundComponent& match : foundComponents) out.emplace_back(match.part);
    return out;
}

// Goes through the live lists without copying or sorting. Registering could reallocate a list and
// unregistering could close its gaps, hence the ban on both in `visit`.
void World::Visit(const Type& type, const std::function<void(Component&)>& visit) {
    for (auto* derivedClass : m_inner->Family(type))
        for (Component* part : derivedClass->components)
            if (part && part->m_isEnabled && part->m_host->m_isActive) visit(*part);
}

// The shortcut gives the same result as All: a single class list is in order of registration, and
// active components come before hidden ones even if hiddenToo is set.
Ref<Component> World::Find(const Type& type, bool hiddenToo) {
    auto& family = m_inner->Family(type);
    if (family.size() == 1 && m_inner->scenes.size() <= 2)
        for (Component* part : family[0]->components)
            if (part && part->m_host->m_isActive) return part;
    auto components = All(type, hiddenToo);
    return components.empty() ? Ref<Component>() : components[0];
}

Ref<Object> World::Find(std::string_view name) {
    for (auto& [sceneName, scene] : m_inner->scenes)
        if (Ref<Object> found = scene->Find(name)) return found;
    return {};
}

std::vector<Ref<Object>> World::Roots() const {
    std::vector<Ref<Object>> out;
    for (auto& [name, scene] : m_inner->scenes)
        out.insert(out.end(), scene->m_children.begin(), scene->m_children.end());
    return out;
}

uint64_t World::ChangeCount() const { return m_inner->changeCount; }
uint64_t World::TreeChangeCount() const { return m_inner->treeChangeCount; }
std::vector<Ref<Object>> World::Changes() const {
    std::vector<Ref<Object>> out;
    for (const Ref<Object>& object : m_inner->changes)
        if (object) out.push_back(object);
    return out;
}
