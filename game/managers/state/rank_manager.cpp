#include "game/managers/state/rank_manager.h"

#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

static RankManager::Records ByRank(RankManager::Records records) {
    std::ranges::stable_sort(records, {}, &CRankingRecordInfo::Rank);
    return records;
}

static std::optional<CRankingRecordInfo> Own(const RankManager::Records& records) {
    const auto own = std::ranges::find(records, AccountManager::Instance().PID(), &CRankingRecordInfo::PID);
    return own == records.end() ? std::nullopt : std::optional(*own);
}

// -- seasons

Span RankManager::RankStartTime() const { return QueltoNetwork::GetRemainTime(m_rankStartTime); }
Span RankManager::RankEndTime() const { return QueltoNetwork::GetRemainTime(m_rankEndTime); }
Span RankManager::GoldRushRankStartTime() const { return QueltoNetwork::GetRemainTime(m_goldrushRankStartTime); }
Span RankManager::GoldRushRankEndTime() const { return QueltoNetwork::GetRemainTime(m_goldrushRankEndTime); }

void RankManager::SettingSeasonInfo(const std::vector<CRankingSeasonInfo>& seasons) {
    const auto goldRush = std::ranges::find(seasons, ERankingType::GoldRush, &CRankingSeasonInfo::RankingType);
    if (goldRush != seasons.end()) {
        const bool isAnother = std::exchange(m_goldrushRankStartTime, goldRush->StartTime) != goldRush->StartTime;
        m_goldrushRankEndTime = goldRush->EndTime;
        if (isAnother || goldRush->State == ERankingSeasonState::NewSeason) m_myGoldRushRankingInfo.reset();
    }
    const auto league = std::ranges::find(seasons, ERankingType::League, &CRankingSeasonInfo::RankingType);
    if (league != seasons.end()) {
        m_rankStartTime = league->StartTime;
        m_rankEndTime = league->EndTime;
    }
}

void RankManager::SettingPrevSeasonInfo(const CPData_NotifyPrevRankingSeasonResultInfo& data) {
    if (data.RankingType == ERankingType::GoldRush) {
        m_isGoldRushFinish = true;
        m_prevGoldRushRankingRecordInfos = ByRank(data.PrevRankingRecordInfos);
    }
    if (data.RankingType != ERankingType::League || data.PrevDivisionID <= 0) return;  // took no part
    m_isLeagueFinish = true;
    PrevStartDivisionID = data.PrevDivisionID;
    PrevEndDivisionID = data.CurDivisionID;
    m_prevRankingRecordInfos = ByRank(data.PrevRankingRecordInfos);
}

void RankManager::PrevClear(bool leagueFinish, bool goldRushFinish, bool rankGift, bool rankGiftGoldRush) {
    m_isLeagueFinish &= !leagueFinish;
    m_isGoldRushFinish &= !goldRushFinish;
    m_isRankGift &= !rankGift;
    m_isRankGiftGoldRush &= !rankGiftGoldRush;
}

// -- rewards. The third of a gift's comments names the ranking.

void RankManager::SettingReward(const std::vector<CGiftInfo>& gifts) {
    if (gifts.empty()) return;
    for (const CGiftInfo& gift : gifts)
        if (std::ranges::find(m_rewards, gift.GiftID, &CGiftInfo::GiftID) == m_rewards.end()) m_rewards.push_back(gift);
    for (const CGiftInfo& gift : m_rewards) {
        const std::vector<std::string> comments = Split(gift.Comments, ",");
        if (comments.size() < 3) continue;
        m_isRankGift |= comments[2] == "League";
        m_isRankGiftGoldRush |= comments[2] == "GoldRush";
    }
}

void RankManager::RemoveReward(int64_t giftID) {
    const auto found = std::ranges::find(m_rewards, giftID, &CGiftInfo::GiftID);
    if (found != m_rewards.end()) m_rewards.erase(found);
}

// -- the player's place

void RankManager::SettingRankingInfo(const CPData_SearchRankingRecordAck& data) {
    if (const auto& found = data.SearchRankingRecordInfo) {
        if (found->RankingType == ERankingType::GoldRush) SettingMyGoldRushRanking(found->RankingRecordInfos);
        if (found->RankingType == ERankingType::League) {
            DivisionID = found->DivisionID;
            SettingMyRanking(found->RankingRecordInfos);
        }
    }
    m_isOnNotifyLeague = true;
}

void RankManager::SettingChangeRankingInfo(const CPData_NotifyChangeRankingRecordInfo4C& data) {
    IsRegistRank = data.IsRegist;
    const auto& found = data.SearchRankingRecordInfo;
    if (!found) return;
    if (found->RankingType == ERankingType::League) {
        DivisionID = found->DivisionID;
        m_isChangeRank = true;
        m_changeRankingRecordInfos = ByRank(found->RankingRecordInfos);
        SettingMyRanking(m_changeRankingRecordInfos);
    } else if (found->RankingType == ERankingType::GoldRush && !found->RankingRecordInfos.empty()) {
        m_isChangeRankGoldRush = true;
        m_changeRankingGoldRushRecordInfos = ByRank(found->RankingRecordInfos);
        SettingMyGoldRushRanking(m_changeRankingGoldRushRecordInfos);
    }
}

void RankManager::SettingMyRanking(const Records& records) {
    const std::optional<CRankingRecordInfo> own = Own(records);
    if (!own) return;
    m_myRankingInfo = own;
    const CRefLeagueDivision* division = DataManager::GetRefLeagueDivision(DivisionID);
    if (!division) return;
    const bool isTop = DivisionID >= int32_t(DataManager::DicRefLeagueDivision().size()), isLowest = DivisionID < 2;
    if (!isTop && own->Score > 0 && own->Rank < division->PromotionRank)
        m_state = RankStateType::PROMOTION;
    else if (isLowest || (own->Score != 0 && own->Rank <= division->DemotionRank))
        m_state = RankStateType::REMAIN;
    else
        m_state = RankStateType::DEMOTION;
}

void RankManager::SettingMyGoldRushRanking(const Records& records) {
    if (const std::optional<CRankingRecordInfo> own = Own(records)) m_myGoldRushRankingInfo = own;
}

// -- clearing

void RankManager::AllClear() {
    PrevStartDivisionID = PrevEndDivisionID = DivisionID = 0;
    m_isChangeRankGoldRush = m_isRankGiftGoldRush = m_isChangeRank = m_isOnNotifyLeague = false;
    m_isLeagueFinish = m_isGoldRushFinish = m_isRankGift = false;
    for (Records* list : {&m_prevRankingRecordInfos, &m_prevGoldRushRankingRecordInfos, &m_changeRankingRecordInfos,
                          &m_changeRankingGoldRushRecordInfos})
        list->clear();
    m_rewards.clear();
}

void RankManager::ClearMyRanking() {
    m_myRankingInfo.reset();
    m_myGoldRushRankingInfo.reset();
    m_state = RankStateType::NONE;
}
