// Today's missions, the free chest and the chest earned by kills.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/event.h"
#include "core/singleton.h"
#include "game/net/protocol/shared_records.h"

class MissionManager : public Singleton<MissionManager> {
public:
    Event<> onRefreshMission, onRefreshFree, onRefreshKill;

    // -- missions
    const std::vector<CMissionInfo>& MissionList() const { return m_missionList; }
    DateTime MissionRefreshTime() const { return m_missionRefreshTime; }
    int32_t RenewCount() const { return m_renewCount; }  // missions that the player may still exchange today
    std::optional<CMissionInfo> GetCompleteMission() const;
    static std::string GetMissionName(const CMissionInfo& mission);
    bool IsMissionCompleting = false;  // a reward is being collected
    void RemoveMission(int64_t id);    // call it after its reward was collected

    // -- the free chest
    int32_t FreeChestID() const;
    int32_t HasCount() const { return m_hasCount; }
    bool IsFull() const { return m_isFull; }
    DateTime AddTime() const { return m_addTime; }

    // -- the kill chest
    int32_t PrevKillCount() const { return m_prevKillCount; }
    int32_t KillCount() const { return m_killCount; }  // -1: not known yet
    int32_t MaxKillCount() const { return m_maxKillCount; }
    int32_t KillChestID() const;
    int32_t KillDailyChestCount() const { return m_killDailyChestCount; }
    DateTime KillRefreshTime() const { return m_killRefreshtime; }
    float KillRatio() const;
    bool IsKillChestReady() const;  // enough kills, and another chest is allowed today

    int32_t TotalRewardCount() const;  // rewards that can be collected now
    DateTime MinTime() const;          // the next reset; the year 9999 if there is none
    bool IsAllLoad() const { return m_isLoadMission && m_isLoadFree && m_isLoadKill; }
    void Clear();  // IsAllLoad is false until missions and chests arrive again

    // -- from the network
    void SettingDailyMission(const CDailyMissionInfo& info);
    void SettingFreeChest(int32_t chestCount, DateTime addTime);
    void SettingKillChest(int32_t dailyChestCount, int32_t killCount, int32_t chestID, DateTime refreshTime);

private:
    std::vector<CMissionInfo> m_missionList;
    DateTime m_missionRefreshTime;
    int32_t m_renewCount = 0;
    bool m_isLoadMission = false;
    mutable int32_t m_freeChestID = 0;
    int32_t m_hasCount = 0;
    bool m_isFull = false;
    DateTime m_addTime;
    bool m_isLoadFree = false;
    int32_t m_prevKillCount = 0, m_killCount = -1, m_maxKillCount = 0, m_killChestID = 0, m_killDailyChestCount = 0;
    DateTime m_killRefreshtime;
    bool m_isLoadKill = false;
};
