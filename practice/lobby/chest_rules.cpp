/*
 * Renews the free chest, the kill chest and the roulette once their stored dates have passed.
 * Missed free chests are added in one call, up to the configured maximum.
 */
#include "game/refdata/data_manager.h"
#include "practice/lobby/rules.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

static constexpr double FREE_CHEST_SECONDS = 4 * 3600;

void RefreshChests(Account& account, DateTime now) {
    FreeChests& free = account.freeChests;
    const int32_t most = DataManager::GetRefCommonconfigValueToInt("MaxFreeChestChanceCnt");
    if (free.nextCharge == DateTime{} && free.count < most) free.nextCharge = now;  // a new account finds one waiting
    while (free.count < most && free.nextCharge <= now) {
        ++free.count;
        // Counts from the old date, not from now. If a charge was due 9 hours ago and there is
        // room, three chests are added and the next follows in 3 hours.
        free.nextCharge = free.nextCharge + Span::OfSeconds(FREE_CHEST_SECONDS);
    }
    if (account.killChest.nextRefresh <= now) account.killChest = {0, account.killChest.kills, NextMidnight(now)};
    if (account.nextFreeRoulette == DateTime{}) account.nextFreeRoulette = now;
}

}  // namespace Practice
