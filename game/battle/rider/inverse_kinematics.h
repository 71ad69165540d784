// Turns a chain of joints, one after the other, so that it points at a target.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"

struct JointEntity {
    Ref<Object> joint;
    FIELDS(joint)
};

class InverseKinematics : public MonoBehaviourObject {
public:
    Ref<Object> target;
    Vector3 offset;  // from the target, in world units
    bool isActive = false, isDamping = false;
    float dampingMax = 1;  // if isDamping: 0 keeps the animated pose, 1 turns fully to the target
    std::vector<JointEntity> jointEntities;
    FIELDS(target, offset, isActive, isDamping, dampingMax, jointEntities)

protected:
    void OnLateFrame() override;
};
