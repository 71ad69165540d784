// What a package holds, and how much of a currency its entries still bring.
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

// As they are shown: a chest ends it.
std::vector<PackageInfo> PackageItems(const NORQ::ReferenceTable::CRefShopPackage& row);
struct ShownItem : PackageInfo {
    int64_t offset = 0;  // what the items after it still add to the same currency
};
std::optional<ShownItem> TakeNext(std::vector<PackageInfo>& left, const std::optional<CChestRewardInfo>& chest);
// Of cash or gold, from the entries that are not yet shown; a chest counts once it can't be opened again.
int64_t AmountStillToCome(const std::vector<PackageInfo>& entries, EItemType type,
                          const std::optional<CChestRewardInfo>& chest);
