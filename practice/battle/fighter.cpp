/*
 * Turns stored equipment into items for a battle, and finds those items and their stats on a
 * Fighter. BattleEquips builds one battle item for each equipped record and lets BaseStats fill in
 * the table values for its type, ID and level. From then on a battle works on these copies: StatOf
 * gives access to a value in place, and FullDurability goes back to the tables for the original
 * one.
 */
#include "practice/battle/fighter.h"

#include <algorithm>

#include "game/refdata/data_manager.h"

namespace Practice {

// The fighter's own items are searched first, so they win if an ID matches both. The pointer leads
// into `equips` or `forcedWeapon` and must not be kept across changes to them.
CBattleEquipInfo* Fighter::FindEquip(int32_t id) {
    const auto found = std::ranges::find(equips, id, &CBattleEquipInfo::ID);
    if (found != equips.end()) return &*found;
    // Without a forced weapon both of its IDs may be 0. Checking hitID first keeps a search for ID
    // 0 from returning that empty item.
    const bool isForcedWeapon = forcedWeapon.hitID && (id == forcedWeapon.hitID || id == forcedWeapon.item.ID);
    return isForcedWeapon ? &forcedWeapon.item : nullptr;
}

CBattleEquipInfo* Fighter::EquipIn(EEquipSlot wantedSlot) {
    const auto found = std::ranges::find(equips, wantedSlot, &CBattleEquipInfo::Slot);
    return found == equips.end() ? nullptr : &*found;
}

// Gives 0 for an empty slot as well as for a missing stat. In the second case StatOf adds the stat
// to the item, so even this reading call can change the fighter.
int32_t Fighter::Stat(EEquipSlot wantedSlot, EEquipStat stat) {
    CBattleEquipInfo* item = EquipIn(wantedSlot);
    return item ? StatOf(*item, stat) : 0;
}

// Boosts of the same stat add up rather than multiply: increases of 1000 and 2000 give 3000 /
// 10000 = 0.3. One that ends exactly at `now` no longer counts.
float Fighter::BoostOf(EEquipStat stat, DateTime now) const {
    int32_t sum = 0;
    for (const Boost& boost : boosts)
        if (boost.stat == stat && boost.end > now) sum += boost.increase;
    return float(sum) / 10000;
}

// The reference points into item.Stats. A later call that adds another stat can move the list's
// memory, so don't hold one reference while asking for a different stat.
int32_t& StatOf(CBattleEquipInfo& item, EEquipStat stat) {
    const auto found = std::ranges::find(item.Stats, stat, &CEquipStatInfo::Type);
    return found == item.Stats.end() ? item.Stats.emplace_back(CEquipStatInfo{stat, 0}).Value : found->Value;
}

// -- equipment

std::vector<CEquipStatInfo> BaseStats(EEquipType type, int32_t id, int32_t level) {
    using enum EEquipStat;
    // Generic because helmet and armor rows are different types with the same four fields. A level
    // without a row gives no stats.
    const auto statsOf = [](const auto* row) -> std::vector<CEquipStatInfo> {
        if (!row) return {};
        return {{HP, row->HP}, {Defence, row->Defence}, {Durability, row->Durability}, {Absorption, row->Absorption}};
    };
    switch (type) {
        case EEquipType::Weapon: {
            const CRefWeapon* weapon = DataManager::GetRefWeapon(id);
            const CRefWeaponLVup* levelRow = DataManager::GetRefWeaponLVup(id, level);
            // A weapon needs both rows: its attack depends on the level, while its timings and
            // magazine are the same at every level.
            if (!weapon || !levelRow) return {};
            return {{Attack, levelRow->Attack},
                    {ShootingDelay, weapon->ShootingDelay},
                    {ReloadCooltime, weapon->ReloadCooltime},
                    {Magazine, weapon->Magazine},
                    {ConsecutiveCount, weapon->ConsecutiveCount},
                    {ConsecutiveDelay, weapon->ConsecutiveDelay},
                    {TouchHoldConsecutiveDelay, weapon->TouchHoldConsecutiveDelay}};
        }
        case EEquipType::Helmet: return statsOf(DataManager::GetRefHelmetLVup(id, level));
        case EEquipType::Armor: return statsOf(DataManager::GetRefArmorLVup(id, level));
        case EEquipType::Shield:
            if (const CRefShieldLVup* row = DataManager::GetRefShieldLVup(id, level))
                return {{Durability, row->Durability}, {ReuseCooltime, row->Cooltime}, {HoldingTime, row->HoldingTime}};
            return {};
        case EEquipType::Vehicle:
            if (const CRefVehicleLVup* row = DataManager::GetRefVehicleLVup(id, level))
                return {{HP, row->HP},
                        {Defence, row->Defence},
                        {MinMoveSpeed, row->MovingSpeedMin},
                        {MaxMoveSpeed, row->MovingSpeedMax},
                        {RushSpeed, row->RushSpeed},
                        {MovingCycle, row->MovingCycle},
                        {MovingArea, row->MovingArea}};
            return {};
        default: return {};
    }
}

// Reads the tables instead of item.Stats, so the result doesn't depend on what the battle has done
// to the item. It is 0 for types without durability, such as weapons and vehicles, and for levels
// without a row.
int32_t FullDurability(const CBattleEquipInfo& item) {
    for (const CEquipStatInfo& stat : BaseStats(item.Type, item.ID, item.Level))
        if (stat.Type == EEquipStat::Durability) return stat.Value;
    return 0;
}

float MaxDodgeGauge() { return float(DataManager::GetRefCommonconfigValueToInt("DodgeGaugeMax")); }

std::vector<CBattleEquipInfo> BattleEquips(const std::vector<CEquipInfo>& equips) {
    std::vector<CBattleEquipInfo> equippedItems;
    for (const CEquipInfo& equip : equips) {
        if (equip.Slot == EEquipSlot::None) continue;
        const CRefWeapon* weapon = DataManager::GetRefWeapon(equip.ID);
        // A limit of 0 means that only the owned count matters. With a limit of 3, owning 10 gives
        // 3 usable ones and owning 2 gives 2; without a limit, owning 10 gives 10.
        const int64_t usageLimit = weapon && weapon->UsingLimit ? weapon->UsingLimit : equip.Count;
        equippedItems.push_back({.Type = equip.Type,
                                 .Slot = equip.Slot,
                                 .ID = equip.ID,
                                 .Level = equip.Level,
                                 .Count = equip.Count,
                                 .UsableCount = int32_t(std::min(usageLimit, equip.Count)),
                                 .Stats = BaseStats(equip.Type, equip.ID, equip.Level)});
    }
    // Orders by the slots' enum values, whatever order the account has. Items that share a slot
    // may end up in either order, and EquipIn finds only the first.
    std::ranges::sort(equippedItems, {}, &CBattleEquipInfo::Slot);
    return equippedItems;
}

}  // namespace Practice
