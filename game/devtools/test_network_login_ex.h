// Converts between the vectors of the driving model and of the scene.
#pragma once
#include "core/maths.h"
#include "game/battle/vehicle/model/vector.h"

namespace TestNetworkLoginEx {
inline Quelto::Vehicle::CVector ToCVector(Vector3 v) { return {v.x, v.y, v.z}; }
inline Vector3 ToVector3(const Quelto::Vehicle::CVector& v) { return {v.X, v.Y, v.Z}; }
}  // namespace TestNetworkLoginEx
