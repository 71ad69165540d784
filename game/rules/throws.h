// How what is thrown leaves the hand, and how to throw it to where it is wanted.
#pragma once
#include "core/maths.h"

namespace CommonDefine {

inline constexpr float THROW_FORCE = 0.8f, THROW_LIFT = 0.5f;  // of an arrow's force; how far toward the vertical

Vector3 LiftThrow(Vector3 aim, float lift = THROW_LIFT);  // not normalized
// What a hand tells of a throw that comes down `way` from it: its aim, as long as the throw is strong.
Vector3 AimThrow(Vector3 way);

}  // namespace CommonDefine
