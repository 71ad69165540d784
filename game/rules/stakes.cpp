/*
 * Calculates a match's gold and trophies from its arena row.
 */
#include "game/rules/stakes.h"

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

using NORQ::ReferenceTable::CRefArena;

AmountRange PrizeOf(const CRefArena& arena) {
    return AmountRangeOf(DataManager::GetRefGoldProb(arena.RewardID)) + FeesPerWinner(arena);
}

int32_t TrophyChange(const CRefArena& arena, int32_t trophies, bool isWon) {
    // With MaxTrophy 1000 and WinTrophy 30, a winner at 990 gets 10 and one at 1005 gets 0.
    return isWon ? std::clamp(arena.MaxTrophy - trophies, 0, arena.WinTrophy) : -std::min(arena.LoseTrophy, trophies);
}
