#include "game/battle/weapon_control.h"

void WeaponControl::Pull(bool) {}
void WeaponControl::Shoot() {}
void WeaponControl::CheckAndChangeWeapon(float) {}
void WeaponControl::ReloadShield(bool) {}
void WeaponControl::RotationVelocity(Vector3) {}
float WeaponControl::PlayArmAnimation(std::string_view, float, bool) { return {}; }
void WeaponControl::ArmAttachChild(const Ref<Object>&) {}
void WeaponControl::ArmAttachAxeChild(const Ref<Object>&) {}
void WeaponControl::ArmAttachShotGun(const Ref<Object>&) {}
void WeaponControl::ArmAttachCrossBow(const Ref<Object>&) {}
bool WeaponControl::HasScope() const { return {}; }
Ref<Shield> WeaponControl::WeaponShield() const { return {}; }
