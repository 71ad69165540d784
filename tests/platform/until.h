// Steps a world until `isDone` returns true, at most for `seconds` of real time.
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
