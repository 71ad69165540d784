// What a module keeps for each world: one T, made when the module is attached. The world's events own it.
#pragma once
#include <vector>

#include "world/world.h"

template <class T>
class PerWorld {
public:
    explicit PerWorld(World& of) : world(of) { s_all.push_back(this); }
    PerWorld(const PerWorld&) = delete;
    World& world;
    static T* Find(const World& of) {
        for (PerWorld* one : s_all)
            if (&one->world == &of) return static_cast<T*>(one);
        return nullptr;
    }
    static T* Current() { return World::Exists() ? Find(World::Current()) : nullptr; }  // none: not attached

protected:
    ~PerWorld() { std::erase(s_all, this); }

private:
    static inline std::vector<PerWorld*> s_all;
};
