/*
 * Looks up what an item's next level costs and whether the owned cards suffice. The item's ID
 * selects the level table, and one generic lambda converts the rows, whose types differ but share
 * their field names.
 */
#include "game/rules/item_level.h"

#include "game/refdata/item_row.h"
#include "game/refdata/rows.h"

LevelUpCost LevelUpCostOf(int32_t id, int32_t level) {
    using CommonDefine::eIDType;
    const auto toCost = [=](const auto* row) {
        // Without a row the default cost counts as the maximum level, so AreCardsEnough is false.
        if (!row) return LevelUpCost{};
        // A row that leads no higher marks the last level: at level 9, NextLevel 10 allows an
        // upgrade and 9 doesn't.
        return LevelUpCost{row->NextLevel, row->LevelupCardAmount, row->LevelupGoldAmount, row->NextLevel <= level};
    };
    switch (ItemTableOf(id)) {
        case eIDType::WEAPON: return toCost(DataManager::GetRefWeaponLVup(id, level));
        case eIDType::HELMET: return toCost(DataManager::GetRefHelmetLVup(id, level));
        case eIDType::ARMOR: return toCost(DataManager::GetRefArmorLVup(id, level));
        case eIDType::SHIELD: return toCost(DataManager::GetRefShieldLVup(id, level));
        case eIDType::VEHICLE: return toCost(DataManager::GetRefVehicleLVup(id, level));
        default: return {};
    }
}

bool IsStackable(int32_t id) {
    const CRefWeapon* weapon = DataManager::GetRefWeapon(id);
    return weapon && (EWeaponType(weapon->WeaponType) == EWeaponType::Throw ||
                      EWeaponType(weapon->WeaponType) == EWeaponType::Consumable);
}

bool HasCardsForNextLevel(const CEquipInfo& item) {
    // The count of a stackable item means pieces, so it must not be compared with a price in
    // cards.
    return !IsStackable(item.ID) && LevelUpCostOf(item.ID, item.Level).AreCardsEnough(item.Count);
}
