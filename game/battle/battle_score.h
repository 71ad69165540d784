// Counts kills, deaths and crowns of both teams.
#pragma once
#include <map>
#include <utility>

#include "core/flag.h"
#include "game/foundation/concern_of.h"
#include "game/rules/common_define.h"

class GameManager;

class BattleScore : public ConcernOf<GameManager, BattleScore> {
public:
    using KillDeathTable = std::map<int64_t, CommonDefine::KillDeathData>;
    KillDeathTable TeamKillDeathList, EnemyKillDeathList;  // by player id
    int32_t GameKillCount = 0, ComboKillCount = 0;  // the local player's kills in the battle, and since respawning
    bool IsMeKillLeader = false;
    int32_t MeKillLeaderCount = 0;

    // `team` is the victim's team.
    void SetKillDeathCount(CommonDefine::Team team, int64_t victimID, int64_t killerID);
    void SetCrownCount(CommonDefine::Team team, int64_t victimID, int64_t killerID, int32_t crownCount);

    int32_t GetCrownCount(CommonDefine::Team team, int64_t pid) const;
    int32_t TeamTotalKill() const;
    int32_t EnemyTotalKill() const;
    int32_t TeamTotalCrown() const;
    int32_t EnemyTotalCrown() const;
    ETeam GetWinTeam() const;  // the team with more kills, also in crown mode; the enemy team on a tie
    bool IsSuddenDeath() const;

private:
    std::pair<KillDeathTable&, KillDeathTable&> VictimsAndKillers(CommonDefine::Team victimTeam);
    using HadNoCrowns = Flag<struct HadNoCrownsTag>;
    static constexpr HadNoCrowns HAD_CROWNS = false;
    void ShowCrowns(int64_t pid, int32_t count, HadNoCrowns hadNoCrowns);
};
