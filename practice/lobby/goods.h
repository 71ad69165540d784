// Paying, giving, and what luck brings.
#pragma once
#include <vector>

#include "core/random.h"
#include "game/refdata/data_manager.h"
#include "game/rules/item_level.h"
#include "practice/account.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

EErrorCode Pay(Account& account, int32_t costType, int64_t amount);  // an ECostType
// What the tables name by type, id and amount; a chest by its reward id. Such a chest is opened at once, and what was
// in it given and returned. `arena` is the chest's; 0: the player's highest.
std::optional<CChestRewardInfo> Give(Account& account, int32_t itemType, int32_t id, int64_t amount, int32_t arena = 0);
CChestRewardInfo GiveChest(Account& account, int32_t chestID);
void GiveAll(Account& account, const CChestRewardInfo& reward);
void GiveEquip(Account& account, int32_t id, int64_t count);
bool Fits(const CEquipInfo& item, EEquipSlot slot);

int32_t ChestFor(int32_t rewardID, int32_t arena);  // which chest a reward id stands for there; 0: none
CChestRewardInfo Fill(int32_t chestID);             // what is in it this time

// One of the rows, by their weights; none when all are 0.
template <class Row, class Weight>
const Row* Draw(const std::vector<Row>& rows, Weight weight) {
    int64_t sum = 0;
    for (const Row& one : rows) sum += std::invoke(weight, one);
    int64_t left = Random::Int(0, int(sum));
    for (const Row& one : rows)
        if ((left -= std::invoke(weight, one)) < 0) return &one;
    return nullptr;
}

}  // namespace Practice
