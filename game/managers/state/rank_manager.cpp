/*
 * Turns the server's messages about both rankings into state that the screens read. The Setting
 * methods write to one Ranking per type and raise flags for news, which PrevClear and
 * ChangeRankClesr lower again. A league record also leads to UpdateLeagueState, which compares the
 * player's rank and score with the division's rules. Season info should come before the gold rush
 * record of that season, because a changed start time drops the stored record.
 */
#include "game/managers/state/rank_manager.h"

#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/league.h"

RankManager::Records RankManager::SortedByRank(Records records) {
    // Works on a copy, so the caller's list keeps its order. Records with equal ranks stay in the
    // order received.
    std::ranges::stable_sort(records, {}, &CRankingRecordInfo::Rank);
    return records;
}

// False if the player is not among the records; `ownRecord` then stays as it is.
static bool FindOwnRecord(const RankManager::Records& records, std::optional<CRankingRecordInfo>& ownRecord) {
    const auto found = std::ranges::find(records, AccountManager::Instance().PID(), &CRankingRecordInfo::PID);
    if (found == records.end()) return false;
    ownRecord = *found;
    return true;
}

// -- seasons

TimeSpan RankManager::RankStartTime() const { return QueltoNetwork::GetRemainTime(m_league.start); }
TimeSpan RankManager::RankEndTime() const { return QueltoNetwork::GetRemainTime(m_league.end); }
TimeSpan RankManager::GoldRushRankStartTime() const { return QueltoNetwork::GetRemainTime(m_goldRush.start); }
TimeSpan RankManager::GoldRushRankEndTime() const { return QueltoNetwork::GetRemainTime(m_goldRush.end); }

// A type that is missing from the list keeps its times and record. A season counts as new if its
// start differs from the stored one or the server marks it as new; a changed end time alone only
// updates `end`.
void RankManager::SettingSeasonInfo(const std::vector<CRankingSeasonInfo>& seasons) {
    for (const ERankingType type : {ERankingType::GoldRush, ERankingType::League}) {
        const auto season = std::ranges::find(seasons, type, &CRankingSeasonInfo::RankingType);
        if (season == seasons.end()) continue;
        Ranking& ranking = RankingOf(type);
        const bool isOtherSeason = std::exchange(ranking.start, season->StartTime) != season->StartTime;
        const bool isNewSeason = isOtherSeason || season->State == ERankingSeasonState::NewSeason;
        ranking.end = season->EndTime;
        if (!isNewSeason) continue;
        if (type == ERankingType::GoldRush)
            ranking.ownRecord.reset();
        else
            m_state = RankStateType::NONE;  // unlike the gold rush, the league keeps its ownRecord
    }
}

void RankManager::SettingPrevSeasonInfo(const CPData_NotifyPrevRankingSeasonResultInfo& data) {
    const bool isLeague = data.RankingType == ERankingType::League;
    // RankingOf returns the gold rush for every type but League, so other types must be turned
    // away before it is called.
    if (!isLeague && data.RankingType != ERankingType::GoldRush) return;
    if (isLeague && data.PrevDivisionID <= 0) return;  // the player took no part
    RankingOf(data.RankingType).hasNewResult = true;
    RankingOf(data.RankingType).lastRecords = SortedByRank(data.PrevRankingRecordInfos);
    if (!isLeague) return;
    PrevStartDivisionID = data.PrevDivisionID;
    PrevEndDivisionID = data.CurDivisionID;
}

void RankManager::PrevClear(SeenPopups popups) {
    // Flags can only go down here: a seen popup gives `&= false`, which clears the flag, and an
    // unseen one gives `&= true`, which keeps it.
    m_league.hasNewResult &= !popups.leagueResult;
    m_goldRush.hasNewResult &= !popups.goldRushResult;
    m_league.hasGift &= !popups.leagueGift;
    m_goldRush.hasGift &= !popups.goldRushGift;
}

// -- rewards

void RankManager::SettingReward(const std::vector<CGiftInfo>& gifts) {
    if (gifts.empty()) return;
    for (const CGiftInfo& gift : gifts)
        if (std::ranges::find(m_rewards, gift.GiftID, &CGiftInfo::GiftID) == m_rewards.end()) m_rewards.push_back(gift);
    // Must follow the loop above, because RankGift::Of searches the stored rewards, not the
    // message. A gift that is still stored raises its flag again with the next list that isn't
    // empty.
    for (const ERankingType type : {ERankingType::League, ERankingType::GoldRush})
        RankingOf(type).hasGift |= RankGift::Of(type).has_value();
}

// The server puts "division,rank,ranking" into the field `Comments`. If several gifts match, returns the last one.
std::optional<RankGift> RankGift::Of(ERankingType type) {
    std::optional<RankGift> found;
    for (const CGiftInfo& gift : RankManager::Instance().Reward()) {
        const std::vector<std::string> commentParts = Split(gift.Comments, ",");
        // With "4,17,X", where X is the ranking's name, the result is division 4 and rank 17. A
        // number that can't be parsed becomes 0.
        if (commentParts.size() < 3 || commentParts[2] != NameOf(type)) continue;
        found = {gift, Parse<int32_t>(commentParts[0]).value_or(0), Parse<int32_t>(commentParts[1]).value_or(0)};
    }
    return found;
}

void RankManager::RemoveReward(int64_t giftID) {
    const auto found = std::ranges::find(m_rewards, giftID, &CGiftInfo::GiftID);
    if (found != m_rewards.end()) m_rewards.erase(found);
}

// -- the player's place

void RankManager::SettingRankingInfo(const CPData_SearchRankingRecordAck& data) {
    m_isOnNotifyLeague = true;  // also after a refusal: the title screen only waits for an answer
    const auto& found = data.SearchRankingRecordInfo;
    if (!found) return;
    if (found->RankingType == ERankingType::GoldRush) FindOwnRecord(found->RankingRecordInfos, m_goldRush.ownRecord);
    if (found->RankingType != ERankingType::League) return;
    // Set before UpdateLeagueState, which looks up the division by it. If the player is not among
    // the records, the division still changes, but the former record and state remain.
    DivisionID = found->DivisionID;
    if (FindOwnRecord(found->RankingRecordInfos, m_league.ownRecord)) UpdateLeagueState();
}

void RankManager::SettingChangeRankingInfo(const CPData_NotifyChangeRankingRecordInfo4C& data) {
    IsRegistRank = data.IsRegist;
    const auto& found = data.SearchRankingRecordInfo;
    if (!found) return;
    const bool isLeague = found->RankingType == ERankingType::League;
    // An empty gold rush list is ignored, while an empty league list still counts as a change and
    // brings the division.
    const bool hasGoldRushRecords = found->RankingType == ERankingType::GoldRush && !found->RankingRecordInfos.empty();
    if (!isLeague && !hasGoldRushRecords) return;
    Ranking& ranking = RankingOf(found->RankingType);
    ranking.isChanged = true;
    ranking.changedRecords = SortedByRank(found->RankingRecordInfos);
    if (isLeague) DivisionID = found->DivisionID;
    if (FindOwnRecord(ranking.changedRecords, ranking.ownRecord) && isLeague) UpdateLeagueState();
}

// Callers must have stored a league ownRecord first; both do so by testing FindOwnRecord. A
// division that is not in the tables leaves the former state.
void RankManager::UpdateLeagueState() {
    const CRefLeagueDivision* division = DataManager::GetRefLeagueDivision(DivisionID);
    if (!division) return;
    switch (LeagueMoveOf(*division, m_league.ownRecord->Rank, m_league.ownRecord->Score)) {
        case ELeagueMove::Up: m_state = RankStateType::PROMOTION; break;
        case ELeagueMove::Down: m_state = RankStateType::DEMOTION; break;
        case ELeagueMove::Remain: m_state = RankStateType::REMAIN; break;
    }
}

// -- logging out

// Keeps the seasons' times and the player's places. ClearMyRanking removes the places when the account changes.
void RankManager::AllClear() {
    PrevStartDivisionID = PrevEndDivisionID = DivisionID = 0;
    m_isOnNotifyLeague = false;
    // Members not named here return to their defaults, so the record lists become empty and the
    // news flags false.
    for (Ranking* ranking : {&m_league, &m_goldRush})
        *ranking = {.start = ranking->start, .end = ranking->end, .ownRecord = ranking->ownRecord};
    m_rewards.clear();
}

void RankManager::ClearMyRanking() {
    m_league.ownRecord.reset();
    m_goldRush.ownRecord.reset();
    m_state = RankStateType::NONE;
}
