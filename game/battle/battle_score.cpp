#include "game/battle/battle_score.h"

void BattleScore::SetKillDeathCount(int64_t, int64_t) {}
void BattleScore::SetCrownCount(int64_t, int) {}
int BattleScore::GetCrownCount(CommonDefine::Team, int64_t) const { return {}; }
ETeam BattleScore::GetWinTeam() const { return {}; }
