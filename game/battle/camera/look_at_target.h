// Turns towards a target, once all has moved.
#pragma once
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"

class LookAtTarget : public MonoBehaviourObject {
public:
    Vector3 offset;                // of the point looked at
    float angleH = 0, angleV = 0;  // to the side of it, above it; degrees
    Ref<Object> target;            // none: it stays as it is
    float speed = 8;
    FIELDS(offset, angleH, angleV, target, speed)

    void SetTarget(Ref<Object> to, AtOnce immediate);

protected:
    void OnLate() override;

private:
    Vector3 Direction() const;
};
