/*
 * Produces a sine wave that fades or loops; Update advances it and stores the strength and its
 * change since the last call.
 */
#include "game/battle/camera/shaking.h"

#include <algorithm>
#include <cmath>

void Shaking::Play(float frequency, float duration, bool loop) {
    *this = {};
    freq = frequency;
    // Makes time reach freq after `duration` seconds: 10 / 2 = 5 per second gets to 10 in 2
    // seconds.
    delay = frequency / std::max(duration, 0.001f);
    isLoop = loop;
    isPlay = true;
}

bool Shaking::Update(float deltaTime) {
    constexpr float FULL_TURN = 6.2831855f;
    if (!isPlay) return false;
    time += delay * deltaTime;
    const float strength = Shake(isLoop, time, freq);
    delta = strength - prevStrength;
    prevStrength = currStrength = strength;
    if (isLoop)
        time -= time >= FULL_TURN ? FULL_TURN : 0;
    else if (time >= freq)
        isPlay = false;
    return true;
}

float Shaking::Shake(bool loop, float t, float frequency) {
    // Without a loop, the strength halves with each unit of t.
    return std::sin(t * frequency) * (loop ? 1 : std::pow(0.5f, t));
}
