#include "game/battle/team_creation.h"

Routine TeamCreation::CreateTeam(bool, bool, std::vector<int32_t>) { co_return; }
Routine TeamCreation::CreateEnemy(bool, bool, std::vector<int32_t>) { co_return; }
void TeamCreation::CreateForceWeaponForPlayer(CommonDefine::eCombatType, int32_t, int32_t, bool) {}
void TeamCreation::WeaponRespawn() {}
std::vector<CJoinedBattlePlayerInfo> TeamCreation::GetJoinedBPInfos(ETeam, int64_t, int,
                                                                    const std::vector<int32_t>&) const {
    return {};
}
