/*
 * Turns a shop package into a list of items and hands them out from the front, each with the
 * amount of its currency still to follow.
 */
#include "game/managers/state/package_info.h"

#include <algorithm>

#include "game/net/protocol/extension_method.h"
#include "game/refdata/rows.h"

std::vector<PackageInfo> PackageItems(const CRefShopPackage& row) {
    std::vector<PackageInfo> items;
    // Skips slots of type 0 and keeps the order of the rest.
    for (const auto& [type, id, amount] : row.Items())
        if (type != 0) items.push_back({EItemType(type), id, amount});
    return items;
}

static int64_t AmountInChest(EItemType type, const CChestRewardInfo& chest) {
    const auto item = std::ranges::find(chest.RewardItems, type, &CRewardItem::ItemType);
    return item == chest.RewardItems.end() ? 0 : item->ItemValue;
}

int64_t AmountStillToCome(const std::vector<PackageInfo>& entries, EItemType type,
                          const std::optional<CChestRewardInfo>& chest) {
    if (!IsMoney(type)) return 0;
    int64_t sum = 0;
    for (const PackageInfo& entry : entries) {
        if (entry.Type == type) sum += entry.Amount;
        // If 50 gold and a chest with 200 gold follow, the sum for gold is 250, or 50 while the
        // chest has retries left.
        if (entry.Type == EItemType::Chest && chest && chest->RemainRetryCnt == 0) sum += AmountInChest(type, *chest);
    }
    return sum;
}

std::optional<ShownItem> TakeNextItem(std::vector<PackageInfo>& items, const std::optional<CChestRewardInfo>& chest) {
    if (items.empty()) return {};
    const PackageInfo nextItem = items.front();
    // Erased before the sum is taken, so the item's own amount isn't part of its offset.
    items.erase(items.begin());
    return ShownItem{nextItem, AmountStillToCome(items, nextItem.Type, chest)};
}
