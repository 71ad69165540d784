// Builds both teams from the server's list, and the own weapons.
#pragma once
#include <vector>

#include "game/foundation/concern_of.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "world/routine.h"

class GameManager;

class TeamCreation : public ConcernOf<GameManager, TeamCreation> {
public:
    Routine CreateTeam(bool isAsync, bool isTutorial, std::vector<int32_t> weapons);
    Routine CreateEnemy(bool isAsync, bool isTutorial, std::vector<int32_t> weapons);
    void CreateForceWeaponForPlayer(CommonDefine::eCombatType slot, int32_t weaponID, int32_t level, bool isAsync);
    void WeaponRespawn();
    std::vector<CJoinedBattlePlayerInfo> GetJoinedBPInfos(ETeam side, int64_t pid, int count,
                                                          const std::vector<int32_t>& weapons) const;
};
