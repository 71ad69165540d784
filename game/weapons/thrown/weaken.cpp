/*
 * Weaken's methods have empty bodies, so hits and triggers leave Data, IsBoom and IsChar as they
 * are, and TimeRange returns 0.
 */
#include "game/weapons/thrown/weaken.h"

COMPONENT(Weaken, Projectile)

void Weaken::Init(int64_t, Ref<NetworkPlayer>, const CPData_NotifyEffectEvent&) {}
void Weaken::Hit(Projectile&) {}
void Weaken::Bomb() {}
float Weaken::TimeRange() const { return {}; }
void Weaken::Fire(Vector3, CommonDefine::eWeaponType, int, int, int, CommonDefine::eCombatType) {}
void Weaken::TriggerEnterImpl(Collider&, CollisionType) {}
