#include "practice/lobby/trophy_road.h"

#include <algorithm>

#include "practice/lobby/due_dates.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

CPData_RewardTrophyCollectAck RewardTrophyCollect(Player& player, const CPData_RewardTrophyCollectReq& request) {
    Account& account = player.account;
    const CRefTrophyCollect* roadReward = CReferenceManager::Instance().FindRefTrophyCollect(request.RewardID);
    if (!roadReward || account.wonTrophies < roadReward->Trophycount) return Refusal{EErrorCode::REWARD_EXCEED_COUNT};
    if (std::ranges::count(account.trophyRewards, roadReward->ID))
        return Refusal{EErrorCode::REWARD_ALREADY_RECVED_REWARD};
    account.trophyRewards.push_back(roadReward->ID);
    player.rewards.openedChest = GiveItem(account, roadReward->Itemtype, roadReward->ItemID, roadReward->Amount);
    return {};
}

void BeginOffer(Account& account, int32_t arena) {
    const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(arena);
    if (!offer) return;
    account.offerArena = arena;
    account.offerEnd = After(DateTime::SteadyNow(), offer->ActivePeriodHour * 3600.0);
}

// A new arena brings an offer, and a card of each new normal or rare weapon, except throwables and consumables.
static void AddUnlockedArena(Account& account, const CRefArena& arena) {
    account.Record(arena.ArenaID);
    for (const CRefWeapon& weapon : DataManager::DicRefWeapon())
        if (weapon.AppearanceStage == arena.ArenaID && weapon.Grade <= int(EEquipGrade::Rare) &&
            !IsStackable(weapon.ID))
            GiveEquip(account, weapon.ID, 1);
    BeginOffer(account, arena.ArenaID);
}

// Returns the most trophies that the player has had. Those that were lost again still count: otherwise, after defeats
// in an earlier arena, the bar of the current one could be full without opening the next.
static int32_t BestTrophies(Account& account) {
    const CRefArena* arena = DataManager::GetRefArena(account.maxArena);
    const int32_t reachedTrophies = arena ? arena->UnlockTrophy + account.Record(arena->ArenaID).BestTrophy : 0;
    return std::max(account.Totals().BestTrophy, reachedTrophies);
}

void UnlockArenas(Account& account) {
    for (const CRefArena& arena : DataManager::DicRefArena()) {
        if (arena.ArenaID <= account.maxArena || BestTrophies(account) < arena.UnlockTrophy) continue;
        account.maxArena = arena.ArenaID;
        AddUnlockedArena(account, arena);
    }
}

void MoveExcessTrophies(Account& account) {
    for (int32_t CArenaRecordInfo::*const count : {&CArenaRecordInfo::Trophy, &CArenaRecordInfo::BestTrophy}) {
        int32_t excess = 0;
        for (const CRefArena& arena : DataManager::DicRefArena()) {
            if (arena.ArenaID > account.maxArena) break;
            int32_t& trophies = account.Record(arena.ArenaID).*count;
            trophies += excess;
            excess = std::max(0, trophies - arena.MaxTrophy);
            trophies -= excess;
        }
    }
}

}  // namespace Practice
