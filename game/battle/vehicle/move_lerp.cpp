/*
 * Interpolates a position from the time since Play and runs the callback once the move and the
 * wait are over. Play only stores the callback and the start time; Update does the rest.
 */
#include "game/battle/vehicle/move_lerp.h"

#include "world/routine.h"

MoveLerp& MoveLerp::Init() {
    newPos = oldPos = {};
    moveTime = waitTime = lastMoveSeconds = rate = 0;
    lastTime = 0;
    return *this;
}

void MoveLerp::Play(std::function<void()> callback) {
    m_callback = std::move(callback);
    lastTime = WorldClock().now;
    lastMoveSeconds = 0;
}

void MoveLerp::Stop() {
    m_callback = {};
    moveTime = waitTime = 0;
}

void MoveLerp::Update(float, Vector3& pos) {
    const float elapsed = float(WorldClock().now - lastTime);
    if (Abs(moveTime) > 0) {
        rate = elapsed / moveTime;
        if (rate < 1) {
            pos = V3(mode, oldPos, newPos, rate);
            return;
        }
        pos = newPos;
        lastMoveSeconds = moveTime;
        moveTime = 0;
        if (waitTime <= 0) return Finish();
    }
    if (Abs(waitTime) > 0) {
        // Elapsed time still counts from Play, so the move's duration is added: a move of 2
        // seconds and a wait of 1 end at 3.
        rate = elapsed / (lastMoveSeconds + waitTime);
        if (rate >= 1) Finish();
    }
}

void MoveLerp::Finish() {
    // Cleared before the callback runs, so that the callback can set up another wait.
    waitTime = 0;
    if (const std::function<void()> arrived = std::exchange(m_callback, {})) arrived();  // may set m_callback again
}

Vector3 MoveLerp::V3(InterpolationMode curve, Vector3 from, Vector3 to, float t) {
    const float progress = Float(curve, t);
    return from * (1 - progress) + to * progress;
}
