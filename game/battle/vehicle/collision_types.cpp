#include "game/battle/vehicle/collision_types.h"

COMPONENT(CollisionTypes, Component)

CollisionType CollisionTypes::FindType(const Collider& one) const {
    const LayerMask layer = LayerMask(1) << one.Host()->Layer();
    for (const CollType& row : m_collTypes)
        if (row.key.empty() ? (row.layer & layer) != 0 : one.Host()->name.find(row.key) != std::string::npos)
            return row.type;
    return CollisionType::Other;
}
