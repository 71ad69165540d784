// The costs of an item's next level.
#pragma once
#include "game/net/protocol/shared_records.h"

struct LevelUpCost {
    int32_t nextLevel = 0, cards = 0, gold = 0;  // the next level and its price; not valid if isLast
    bool isLast = true;
    bool AreCardsEnough(int64_t ownedCards) const { return !isLast && ownedCards >= cards; }  // ignores the gold
};
LevelUpCost LevelUpCostOf(int32_t id, int32_t level);

bool IsStackable(int32_t id);  // a thrown weapon or a consumable: counted in pieces, not in cards
bool HasCardsForNextLevel(const CEquipInfo& item);
