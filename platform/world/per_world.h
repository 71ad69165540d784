// Base class for the state of a module, such as physics, in one world. Created when the module is attached to the
// world, and destroyed with it, because a handler of the world's events owns the state.
#pragma once
#include <vector>

#include "world/world.h"

template <class T>
class PerWorld {
public:
    explicit PerWorld(World& hostWorld) : world(hostWorld) { s_allStates.push_back(this); }
    PerWorld(const PerWorld&) = delete;
    World& world;
    static T* Find(const World& hostWorld) {
        for (PerWorld* state : s_allStates)
            if (&state->world == &hostWorld) return static_cast<T*>(state);
        return nullptr;
    }
    static T* Current() { return World::Exists() ? Find(World::Current()) : nullptr; }  // null if not attached

protected:
    ~PerWorld() { std::erase(s_allStates, this); }

private:
    static inline std::vector<PerWorld*> s_allStates;
};
