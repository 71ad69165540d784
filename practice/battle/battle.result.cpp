// Results and rewards of a battle.
#include <algorithm>
#include <tuple>
#include <utility>

#include "practice/battle/battle.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/missions.h"
#include "practice/lobby/rankings.h"
#include "practice/lobby/trophy_road.h"

namespace Practice {

static constexpr double RESULT_DELAY_SECONDS = 1;
static constexpr double RETURN_SECONDS = 300;  // how long players whose game was closed can return for the result
static constexpr uint8_t ALL_SLOTS_FULL = 255;

// The first victory gives the tutorial's chest.
static int32_t ChooseWonChestID(const Account& account, int32_t arena) {
    if (account.Totals().WinCnt == 1) return DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
    const CRefWinChestGrade* odds = CReferenceManager::Instance().FindRefWinChestGrade(arena);
    if (!odds) return 0;
    const std::vector<int32_t> weights = {odds->WoodenProb, odds->BronzeProb,   odds->SilverProb,
                                          odds->GoldProb,   odds->PlatinumProb, odds->DiamondProb};
    const int32_t* grade = ChooseByWeight(weights, [](int32_t weight) { return weight; });
    return grade ? ChestFor(int32_t(grade - weights.data()) + 1, arena) : 0;  // reward IDs 1 to 4: wooden to gold
}

// Makes room for a won chest: the first finished one opens as a gift at the next visit to the home screen. Gifts of
// this type don't expire.
static CWinChestInfo* ClearFinishedSlot(Account& account) {
    const DateTime now = DateTime::SteadyNow();
    const auto slot = std::ranges::find_if(account.winChests, [=](const CWinChestInfo& chest) {
        return chest.OpenTime != DateTime{} && chest.OpenTime <= now;
    });
    if (slot == account.winChests.end()) return nullptr;
    AddGift(account, EGiftType::RestorePurchase, EItemType::Chest, slot->ChestID, 1);
    *slot = {.Slot = slot->Slot};
    return &*slot;
}

// Puts the chest into a free slot. If all slots are full, reserves it, unless a later match has already ended.
static void GiveWonChest(Account& account, int32_t chestID, DateTime matchBegin, CBattlePlayerResultInfo& result) {
    result.RewardChestID = chestID;
    const bool isLatestMatch = account.latestMatch <= matchBegin;
    if (isLatestMatch) {
        account.latestMatch = matchBegin;
        account.reservedChest = 0;
    }
    if (!chestID) return;
    const auto emptySlot = std::ranges::find(account.winChests, 0, &CWinChestInfo::ChestID);
    CWinChestInfo* freeSlot = emptySlot == account.winChests.end() ? ClearFinishedSlot(account) : &*emptySlot;
    if (freeSlot) {
        freeSlot->ChestID = chestID;
        result.RewardChestSlot = freeSlot->Slot;
    } else {
        if (isLatestMatch) account.reservedChest = chestID;
        result.RewardChestSlot = ALL_SLOTS_FULL;
    }
}

static void AdvanceBattleMissions(Account& account, Fighter& fighter, bool hasWon) {
    AdvanceMissions(account, EMissionType::TotalPlayCount, 1);
    if (hasWon) AdvanceMissions(account, EMissionType::TotalWinCount, 1);
    const auto advanceItemMissions = [&](EEquipSlot slot, EMissionType itemMission, EMissionType gradeMission) {
        if (const CBattleEquipInfo* equip = fighter.EquipIn(slot)) {
            AdvanceMissions(account, itemMission, 1, equip->ID);
            AdvanceMissions(account, gradeMission, 1, equip->ID);
        }
    };
    advanceItemMissions(EEquipSlot::Helmet, EMissionType::UseHelmet, EMissionType::UseHelmetGrade);
    advanceItemMissions(EEquipSlot::Armor, EMissionType::UseArmor, EMissionType::UseArmorGrade);
    advanceItemMissions(EEquipSlot::Vehicle, EMissionType::UseVehicle, EMissionType::UseVehicleGrade);
}

CBattlePlayerResultInfo Battle::CreditResult(Fighter& fighter, bool hasWon) {
    Account& account = *fighter.account;
    std::erase_if(account.stakes, [this](const PaidStake& stake) { return stake.room == number; });  // the fee is spent
    CBattlePlayerResultInfo result{.PlayerPID = fighter.PID,
                                   .CrownCnt = fighter.crowns,
                                   .KillCnt = fighter.kills,
                                   .DeadCnt = fighter.deaths,
                                   .HelpCnt = fighter.helps};
    CArenaRecordInfo& record = account.Record(arena.ArenaID);
    ++record.PlayCnt;
    ++(hasWon ? record.WinCnt : record.LoseCnt);
    record.KillCnt += fighter.kills;
    record.HeadShotCnt += fighter.headshots;
    record.DeadCnt += fighter.deaths;
    account.exp += hasWon ? arena.WinExp : arena.LoseExp;

    if (hasWon)
        result.RewardGold = 2 * arena.EntryFee;  // as the home screen promises
    else if (fighter.peer)  // also in an outage. Each knock-out and help returns a fifth of the fee, up to half of it.
        result.RewardGold = std::min(arena.EntryFee * (fighter.kills + fighter.helps) / 5, arena.EntryFee / 2);
    // Trophies neither fall below 0 nor rise above the arena's limit.
    result.RewardTrophy = hasWon ? std::clamp(arena.MaxTrophy - record.Trophy, 0, arena.WinTrophy)
                                 : -std::min(arena.LoseTrophy, record.Trophy);
    account.gold += result.RewardGold;
    record.Trophy += result.RewardTrophy;
    record.BestTrophy = std::max(record.BestTrophy, record.Trophy);
    account.streak = hasWon ? account.streak + 1 : 0;
    account.losses = hasWon ? 0 : account.losses + 1;
    account.bestStreak = std::max(account.bestStreak, account.streak);
    if (hasWon) {  // the trophies counted here have no limit, unlike record.Trophy
        record.WinningGold += result.RewardGold;
        account.wonTrophies += arena.WinTrophy;
        SeasonOf(account, ERankingType::GoldRush).score += result.RewardGold;
        SeasonOf(account, ERankingType::League).score += arena.WinTrophy;
    } else {
        RefundMissingFee(account);
    }
    GiveWonChest(account, hasWon ? ChooseWonChestID(account, arena.ArenaID) : 0, m_begin, result);
    AdvanceBattleMissions(account, fighter, hasWon);
    UnlockArenas(account);
    return result;
}

// Remembers the player's rank. The returned function announces the new rank if the player has climbed to one of the
// best places. Players win too often to read about every step.
using RankWatch = std::function<std::optional<CPData_NotifyChangeRankingRecordInfo4C>()>;
static RankWatch WatchRank(Account& account, ERankingType type, const Accounts* accounts) {
    const auto rankIn = [pid = account.PID](const CSearchRankingRecordInfo& ranking) {
        return std::ranges::find(ranking.RankingRecordInfos, pid, &CRankingRecordInfo::PID)->Rank;
    };
    const bool isNew = SeasonOf(account, type).score == 0;
    const int32_t oldRank = rankIn(RankingOf(account, type, accounts));
    return [=, &account]() -> std::optional<CPData_NotifyChangeRankingRecordInfo4C> {
        CSearchRankingRecordInfo ranking = RankingOf(account, type, accounts);
        const int32_t rank = rankIn(ranking);
        const auto isReached = [=](int32_t place) { return rank <= place && place < oldRank; };
        if (!isReached(1) && !isReached(3) && !isReached(10)) return {};
        std::erase_if(ranking.RankingRecordInfos,  // keeps the players around the new rank
                      [=](const CRankingRecordInfo& record) { return std::abs(record.Rank - rank) > 2; });
        return CPData_NotifyChangeRankingRecordInfo4C{.SearchRankingRecordInfo = ranking, .IsRegist = isNew};
    };
}

// A client that still loads the match, or returns to it later, would miss the end. It gets it once it has begun the
// fight.
void Battle::SendEnd(Fighter& fighter) {
    if (!fighter.peer || fighter.isReloading) return;
    fighter.peer->SendProtocol(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = m_winner});
    RunLater(RESULT_DELAY_SECONDS, [this, &fighter] { SendResult(fighter); });
}

void Battle::SendResult(const Fighter& fighter) {
    if (!fighter.peer) return;
    const auto found = m_results.find(fighter.PID);
    if (found == m_results.end())  // it could not be saved
        return fighter.peer->SendProtocol(CPData_NotifyEndBattleFieldInfo{.ErrorCode = EErrorCode::DATABASE_ERROR});
    const Account& account = *fighter.account;
    fighter.peer->SendProtocol(CPData_NotifyMoneyInfo4BS{.Gold = account.gold, .Cash = account.cash});
    for (const auto& rankNotice : found->second.rankNotices) fighter.peer->SendProtocol(rankNotice);
    fighter.peer->SendProtocol(found->second.message);
}

void Battle::End(ETeam winner) {
    for (const auto& fighter : fighters) SetShieldUp(*fighter, false);  // otherwise they stay up among the winners
    phase = EPhase::Over;
    m_resultEnd = After(m_now, RETURN_SECONDS);
    for (const auto& [id, box] : std::exchange(m_boxes, {}))  // otherwise they would hover in front of the finish
        Broadcast(CPData_NotifySupplyBoxInfo{.BoxID = id, .State = ESupplyBoxState::Disappear});
    m_winner = winner;
    for (const auto& fighter : fighters) SendEnd(*fighter);
    const auto starPlayer = std::ranges::max_element(fighters, {}, [&](const auto& fighter) {
        const int32_t crowns = mode == EMatchMode::CrownMode ? fighter->crowns : 0;
        return std::tuple(fighter->team == winner, crowns, fighter->kills * 10 + fighter->helps - fighter->deaths);
    });
    struct Credit {
        Fighter& fighter;
        bool hasWon;
        std::vector<RankWatch> rankWatches;  // only of winners, because the others get no points
        Result result;
    };
    std::vector<Credit> credits;
    const bool isSaved = SaveResult([&] {
        for (auto& fighter : fighters) {
            if (!fighter->account) continue;
            Account& account = *fighter->account;
            if (!fighter->hasLoggedIn) {  // the connection broke during the search: the player doesn't know this match
                Refund(account, number);
                continue;
            }
            RefreshSeasons(account, m_now, accounts);  // a season may have ended during the match
            credits.push_back({.fighter = *fighter, .hasWon = fighter->team == winner && !fighter->hasGivenUp});
            // The gold rush comes last: the lobby prefers it, and shows the last notice's `IsRegist`. After the first
            // match, the lobby already shows a parcel and the news.
            if (credits.back().hasWon && account.Totals().PlayCnt)
                for (const ERankingType type : {ERankingType::League, ERankingType::GoldRush})
                    credits.back().rankWatches.push_back(WatchRank(account, type, accounts));
        }
        for (auto& [fighter, hasWon, rankWatches, result] : credits) {
            result.message = {.PlayTimeSec = int32_t((m_now - m_begin).TotalSeconds()),
                              .WinningTeam = winner,
                              .ResultInfo = CreditResult(fighter, hasWon),
                              .ConnectableLobbyServerURL = lobbyAddress,
                              .DictTeamScore = {{ETeam::A, Score(ETeam::A)}, {ETeam::B, Score(ETeam::B)}},
                              .MatchMode = mode};
            result.message.ResultInfo->StarPlayerPID = (*starPlayer)->PID;
        }
        // Only now, because teammates can overtake each other. Otherwise both could be told that they are first.
        for (Credit& credit : credits)
            for (const RankWatch& watch : credit.rankWatches)
                if (const auto notice = watch()) credit.result.rankNotices.push_back(*notice);
    });
    if (!isSaved) m_resultEnd = m_now;
    for (const Credit& credit : credits)
        if (isSaved) m_results[credit.fighter.PID] = credit.result;
}

}  // namespace Practice
