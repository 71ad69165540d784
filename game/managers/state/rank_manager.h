// The weekly league and the gold rush: seasons, own places, results and rewards, and which popups about them are due.
#pragma once
#include <optional>
#include <vector>

#include "core/singleton.h"
#include "core/type_fwd.h"
#include "game/net/protocol/shared_records.h"

namespace Quelto::Protocol {
struct CPData_NotifyChangeRankingRecordInfo4C;
struct CPData_NotifyPrevRankingSeasonResultInfo;
struct CPData_SearchRankingRecordAck;
}  // namespace Quelto::Protocol

class RankManager : public Singleton<RankManager> {
public:
    enum class RankStateType { NONE = -1, PROMOTION, DEMOTION, REMAIN };
    using Records = std::vector<CRankingRecordInfo>;

    // -- the player's place
    int32_t DivisionID = 0;
    RankStateType State() const { return m_state; }
    const std::optional<CRankingRecordInfo>& MyRankingInfo() const { return m_myRankingInfo; }
    const std::optional<CRankingRecordInfo>& MyGoldRushRankingInfo() const { return m_myGoldRushRankingInfo; }

    // -- the running seasons: time left until then, negative once it has passed
    Span RankStartTime() const, RankEndTime() const, GoldRushRankStartTime() const, GoldRushRankEndTime() const;

    // -- the seasons that ended
    bool IsLeagueFinish() const { return m_isLeagueFinish; }
    bool IsGoldRushFinish() const { return m_isGoldRushFinish; }
    bool IsRankGift() const { return m_isRankGift; }
    bool IsRankGiftGoldRush() const { return m_isRankGiftGoldRush; }
    void PrevClear(bool leagueFinish, bool goldRushFinish, bool rankGift, bool rankGiftGoldRush);  // true: was shown
    const Records& PrevRanking() const { return m_prevRankingRecordInfos; }
    const Records& PrevRankingGoldRush() const { return m_prevGoldRushRankingRecordInfos; }
    int32_t PrevStartDivisionID = 0, PrevEndDivisionID = 0;
    const std::vector<CGiftInfo>& Reward() const { return m_rewards; }
    void RemoveReward(int64_t giftID);
    void RewardClear() { m_rewards.clear(); }

    // -- changes of the last battle
    bool IsChangeRank() const { return m_isChangeRank; }
    bool IsChangeRankGoldRush() const { return m_isChangeRankGoldRush; }
    void ChangeRankClesr() { m_isChangeRank = m_isChangeRankGoldRush = false; }
    const Records& ChangeRanking() const { return m_changeRankingRecordInfos; }
    const Records& ChangeRankingGoldRush() const { return m_changeRankingGoldRushRecordInfos; }
    bool IsRegistRank = false;

    bool IsOnNotifyLeague() const { return m_isOnNotifyLeague; }
    void LeagueLoadClear() { m_isOnNotifyLeague = false; }
    void AllClear();        // at log-out
    void ClearMyRanking();  // for another account

    // -- from the network
    void SettingSeasonInfo(const std::vector<CRankingSeasonInfo>& seasons);
    void SettingPrevSeasonInfo(const CPData_NotifyPrevRankingSeasonResultInfo& data);
    void SettingReward(const std::vector<CGiftInfo>& gifts);
    void SettingRankingInfo(const CPData_SearchRankingRecordAck& data);
    void SettingChangeRankingInfo(const CPData_NotifyChangeRankingRecordInfo4C& data);

private:
    void SettingMyRanking(const Records& records);
    void SettingMyGoldRushRanking(const Records& records);

    DateTime m_goldrushRankStartTime, m_goldrushRankEndTime, m_rankStartTime, m_rankEndTime;
    Records m_prevRankingRecordInfos, m_prevGoldRushRankingRecordInfos;  // by rank, like all of these
    std::vector<CGiftInfo> m_rewards;
    Records m_changeRankingRecordInfos, m_changeRankingGoldRushRecordInfos;
    std::optional<CRankingRecordInfo> m_myRankingInfo, m_myGoldRushRankingInfo;
    bool m_isOnNotifyLeague = false, m_isLeagueFinish = false, m_isGoldRushFinish = false;
    bool m_isRankGift = false, m_isRankGiftGoldRush = false, m_isChangeRank = false, m_isChangeRankGoldRush = false;
    RankStateType m_state = RankStateType::NONE;
};
