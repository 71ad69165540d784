// An item with what its next level needs, in one plain record. The table's rows are `CRefEquipInfo`.
#pragma once
#include <cstdint>
#include <string>

#include "core/type_fwd.h"

namespace NORQ::ReferenceTable {

struct RefEquipInfo {
    std::string IconID, Name;
    int32_t ID = 0, Level = 0, Amount = 0, Grade = 0, UpgradePresetID = 0, UpgradeCost = 0, UpgradeCount = 0;
    bool IsMaxLevel = false;
    FIELDS(IconID, Name, ID, Level, Amount, Grade, UpgradePresetID, UpgradeCost, UpgradeCount, IsMaxLevel)
};

}  // namespace NORQ::ReferenceTable
