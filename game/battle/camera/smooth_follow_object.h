// Follows a target closely. After SetTarget the offset changes gradually from `m_offset` to `m_toOffset`. Not used yet.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class SmoothFollowObject : public MonoBehaviourObject {
public:
    Ref<Object> m_Target;
    Vector3 m_velocity{0.01f, 0.01f, 0.01f};  // the speed with which the smoothing starts in each frame
    Vector3 m_offset, m_toOffset;             // distance from the target at first, and after `m_time`
    float m_time = 0.3f;                      // seconds from `m_offset` to `m_toOffset`
    FIELDS(m_Target, m_velocity, m_offset, m_toOffset, m_time)

    void SetTarget(Ref<Object> target);
    void SetOffset(Vector3 offset) { m_offset = offset; }

protected:
    void OnLateFrame() override;

private:
    Vector3 m_lastPos;
    double m_lastTime = 0;  // when the target was set
    bool m_hasTarget = false;
};
