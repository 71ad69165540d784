#include "game/battle/player/player_life.h"

void PlayerLife::NetEscape() {}
void PlayerLife::NetDead() {}
void PlayerLife::NetRespawn() {}
void PlayerLife::ConpulsionDeath(bool, float) {}
void PlayerLife::GameFinish(bool) {}
void PlayerLife::EffectKillDeath(int64_t, const std::vector<int64_t>&) {}
