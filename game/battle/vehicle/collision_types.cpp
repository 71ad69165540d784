/*
 * Turns a collider into a collision type by comparing its object's name or layer with the table,
 * row by row.
 */
#include "game/battle/vehicle/collision_types.h"

COMPONENT(CollisionTypes, Component)

CollisionType CollisionTypes::FindType(const Collider& collider) const {
    // The layer's number becomes a single bit: layer 3 gives 8, which a row with the mask 12
    // contains.
    const LayerMask layer = LayerMask(1) << collider.Host()->Layer();
    // Order matters: a row with a short, general key hides more specific rows behind it.
    for (const CollType& row : m_collTypes)
        if (row.key.empty() ? (row.layer & layer) != 0 : collider.Host()->name.find(row.key) != std::string::npos)
            return row.type;
    return CollisionType::Other;
}
