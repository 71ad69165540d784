/*
 * Tests two rectangles on the ground plane for overlap; height and rotation play no part.
 */
#include "game/battle/vehicle/area_object.h"

#include <cmath>

#include "core/bundle_rules.h"
#include "world/object.h"

COMPONENT(AreaObject, Component)
FOR_BUNDLES(AreaObject)

Vector3 AreaObject::Pos() const { return Host()->Position() + offset; }
// Both axes must overlap. Two areas 60 wide do so along x while their centres are at most (60 +
// 60) / 2 = 60 apart.
bool AreaObject::Intersection(const AreaObject& other) const {
    const Vector3 gap = Pos() - other.Pos();
    return std::abs(gap.x) <= (size.x + other.size.x) / 2 && std::abs(gap.z) <= (size.z + other.size.z) / 2;
}
