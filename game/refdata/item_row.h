// Finds an item's row in the five tables of items.
#pragma once
#include "game/refdata/data_manager.h"
#include "game/refdata/item_columns.h"

namespace NORQ::ReferenceTable {

// Consumables are in the weapons' table.
inline CommonDefine::eIDType ItemTableOf(int32_t id) {
    const auto kind = CommonDefine::eIDType(DataManager::IDToType(id));
    return kind == CommonDefine::eIDType::CONSUMABLE ? CommonDefine::eIDType::WEAPON : kind;
}

// EEquipType and eIDType have the same order.
inline CommonDefine::eIDType ItemTableOf(EEquipType type) { return CommonDefine::eIDType(int32_t(type) * 10); }

// Returns the result of `call` for the row in the kind's table, or `fallback` if none.
template <class T, class Call>
T ItemRowValue(CommonDefine::eIDType kind, int32_t id, T fallback, Call&& call) {
    using enum CommonDefine::eIDType;
    const auto readRow = [&](const auto* row) { return row ? T(call(*row)) : fallback; };
    switch (kind) {
        case WEAPON: return readRow(DataManager::GetRefWeapon(id));
        case HELMET: return readRow(DataManager::GetRefHelmet(id));
        case ARMOR: return readRow(DataManager::GetRefArmor(id));
        case SHIELD: return readRow(DataManager::GetRefShield(id));
        case VEHICLE: return readRow(DataManager::GetRefVehicle(id));
        default: return fallback;
    }
}
template <class Row>
using ColumnsOf = ItemColumns<std::remove_cvref_t<Row>>;

}  // namespace NORQ::ReferenceTable
