// The items of a package, in the order in which they are shown.
#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "game/net/protocol/shared_records.h"

namespace NORQ::ReferenceTable {
struct CRefShopPackage;
}

struct PackageInfo {
    EItemType Type{};
    int32_t ID = 0, Amount = 0;
};

std::vector<PackageInfo> PackageItems(const NORQ::ReferenceTable::CRefShopPackage& row);
struct ShownItem : PackageInfo {
    int64_t offset = 0;  // amount of the same currency in the items that follow
};
std::optional<ShownItem> TakeNextItem(std::vector<PackageInfo>& items, const std::optional<CChestRewardInfo>& chest);
// Returns the cash or gold in these entries. A chest's contents only count once they can't be rolled again.
int64_t AmountStillToCome(const std::vector<PackageInfo>& entries, EItemType type,
                          const std::optional<CChestRewardInfo>& chest);
