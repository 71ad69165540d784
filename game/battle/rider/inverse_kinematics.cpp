/*
 * Turns each joint so that the direction to its successor points at the target instead. The last
 * joint only serves as an end point, and positions are read anew for each joint, so later ones
 * build on the turns before them.
 */
#include "game/battle/rider/inverse_kinematics.h"

#include <algorithm>

#include "core/bundle_rules.h"

COMPONENT(InverseKinematics, MonoBehaviourObject)
FOR_BUNDLES(InverseKinematics)

void InverseKinematics::OnLateFrame() {
    if (!isActive || !target || !target->IsActive()) return;
    if (isDamping) dampingMax = std::clamp(dampingMax, 0.f, 1.f);
    const Vector3 aim = target->Position() + offset;
    for (size_t i = 0; i + 1 < jointEntities.size(); ++i) {
        const Ref<Object>& joint = jointEntities[i].joint;
        const Ref<Object>& nextJoint = jointEntities[i + 1].joint;
        if (!joint || !nextJoint) continue;
        const Vector3 from = nextJoint->Position() - joint->Position(), to = aim - joint->Position();
        // A zero vector gives no direction to turn from or to, so such a joint keeps its pose.
        if (Normalized(from) == Vector3(0) || Normalized(to) == Vector3(0)) continue;
        const Quaternion animatedRotation = joint->Rotation();
        // Read from the right: the animated pose, then the turn that carries the direction `from`
        // onto `to`.
        const Quaternion turnedRotation = LookRotation(to) * inverse(LookRotation(from)) * animatedRotation;
        joint->SetRotation(isDamping ? Lerp(animatedRotation, turnedRotation, dampingMax) : turnedRotation);
    }
}
