/*
 * Adds up elapsed time on each Update, turns its share of the duration into curve progress and
 * mixes the start and end points by it until arrival.
 */
#include "game/battle/vehicle/model/interpolation.h"

namespace Quelto::Vehicle {

CInterpolation& CInterpolation::Init() {
    NewPosition.Zero();
    OldPosition.Zero();
    m_moveTime = m_lastTime = m_rate = 0;
    return *this;
}

void CInterpolation::Play(std::function<void()> callback) {
    m_lastTime = 0;
    m_callback = std::move(callback);
    m_isPlay = true;
}

void CInterpolation::Stop() {
    m_callback = {};
    m_moveTime = 0;
    m_isPlay = false;
}

void CInterpolation::Update(CVector& position, float deltaTime) {
    if (!m_isPlay) return;
    m_lastTime += deltaTime;
    // A duration of 0 counts as finished, which also avoids a division by 0.
    m_rate = m_moveTime > 0 ? m_lastTime / m_moveTime : 1;
    if (m_rate < 1) {
        position = Interpolate(OldPosition, NewPosition, m_rate, m_mode);
        return;
    }
    // The playing state is cleared before the callback, so that a movement started inside it is
    // not stopped afterwards.
    m_isPlay = false;
    m_moveTime = 0;
    position = NewPosition;
    if (const auto callback = m_callback) callback();  // a copy, because it may call Play, which sets m_callback
}

CVector CInterpolation::Interpolate(CVector start, CVector end, float t, EInterpolationMode mode) {
    const float rate = Float(t, mode);
    return start * (1 - rate) + end * rate;
}

}  // namespace Quelto::Vehicle
