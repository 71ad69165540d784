/*
 * Each late frame eases the followed position toward the target and adds a blended offset.
 * SetTarget must run first, since only it sets `m_hasTarget`.
 */
#include "game/battle/camera/smooth_follow_object.h"

COMPONENT(SmoothFollowObject, MonoBehaviourObject)

void SmoothFollowObject::SetTarget(Ref<Object> target) {
    m_Target = std::move(target);
    m_hasTarget = bool(m_Target);
    if (m_Target) m_lastPos = m_Target->Position();
    m_lastTime = WorldClock().now;
}

void SmoothFollowObject::OnLateFrame() {
    if (!m_hasTarget || !m_Target) return;
    // A copy, so the smoothing starts from the same `m_velocity` in each frame.
    Vector3 velocity = m_velocity;
    m_lastPos = SmoothDamp(m_lastPos, m_Target->Position(), velocity, 0.01f, WorldClock().delta);
    const float progress = m_time > 0 ? float(WorldClock().now - m_lastTime) / m_time : 1;
    _position(m_lastPos + Lerp(m_offset, m_toOffset, progress));
}
