/*
 * Places the rig at Target plus offset, once at the start and then in each late frame, either
 * directly or by gliding.
 */
#include "game/battle/camera/follow_object.h"

#include <algorithm>

#include "game/rules/geometry.h"

COMPONENT(FollowObject, MonoBehaviourObject)

void FollowObject::SetPosition(Vector3 pos, bool isSmooth) {
    if (!isSmooth) _position(pos);
    m_isSmooth = isSmooth;
}

void FollowObject::InitOnce() {
    // Counts as done even without a Target; with one set later, m_startScaleVector stays 0.
    if (std::exchange(m_isStart, true) || !Target) return;
    _position(Target->Position() + offset);
    if (isScaleCheck) m_startScaleVector = Host()->LocalScale() - Target->LocalScale();
}

void FollowObject::OnLateFrame() {
    InitOnce();
    if (!Target) return;
    const Vector3 pos = _position();
    Vector3 to = Target->Position() + offset;
    if (isFixedHeight) to.y = pos.y;
    // With 0.02 seconds per frame, it covers a tenth of the remaining way each time.
    if (m_isSmooth) to = pos + (to - pos) * std::min(WorldClock().delta * 5, 1.f);  // doesn't overshoot in a long frame
    _position(to);
    if (isScaleCheck) Host()->SetLocalScale(m_startScaleVector + Target->LocalScale());
}
