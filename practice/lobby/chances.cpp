/*
 * Recharges free chests, kill chests and the free roulette by comparing stored dates with the
 * current time. No timer runs: the first call after a long pause catches up on all missed charges.
 */
#include "practice/lobby/chances.h"

#include "game/refdata/data_manager.h"
#include "practice/lobby/due_dates.h"

namespace Practice {

static constexpr int32_t KILL_CHESTS_A_DAY = 3;
// New players want to fight, and the button for a free chest replaces the start button.
static constexpr double FIRST_FREE_CHEST_SECONDS = 600;

void RefreshFreeChances(Account& account, DateTime now) {
    FreeChests& freeChests = account.freeChests;
    KillChest& killChest = account.killChest;
    const int32_t maxChests = DataManager::GetRefCommonconfigValueToInt("MaxFreeChestChanceCnt");
    if (freeChests.nextCharge == DateTime{})
        freeChests.nextCharge = account.Totals().PlayCnt ? now : After(now, FIRST_FREE_CHEST_SECONDS);
    while (freeChests.nextCharge <= now) {
        // An account above the maximum keeps its count, but gains nothing.
        freeChests.count = std::max(freeChests.count, std::min(freeChests.count + 1, maxChests));  // keeps extra ones
        // While chests are missing, the next charge counts from the last due date, so no waiting
        // time is lost. Once full, it counts from now, which also ends the loop.
        freeChests.nextCharge = After(freeChests.count < maxChests ? freeChests.nextCharge : now, FREE_CHEST_SECONDS);
    }
    // Kills collected so far survive midnight.
    if (killChest.nextRefresh <= now) killChest = {KILL_CHESTS_A_DAY, killChest.kills, NextMidnight(now)};
    if (account.nextFreeRoulette == DateTime{}) account.nextFreeRoulette = now;
}

}  // namespace Practice
