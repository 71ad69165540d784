#include "game/battle/player/player_health.h"

void PlayerHealth::OnPacketDamage(CommonDefine::Damage, bool) {}
void PlayerHealth::OnPackHitShield(CommonDefine::Damage) {}
void PlayerHealth::EquipShield(bool) {}
void PlayerHealth::PlayBreak_Shield() {}
void PlayerHealth::SetMaxHP(int) {}
void PlayerHealth::UpdateProfileUI(int, bool) {}
void PlayerHealth::UpdateProfileUI_Shield(int, bool) {}
void PlayerHealth::UpdateProfileUI_Dodge(int, bool) {}
bool PlayerHealth::IsPossibleShield() const { return {}; }
float PlayerHealth::HpRate() const { return {}; }
