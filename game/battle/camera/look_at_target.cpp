/*
 * Turns its object part of the way to the target in each late frame, or all the way in SetTarget
 * if asked to.
 */
#include "game/battle/camera/look_at_target.h"

COMPONENT(LookAtTarget, MonoBehaviourObject)

void LookAtTarget::SetTarget(Ref<Object> to, AtOnce immediate) {
    target = std::move(to);
    // Direction reads the target, so null has to be ruled out first.
    if (target && immediate) _rotation(LookRotation(Direction()));
}

Vector3 LookAtTarget::Direction() const {
    const Vector3 up(0, 1, 0), direction = target->Position() + offset - _position();
    return AxisAngle(up, angleH) * AxisAngle(cross(direction, up), angleV) * direction;
}

void LookAtTarget::OnLateFrame() {
    if (!target) return;
    const Vector3 direction = Direction();
    // A vector of almost no length gives no usable direction.
    if (length(direction) > 0.001f) _rotation(Lerp(_rotation(), LookRotation(direction), speed * WorldClock().delta));
}
