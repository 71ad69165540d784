// What a hit costs: durability of the equipment that it hits, and health of the player.
#pragma once
#include <functional>

#include "game/net/protocol/shared_records.h"

namespace CommonDefine {

struct HitDamage {
    int32_t durability = 0, health = 0;
};
// The client predicts hits with this function, and the server decides them with it.
//     damageFactor: below 1 while the victim is protected
//     addBonus: returns the damage with the weapon's own bonus, such as that of a repeatedly used bat
HitDamage CalculateHit(int32_t attack, float damageFactor, const CBattleEquipInfo& hitItem,
                       const std::function<int32_t(int32_t damage)>& addBonus);

}  // namespace CommonDefine
