/*
 * Moves a target along a curve given by a start, a control and an end marker. Play reads the
 * markers once, OnFrame advances the target and finally calls the callback, and Stop returns it to
 * the start without calling.
 */
#include "game/battle/camera/bezier3_object.h"

COMPONENT(Bezier3Object, Component)

void Bezier3Object::Play(float speed, Callback<> callback) {
    m_isPlay = true;
    m_timer.Reset();
    m_callback = std::move(callback);
    m_startValue = 0;
    m_endValue = 1;
    m_speed = speed;
    m_path.Set(GetPath(EType::Start, m_pathSpace), GetPath(EType::Control, m_pathSpace),
               GetPath(EType::End, m_pathSpace));
}

void Bezier3Object::PlayInverse(float speed, Callback<> callback) {
    Play(speed, std::move(callback));
    // Must follow Play, which resets both values.
    std::swap(m_startValue, m_endValue);
}

void Bezier3Object::Stop() {
    SetPos(m_path.GetVec3(0));
    m_callback = {};
    m_isPlay = false;
    m_timer.Reset();
}

Vector3 Bezier3Object::GetPath(EType type, Space space) const {
    const Ref<Object>& marker = type == EType::Start ? m_start : type == EType::Control ? m_ctrl : m_end;
    return !marker ? Vector3() : space == Space::Self ? marker->LocalPosition() : marker->Position();
}

void Bezier3Object::SetPos(Vector3 pos) {
    if (!m_target) return;
    if (m_targetSpace == Space::Self)
        m_target->SetLocalPosition(pos);
    else
        m_target->SetPosition(pos);
}

void Bezier3Object::OnFrame() {
    if (!m_isPlay) return;
    m_timer.Update(m_speed);
    const float t = m_timer.RunningTime();
    // Starts fast and slows down: at t = 0.5 the target is at 0.75 of the curve, or at 0.25 when
    // played in reverse.
    if (t < 1) return SetPos(m_path.GetVec3(m_startValue - (m_endValue - m_startValue) * t * (t - 2)));
    SetPos(m_path.GetVec3(m_endValue));
    m_timer.Reset();
    m_isPlay = false;  // before the callback, which may call Play
    // Copied because Play would replace m_callback while it runs.
    const Callback<> callback = m_callback;
    callback();
}
