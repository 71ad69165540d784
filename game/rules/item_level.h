// The costs of an item's next level.
#pragma once
#include "game/net/protocol/shared_records.h"

struct LevelUpCost {
    int32_t nextLevel = 0, cards = 0, gold = 0;  // the next level and its price; 0 for an unknown item
    bool isMaxLevel = true;                      // then nextLevel is the current level; ignore the price
    bool AreCardsEnough(int64_t ownedCards) const { return !isMaxLevel && ownedCards >= cards; }  // ignores the gold
};
LevelUpCost LevelUpCostOf(int32_t id, int32_t level);

bool IsStackable(int32_t id);  // a thrown weapon or a consumable: counted in pieces, not in cards
bool HasCardsForNextLevel(const CEquipInfo& item);
