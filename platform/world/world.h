// The running scenes and the frame. Every test makes a world of its own and steps it by hand.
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
    static World& Current();  // the one made last
    static bool Exists();

    // One whole frame:
    //  1. OnInput: touches and keys, with their handlers
    //  2. OnStart of what woke since the last frame
    //  3. for each 0.02 s of game time that is due: OnPhysics of the components, then bodies fly and touch
    //  4. OnFrame; the server's messages arrive in one of these
    //  5. routines whose wait is over
    //  6. clips write their values, then call their events
    //  7. OnLate; then OnEffects: trails, particles and sounds move on
    //  8. OnLayout: anchors, grids, springs, scrolling; then OnDraw
    //  9. routines that wait for EndOfFrame, objects that are due to go, and last a change of scene
    // What throws in one of them is reported, and the others go on. Never call this, or wait, inside a frame.
    void Step(float seconds);
    void Run(Wait until, float frame = 1 / 60.f);  // tests: steps until the wait is over
    Clock clock;                                   // WorldClock() is the current world's

    template <class T>
    Ref<T> Find(bool hidden = false) {
        return static_cast<T*>(static_cast<Component*>(Find(s_type<T>, hidden).Target()));
    }
    template <class T>
    std::vector<Ref<T>> All(bool hidden = false) {
        std::vector<Ref<T>> out;
        for (const Ref<Component>& one : All(s_type<T>, hidden)) out.push_back(static_cast<T*>(&*one));
        return out;
    }
    Ref<Component> Find(const Type& type, bool hidden);
    std::vector<Ref<Component>> All(const Type& type, bool hidden);
    // For the engine's own loops: the active and enabled ones, class by class. `visit` may neither make nor end any.
    void Visit(const Type& type, const std::function<void(Component&)>& visit);
    Ref<Object> Find(std::string_view name);
    std::vector<Ref<Object>> Roots() const;  // what stands at the top of all scenes, the survivors first

    // After this frame; the last request wins. Old objects get their last hooks before the first new one wakes.
    void LoadScene(std::string name);
    void AddScene(std::string name);
    bool HasScene(std::string_view name) const;
    std::string SceneName() const;

    uint64_t ChangeCount() const;              // rises with every new place, parent, order, layer, activity, component
    uint64_t TreeCount() const;                // rises with every parent or layer changed
    std::vector<Ref<Object>> Changes() const;  // these objects, each once, since the last OnLayout ended

    Event<float> OnInput, OnPhysics, OnEffects, OnLayout, OnDraw;
    Event<bool> OnPause, OnFocus;
    Event<> OnQuit;

    using Inner = WorldInner;  // this folder's

private:
    friend struct WorldInner;
    std::unique_ptr<Inner> m_inner;
};
