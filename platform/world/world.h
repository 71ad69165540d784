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

    void Step(float seconds);                      // one whole frame
    void Run(Wait until, float frame = 1 / 60.f);  // tests: steps until the wait is over
    Clock clock;                                   // GameTime() is the current world's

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

    void LoadScene(std::string name);  // after this frame; the last request wins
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
