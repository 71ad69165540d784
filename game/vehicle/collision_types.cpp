/*
 * Registers CollisionTypes as a component and defines its lookup by collider.
 */
#include "game/vehicle/collision_types.h"

COMPONENT(CollisionTypes, Component)

CollisionType CollisionTypes::FindType(const Collider&) const { return {}; }
