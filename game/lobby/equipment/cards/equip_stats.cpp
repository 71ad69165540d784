/*
 * Turns the stat lines of an item's table row into values for one level and, on request, the next,
 * and formats such values for display. StatsOf splits each line, GetEqiupStatInfo picks the table
 * by its number, and ColumnValue finds the column by its name, so the table data decides which
 * stats an item has. Lookups that fail give 0 instead of an error.
 */
#include "game/lobby/equipment/cards/equip_stats.h"

#include "core/text.h"
#include "game/refdata/item_row.h"
#include "ui/texts.h"

using CommonDefine::CEquipStat;
using CommonDefine::eStatType;

template <class Row>
static int32_t ColumnValue(const Row* row, std::string_view name) {
    int32_t result = 0;
    if (!row) return result;
    ForEachField(*row, [&](const char* columnName, const auto& value) {
        // The type is checked at compile time, because the assignment must not be compiled for
        // fields of other types, such as strings. A column that isn't an int32_t therefore reads
        // as 0, even if its name matches.
        if constexpr (std::is_same_v<decltype(value), const int32_t&>)
            if (name == columnName) result = value;
    });
    return result;
}

int32_t GetEqiupStatInfo(int32_t tableType, std::string_view valueName, int32_t equipID, int32_t equipLevel) {
    using enum CommonDefine::eEquipTableType;
    const auto valueIn = [=](const auto* row) { return ColumnValue(row, valueName); };
    // The LVup tables are read by item and level, the others by item alone. A stat from one of the
    // others is therefore the same at each level.
    switch (CommonDefine::eEquipTableType(tableType)) {
        case Weapon: return valueIn(DataManager::GetRefWeapon(equipID));
        case WeaponLVup: return valueIn(DataManager::GetRefWeaponLVup(equipID, equipLevel));
        case Helmet: return valueIn(DataManager::GetRefHelmet(equipID));
        case HelmetLVup: return valueIn(DataManager::GetRefHelmetLVup(equipID, equipLevel));
        case Armor: return valueIn(DataManager::GetRefArmor(equipID));
        case ArmorLVup: return valueIn(DataManager::GetRefArmorLVup(equipID, equipLevel));
        case Shield: return valueIn(DataManager::GetRefShield(equipID));
        case ShieldLVup: return valueIn(DataManager::GetRefShieldLVup(equipID, equipLevel));
        case Vehicle: return valueIn(DataManager::GetRefVehicle(equipID));
        case VehicleLVup: return valueIn(DataManager::GetRefVehicleLVup(equipID, equipLevel));
        default: return 0;
    }
}

std::vector<CEquipStat> StatsOf(int32_t equipID, int32_t equipLevel, WithUpgrade withUpgrade) {
    const std::vector<std::string> lines = ItemRowValue(ItemTableOf(equipID), equipID, std::vector<std::string>(),
                                                        [](const auto& row) { return StatLines(row); });
    std::vector<CEquipStat> stats;
    for (const std::string& line : lines) {
        const std::vector<std::string> info = Split(line, ",");
        if (info.size() != 4) continue;
        const auto valueAtLevel = [&](int32_t level) {
            return GetEqiupStatInfo(Parse<int32_t>(info[1]).value_or(0), info[2], equipID, level);
        };
        const int32_t value = valueAtLevel(equipLevel), nextValue = withUpgrade ? valueAtLevel(equipLevel + 1) : value;
        // A next value of 0 stands for no change: 120 and 120 are stored as 120 and 0, but 120 and
        // 132 as they are. If the next level has no row, its value is 0 as well, so that also
        // reads as no change.
        stats.push_back({info[0], info[3], value, nextValue == value ? 0 : nextValue});
    }
    return stats;
}

// Rounds to one decimal. Uses integers for that, because the floating-point number 0.15 is slightly less than 0.15.
static std::string TextInUnits(int32_t value, int32_t unit) {
    // Adds half of the last shown digit, with the sign of the value because integer division cuts
    // toward zero. For 1250 in units of 1000, (25000 + 1000) / 2000 is 13, shown as 1.3, and -1250
    // gives -1.3. The 64-bit product keeps large values from overflowing.
    const int64_t roundingOffset = value < 0 ? -unit : unit;
    return Format("{0:#,0.#}", double((int64_t(value) * 20 + roundingOffset) / (2 * unit)) / 10);
}

std::string GetStatText(int32_t value, int32_t statType) {
    // The second argument is how much of the stored value makes one displayed unit: 1250 is 12.5
    // as a Percent, and 75 is 7.5 as a Meter.
    switch (eStatType(statType)) {
        case eStatType::Sec: return Texts::Translate("Sec", TextInUnits(value, 1000));
        case eStatType::MS: return Texts::Translate("Ms", TextInUnits(value, 1));
        case eStatType::Percent: return TextInUnits(value, 100) + "%";
        case eStatType::Level: return Texts::Translate("Lv", TextInUnits(value, 1));
        case eStatType::Meter: return Texts::Translate("Meter", TextInUnits(value, 10));
        case eStatType::MPS: return Texts::Translate("Mps", TextInUnits(value, 1));
        case eStatType::MAX: return "";
        default: return Format("{0:n0}", value);
    }
}
