#include "game/battle/player/player_status.h"

void PlayerStatus::StartStun(bool, int64_t, int) {}
void PlayerStatus::RemoveStun() {}
void PlayerStatus::Knockback(Vector3, float) {}
void PlayerStatus::ClearStatus() {}
void PlayerStatus::StartFetter(CommonDefine::eWeaponType, float) {}
void PlayerStatus::EndFetter() {}
void PlayerStatus::SetInvincibility(bool, bool) {}
void PlayerStatus::AddCloud(CommonDefine::eWeaponType, int) {}
void PlayerStatus::ClearCloud(CommonDefine::eWeaponType) {}
void PlayerStatus::AddMjollnirTimer(float) {}
void PlayerStatus::ClearMjollnirTimer() {}
void PlayerStatus::AddWeaken(const CPData_NotifyEffectEvent&) {}
void PlayerStatus::RemoveWeaken(const CPData_NotifyEffectEvent&) {}
void PlayerStatus::RemoveWeaken() {}
void PlayerStatus::StopContinutyDamage() {}
bool PlayerStatus::IsInvincibility() const { return {}; }
