// Kills, deaths and crowns of both sides.
#pragma once
#include <map>

#include "game/foundation/concern_of.h"
#include "game/foundation/rules/common_define.h"

class GameManager;

class BattleScore : public ConcernOf<GameManager, BattleScore> {
public:
    std::map<int64_t, CommonDefine::KillDeathData> TeamKillDeathList, EnemyKillDeathList;  // by participant
    int GameKillCount = 0, ComboKillCount = 0;  // of the local player, before the kill that is being shown

    void SetKillDeathCount(int64_t killer, int64_t victim);
    void SetCrownCount(int64_t pid, int count);
    int GetCrownCount(CommonDefine::Team team, int64_t pid) const;
    ETeam GetWinTeam() const;
};
