// The direction in which thrown weapons leave the hand, and the aim needed to hit a place.
#pragma once
#include "core/maths.h"

namespace CommonDefine {

inline constexpr float THROW_FORCE = 0.8f, THROW_LIFT = 0.5f;  // THROW_FORCE is a share of ARROW_FORCE

Vector3 LiftThrow(Vector3 aim, float lift = THROW_LIFT);  // raises the direction; the result isn't normalized
// Returns the aim of a throw that lands at `offset`. Its length is the throw's strength.
Vector3 ThrowAim(Vector3 offset);

}  // namespace CommonDefine
