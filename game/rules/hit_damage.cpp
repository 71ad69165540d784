/*
 * Calculates a hit in two stages. CalculateDamage1 takes the scaled attack and the item's defence;
 * its damage passes through addBonus once, and CalculateDamage2 then uses absorption to fill in
 * both parts of the result.
 */
#include "game/rules/hit_damage.h"

#include <algorithm>

#include "game/rules/common_define.h"

namespace CommonDefine {

// An item without the stat counts as having 0 of it.
static int32_t StatOf(const CBattleEquipInfo& item, EEquipStat type) {
    const auto stat = std::ranges::find(item.Stats, type, &CEquipStatInfo::Type);
    return stat == item.Stats.end() ? 0 : stat->Value;
}

HitDamage CalculateHit(int32_t attack, float damageFactor, const CBattleEquipInfo& hitItem,
                       const std::function<int32_t(int32_t damage)>& addBonus) {
    const int32_t durability = StatOf(hitItem, EEquipStat::Durability);
    // The cast drops the fraction: attack 15 with factor 0.5 enters as 7.
    const int32_t damage = CalculateDamage1(int32_t(float(attack) * damageFactor), hitItem.Type, durability,
                                            StatOf(hitItem, EEquipStat::Defence));
    HitDamage result;
    CalculateDamage2(addBonus(damage), hitItem.Type, durability, StatOf(hitItem, EEquipStat::Absorption),
                     result.durability, result.health);
    return result;
}

}  // namespace CommonDefine
