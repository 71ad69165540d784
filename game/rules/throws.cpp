/*
 * LiftThrow turns an aim into the direction of flight. ThrowAim reverses this for a target: it
 * fixes the aim's slope, lifts it with the same function and solves for the strength.
 */
#include "game/rules/throws.h"

#include <algorithm>
#include <cmath>

#include "game/rules/common_define.h"
#include "game/rules/utility.h"

namespace CommonDefine {

static constexpr float GRENADE_MASS = 5, PHYSICS_STEP = 0.02f, BATTLE_GRAVITY = 98.1f, AIM_SLOPE = 0.25f;

Vector3 LiftThrow(Vector3 aim, float lift) {
    const Vector3 up(0, 1, 0);
    // For an aim of length 1 this adds the part of up perpendicular to it, so a level aim rises
    // most.
    return aim + (up - aim * dot(aim, up)) * lift;
}

Vector3 ThrowAim(Vector3 offset) {
    const float distance = std::hypot(offset.x, offset.z);
    const Vector3 aim = Normalized(Normalized(Vector3(offset.x, 0, offset.z)) + Vector3(0, AIM_SLOPE, 0));
    const Vector3 direction = Normalized(LiftThrow(aim));
    const float flatLength = std::hypot(direction.x, direction.z),
                speed = ARROW_FORCE * THROW_FORCE * PHYSICS_STEP / GRENADE_MASS;
    // Solves for the strength: offset.y = distance * slope - g * distance² / (2 * (speed * strength * flatLength)²)
    const float drop = std::max(1.0f, distance * direction.y / flatLength - offset.y);
    // drop is how far gravity must pull the weapon below its straight line; the minimum of 1 keeps
    // the divisor positive for targets above that line.
    return aim * std::sqrt(BATTLE_GRAVITY * distance * distance / (2 * drop)) / (speed * flatLength);
}

}  // namespace CommonDefine
