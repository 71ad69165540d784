// Steps a world until `isDone` returns true, for tests that wait for other threads.
#pragma once
#include "core/pending.h"
#include "world/world.h"

inline bool Until(World& world, const std::function<bool()>& isDone, float seconds = 60) {
    return MainThreadQueue::RunUntil(
        [&] {
            world.Step(1 / 60.f);
            return isDone();
        },
        seconds);
}
