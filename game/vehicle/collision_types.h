// What a collider stands for when something flies into it.
#pragma once
#include "game/foundation/mono_singleton.h"

class Collider;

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
    CollisionType FindType(const Collider& one) const;
};
