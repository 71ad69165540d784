// The kinds of objects that projectiles hit. The first matching row of the scene's table decides.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_singleton.h"
#include "physics/physics.h"

enum class CollisionType {
    None = -1,
    Land,
    Tire,
    Car,
    Head,
    Body,
    Player,
    TeamPlayer,
    Shield,
    SupplyBox,
    Trigger,
    Other,
    Count
};
NAMES(CollisionType, None, Land, Tire, Car, Head, Body, Player, TeamPlayer, Shield, SupplyBox, Trigger, Other, Count)

class CollisionTypes : public MonoSingleton<CollisionTypes> {
public:
    struct CollType {
        std::string key;  // matches objects whose name contains it; if empty, `layer` is compared instead
        LayerMask layer = 0;
        CollisionType type{};
        FIELDS(key, layer, type)
    };
    std::vector<CollType> m_collTypes;
    FIELDS(m_collTypes)

    CollisionType FindType(const Collider& collider) const;  // Other if no row matches
};
