// Takes payments, gives goods, and draws the random content of chests.
#pragma once
#include <vector>

#include "core/random.h"
#include "game/net/protocol/error_codes.h"
#include "game/refdata/data_manager.h"
#include "game/rules/item_level.h"
#include "practice/account.h"

namespace Practice {

EErrorCode Pay(Account& account, ECostType type, int64_t amount);  // gold or cash
// Gives an item that the tables define by type, ID and amount. For chests `id` is a reward ID: the chest for `arena`
// (0: the player's highest) is opened at once, and its content is given and returned.
std::optional<CChestRewardInfo> GiveItem(Account& account, int32_t itemType, int32_t id, int64_t amount,
                                         int32_t arena = 0);
CChestRewardInfo GiveChest(Account& account, int32_t chestID);
void GiveReward(Account& account, const CChestRewardInfo& reward);
void GiveEquip(Account& account, int32_t id, int64_t count);
bool FitsSlot(const CEquipInfo& item, EEquipSlot slot);

int32_t ChestFor(int32_t rewardID, int32_t arena);  // the chest for a reward ID in an arena; 0: unknown reward ID
CChestRewardInfo RandomChestContent(int32_t chestID);

// Returns a random row according to the weights, or null if all are 0.
template <class Rows, class Weight>
auto ChooseByWeight(const Rows& rows, Weight weight) -> decltype(&*std::begin(rows)) {
    int64_t sum = 0;
    for (const auto& row : rows) sum += std::invoke(weight, row);
    int64_t randomNumber = Random::Int(0, int(sum));
    for (const auto& row : rows)
        if ((randomNumber -= std::invoke(weight, row)) < 0) return &row;
    return nullptr;
}

}  // namespace Practice
