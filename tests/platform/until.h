// For what other threads bring: steps a world until it has come.
#pragma once
#include "core/pending.h"
#include "world/world.h"

inline bool Until(World& world, const std::function<bool()>& done, float seconds = 60) {
    return MainThreadQueue::RunUntil(
        [&] {
            world.Step(1 / 60.f);
            return done();
        },
        seconds);
}
