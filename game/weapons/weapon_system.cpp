/*
 * Answers for the weapon slots with empty results: lookups give null references, ChangeWeapon and
 * IsPossible give false, and SetWeapon stores nothing, so m_current stays NONE.
 */
#include "game/weapons/weapon_system.h"

COMPONENT(WeaponSystem, Component)

void WeaponSystem::SetWeapon(CommonDefine::eCombatType, Ref<Weapon>) {}
Ref<Weapon> WeaponSystem::GetWeapon(CommonDefine::eCombatType) const { return {}; }
Ref<Weapon> WeaponSystem::CurrWeapon() const { return {}; }
bool WeaponSystem::ChangeWeapon(CommonDefine::eCombatType, bool, bool) { return {}; }
bool WeaponSystem::IsPossible(CommonDefine::eCombatType) const { return {}; }
void WeaponSystem::WeaponRespawn(CommonDefine::eCombatType) {}
void WeaponSystem::ClearNotUsing(CommonDefine::eCombatType) {}
void WeaponSystem::RemoveProjectile() {}
