#include "game/battle/battle_roster.h"

void BattleRoster::Enrol(NetworkPlayer&) {}
Ref<NetworkPlayer> BattleRoster::FindPlayer(int64_t) const { return {}; }
Vector3 BattleRoster::GetCenterPosition(bool) const { return {}; }
