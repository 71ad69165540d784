/*
 * Each late frame puts the object at its stored position plus a new random offset, so offsets
 * never add up.
 */
#include "game/battle/camera/shaking_mono.h"

#include "core/random.h"

COMPONENT(ShakingMono, MonoBehaviourObject)

void ShakingMono::OnLateFrame() {
    Vector3 at = snapshot.position;
    if (shaking.Update(WorldClock().delta)) at += Random::PointInSphere() * shaking.currStrength * length;
    if (space == Utility::Space::Self)
        _localPosition(at);
    else
        _position(at);
}
