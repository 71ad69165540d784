#include "practice/lobby/chances.h"

#include "game/refdata/data_manager.h"
#include "practice/lobby/due_dates.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

static constexpr int32_t KILL_CHESTS_A_DAY = 3;

void RefreshChances(Account& account, DateTime now) {
    FreeChests& free = account.freeChests;
    KillChest& killed = account.killChest;
    const int32_t maxChests = DataManager::GetRefCommonconfigValueToInt("MaxFreeChestChanceCnt");
    if (free.nextCharge == DateTime{}) free.nextCharge = now;  // new accounts start with a free chest
    while (free.nextCharge <= now) {
        free.count = std::min(free.count + 1, maxChests);
        free.nextCharge = After(free.count < maxChests ? free.nextCharge : now, FREE_CHEST_SECONDS);
    }
    if (killed.nextRefresh <= now) killed = {KILL_CHESTS_A_DAY, killed.kills, NextMidnight(now)};
    if (account.nextFreeRoulette == DateTime{}) account.nextFreeRoulette = now;
}

}  // namespace Practice
