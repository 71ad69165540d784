/*
 * Turns a package row into a list of its filled product slots, and sums how much gold or cash such
 * a list will still bring, counting a chest's content too once that is final.
 */
#include "game/lobby/state/package_info.h"

#include "game/refdata/rows.h"

std::vector<PackageInfo> PackageItems(const CRefShopPackage& row) {
    std::vector<PackageInfo> items;
    const auto add = [&](int32_t type, int32_t id, int32_t amount) {
        // A type of 0 marks an empty slot, so the list can be shorter than five.
        if (type != 0) items.push_back({EItemType(type), id, amount});
    };
    add(row.Product1Type, row.Product1ID, row.Product1Amount);
    add(row.Product2Type, row.Product2ID, row.Product2Amount);
    add(row.Product3Type, row.Product3ID, row.Product3Amount);
    add(row.Product4Type, row.Product4ID, row.Product4Amount);
    add(row.Product5Type, row.Product5ID, row.Product5Amount);
    return items;
}

static int64_t FirstOf(EItemType type, const CChestRewardInfo& chest) {
    const auto item = std::ranges::find(chest.RewardItems, type, &CRewardItem::ItemType);
    return item == chest.RewardItems.end() ? 0 : item->ItemValue;
}

int64_t AmountStillToCome(const std::vector<PackageInfo>& entries, EItemType type,
                          const std::optional<CChestRewardInfo>& chest) {
    if (type != EItemType::Cash && type != EItemType::Gold) return 0;
    int64_t sum = 0;
    for (const PackageInfo& entry : entries) {
        if (entry.Type == type) sum += entry.Amount;
        // With 100 Gold and a Chest whose first Gold reward is 50, the sum is 150 once
        // RemainRetryCnt is 0, but 100 before.
        if (entry.Type == EItemType::Chest && chest && chest->RemainRetryCnt == 0) sum += FirstOf(type, *chest);
    }
    return sum;
}
