/*
 * Supplies neutral bodies for the non-inline members that Weapon doesn't leave pure virtual.
 * Commands do nothing, so m_state, m_slot and m_load keep their initial values unless a derived
 * class changes them. Queries return the empty value of their type: false, 0 or an empty text.
 */
#include "game/weapons/weapon.h"

#include "game/weapons/projectile.h"
#include "world/clip.h"

COMPONENT(Weapon, MonoBehaviourObject)

void Weapon::Init(const NORQ::ReferenceTable::CRefWeapon*, const NORQ::ReferenceTable::CRefWeaponLVup*,
                  CommonDefine::eCombatType, int) {}
void Weapon::OnReady(bool) {}
void Weapon::OnPull() {}
void Weapon::UpdatePull() {}
void Weapon::Ready() {}
void Weapon::Idle() {}
void Weapon::Pull() {}
void Weapon::Reload() {}
void Weapon::Cancel() {}
void Weapon::Respawn() {}
void Weapon::RemoveEffects() {}
Vector3 Weapon::OnShoot() { return {}; }
Vector3 Weapon::Shoot() { return {}; }
bool Weapon::IsPossible() const { return {}; }
bool Weapon::IsImmediateCrossHair() const { return {}; }
bool Weapon::IsImmediateShowCrossHair() const { return {}; }
void Weapon::AttachWeapon() {}
void Weapon::NpcIdle() {}
void Weapon::NpcAim() {}
void Weapon::NpcFire() {}
void Weapon::EnableEffects(bool) {}
void Weapon::ActiveGoldenEffect(bool) {}
void Weapon::SetArmTexture(const std::string&, Ref<Tracked>) {}
void Weapon::SetShaderControl() {}
void Weapon::PlaySuperPower() {}
void Weapon::StopSuperPower() {}
void Weapon::RemoveInRange() {}
CommonDefine::eWeaponType Weapon::WeaponType() const { return {}; }
int32_t Weapon::ID() const { return {}; }
int32_t Weapon::BaseDamage() const { return {}; }
int32_t Weapon::Level() const { return {}; }
// The empty text means that there is no clip for the state, so callers have to expect it.
std::string Weapon::GetAnimClip(State, bool) const { return {}; }
float Weapon::GetShootingDelayPlusAniTime() const { return {}; }
// Neither this method nor DelayState calls the function it is given.
void Weapon::PostFire(float, bool, std::function<void()>) {}
void Weapon::DelayState(float, std::function<void()>) {}
