// An item's stats, defined by its table row. "StatAttack,2,Attack,1": sprite and term, table, column, unit.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "game/rules/common_define.h"

using WithUpgrade = Flag<struct WithUpgradeTag>;
inline constexpr WithUpgrade WITH_UPGRADE = true;  // adds the next level's values
// Returns a level's stats in the table's order. Skips entries that don't have exactly four fields.
std::vector<CommonDefine::CEquipStat> StatsOf(int32_t equipID, int32_t equipLevel, WithUpgrade withUpgrade = false);
// Reads the value of a stat. Returns 0 if there is no such table, row or column.
int32_t GetEqiupStatInfo(int32_t tableType, std::string_view valueName, int32_t equipID, int32_t equipLevel);
std::string GetStatText(int32_t value, int32_t statType);  // in the unit of its eStatType: "1.3 s"
