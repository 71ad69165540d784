// The weekly league and the gold rush: seasons, the player's places, results, rewards, and popups still to be shown.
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

struct RankGift {  // a reward that can be collected
    CGiftInfo gift;
    int32_t division = 0, rank = 0;
    static std::optional<RankGift> Of(ERankingType type);
};

class RankManager : public Singleton<RankManager> {
public:
    enum class RankStateType { NONE = -1, PROMOTION, DEMOTION, REMAIN };
    using Records = std::vector<CRankingRecordInfo>;
    static Records SortedByRank(Records records);

    // -- the player's place
    int32_t DivisionID = 0;
    RankStateType State() const { return m_state; }
    const std::optional<CRankingRecordInfo>& MyRankingInfo() const { return m_league.ownRecord; }
    const std::optional<CRankingRecordInfo>& MyGoldRushRankingInfo() const { return m_goldRush.ownRecord; }

    // -- the running seasons: time until they start or end, negative afterwards
    TimeSpan RankStartTime() const, RankEndTime() const, GoldRushRankStartTime() const, GoldRushRankEndTime() const;

    // -- the seasons that ended
    bool IsLeagueFinish() const { return m_league.hasNewResult; }
    bool IsGoldRushFinish() const { return m_goldRush.hasNewResult; }
    bool IsRankGift() const { return m_league.hasGift; }
    bool IsRankGiftGoldRush() const { return m_goldRush.hasGift; }
    struct SeenPopups {
        bool leagueResult = false, goldRushResult = false, leagueGift = false, goldRushGift = false;
    };
    void PrevClear(SeenPopups popups);
    const Records& PrevRanking() const { return m_league.lastRecords; }
    const Records& PrevRankingGoldRush() const { return m_goldRush.lastRecords; }
    int32_t PrevStartDivisionID = 0, PrevEndDivisionID = 0;
    const std::vector<CGiftInfo>& Reward() const { return m_rewards; }
    void RemoveReward(int64_t giftID);
    void RewardClear() { m_rewards.clear(); }

    // -- changes of the last battle
    bool IsChangeRank() const { return m_league.isChanged; }
    bool IsChangeRankGoldRush() const { return m_goldRush.isChanged; }
    void ChangeRankClesr() { m_league.isChanged = m_goldRush.isChanged = false; }
    const Records& ChangeRanking() const { return m_league.changedRecords; }
    const Records& ChangeRankingGoldRush() const { return m_goldRush.changedRecords; }
    bool IsRegistRank = false;

    bool IsOnNotifyLeague() const { return m_isOnNotifyLeague; }
    void LeagueLoadClear() { m_isOnNotifyLeague = false; }
    void AllClear();        // call it at log-out
    void ClearMyRanking();  // call it when the account changes

    // -- from the network
    void SettingSeasonInfo(const std::vector<CRankingSeasonInfo>& seasons);
    void SettingPrevSeasonInfo(const CPData_NotifyPrevRankingSeasonResultInfo& data);
    void SettingReward(const std::vector<CGiftInfo>& gifts);
    void SettingRankingInfo(const CPData_SearchRankingRecordAck& data);
    void SettingChangeRankingInfo(const CPData_NotifyChangeRankingRecordInfo4C& data);

private:
    struct Ranking {
        DateTime start, end;  // times of the running season
        std::optional<CRankingRecordInfo> ownRecord;
        Records lastRecords;     // places in the last season result that was received, sorted by rank
        Records changedRecords;  // places in the last notice of a change, sorted by rank
        bool hasNewResult = false, hasGift = false, isChanged = false;  // news that the lobby hasn't handled yet
    };
    Ranking& RankingOf(ERankingType type) { return type == ERankingType::League ? m_league : m_goldRush; }
    void UpdateLeagueState();

    Ranking m_league, m_goldRush;
    std::vector<CGiftInfo> m_rewards;
    bool m_isOnNotifyLeague = false;
    RankStateType m_state = RankStateType::NONE;
};
