// The running scenes, and the frame that updates them. Tests create a World of their own and call Step.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/event.h"
#include "world/object.h"
#include "world/routine.h"

struct WorldInner;
class World {
public:
    World();
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;
    static World& Current();  // the world whose Step, Run or destructor is running, otherwise the latest
    static bool Exists();

    // Runs one frame:
    //  1. OnInput: touches and keys, with their handlers
    //  2. OnStart of components in their first frame
    //  3. for each Clock::step of game time that is due: OnPhysics of the components, then bodies move and collide
    //  4. OnFrame; a component of the game handles the server's messages there
    //  5. routines whose wait is over continue
    //  6. clips write their values, then call their events
    //  7. OnLateFrame; then OnEffects: trails, particles and sounds
    //  8. OnLayout: anchors, grids, springs, scrolling; then OnDraw
    //  9. routines that wait for EndOfFrame, then DestroyAfter, then a change of scene
    // Exceptions are logged, and the rest of the frame still runs. Never call Step or Run inside a frame.
    void Step(float seconds);
    void Run(Wait until, float frameSeconds = 1 / 60.f);  // used by tests: steps until the wait is over
    Clock clock;                                          // WorldClock() is the current world's

    template <class T>
    Ref<T> Find(bool hiddenToo = false) {
        return static_cast<T*>(static_cast<Component*>(Find(s_type<T>, hiddenToo).Target()));
    }
    template <class T>
    std::vector<Ref<T>> All(bool hiddenToo = false) {
        std::vector<Ref<T>> out;
        for (const Ref<Component>& part : All(s_type<T>, hiddenToo)) out.push_back(static_cast<T*>(&*part));
        return out;
    }
    Ref<Component> Find(const Type& type, bool hiddenToo);
    std::vector<Ref<Component>> All(const Type& type, bool hiddenToo);
    // For the engine's own loops: visits active and enabled components by class. `visit` must not add or remove any.
    void Visit(const Type& type, const std::function<void(Component&)>& visit);
    Ref<Object> Find(std::string_view name);
    std::vector<Ref<Object>> Roots() const;  // top objects of all scenes; first those that survive scene changes

    // Take effect after this frame; the last LoadScene wins. Old objects are destroyed before new ones wake.
    void LoadScene(std::string name);
    void AddScene(std::string name);
    bool WillLoadScene() const;  // after this frame
    bool HasScene(std::string_view name) const;
    std::string SceneName() const;

    uint64_t ChangeCount() const;      // counts changes of place, parent, order, layer, activity, and new components
    uint64_t TreeChangeCount() const;  // counts changes of parent and layer
    std::vector<Ref<Object>> Changes() const;  // objects changed since the last OnLayout; may omit those below them

    Event<float> OnInput, OnPhysics, OnEffects, OnLayout, OnDraw;
    Event<bool> OnPause, OnFocus;
    Event<> OnQuit;

    using Inner = WorldInner;  // private to this folder

private:
    friend struct WorldInner;
    std::unique_ptr<Inner> m_inner;
};
