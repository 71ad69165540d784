// Turns towards a target, late in each frame.
#pragma once
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"

class LookAtTarget : public MonoBehaviourObject {
public:
    Vector3 offset;                // from the target to the point to look at
    float angleH = 0, angleV = 0;  // degrees by which it looks past the point: sideways, upwards
    Ref<Object> target;            // null: doesn't turn
    float speed = 8;
    FIELDS(offset, angleH, angleV, target, speed)

    void SetTarget(Ref<Object> to, AtOnce immediate);

protected:
    void OnLateFrame() override;

private:
    Vector3 Direction() const;
};
