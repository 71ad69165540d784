#include "practice/lobby/chances.h"

#include "game/refdata/data_manager.h"
#include "practice/lobby/due_dates.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

static constexpr double FREE_CHEST_SECONDS = 4 * 3600;
static constexpr int32_t KILL_CHESTS_A_DAY = 3;

void RefreshChances(Account& account, DateTime now) {
    FreeChests& free = account.freeChests;
    KillChest& killed = account.killChest;
    Bound(free.nextCharge, After(now, FREE_CHEST_SECONDS));
    Bound(killed.nextRefresh, NextMidnight(now));
    Bound(account.nextFreeRoulette, NextMidnight(now));
    Bound(account.latestMatch, now);
    for (CWinChestInfo& won : account.winChests)
        if (const CRefChestInfo* chest = DataManager::GetRefChestInfo(won.ChestID))
            Bound(won.OpenTime, After(now, chest->OpenTime * 60.0));

    const int32_t most = DataManager::GetRefCommonconfigValueToInt("MaxFreeChestChanceCnt");
    if (free.nextCharge == DateTime{}) free.nextCharge = now;  // a new account finds one waiting
    while (free.nextCharge <= now) {
        free.count = std::min(free.count + 1, most);
        free.nextCharge = After(free.count < most ? free.nextCharge : now, FREE_CHEST_SECONDS);
    }
    if (killed.nextRefresh <= now) killed = {KILL_CHESTS_A_DAY, killed.kills, NextMidnight(now)};
    if (account.nextFreeRoulette == DateTime{}) account.nextFreeRoulette = now;
}

}  // namespace Practice
