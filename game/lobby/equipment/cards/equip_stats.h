// An item's numbers, as its row in the tables words them: "StatAttack,2,Attack,1" names icon, table, column and unit.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "game/rules/common_define.h"

using WithUpgrade = Flag<struct WithUpgradeTag>;
inline constexpr WithUpgrade WITH_UPGRADE = true;  // and what the next level has
// Those of a level, in the table's order; a text without exactly four fields gives none.
std::vector<CommonDefine::CEquipStat> StatsOf(int32_t equipID, int32_t equipLevel, WithUpgrade isUpgrade = false);
// 0 when there is no such table, row or column. Any table can be read by any item.
int32_t GetEqiupStatInfo(int32_t tableType, std::string_view valueName, int32_t equipID, int32_t equipLevel);
std::string GetStatText(int32_t value, int32_t statType);  // by eStatType: "1.3 s"
