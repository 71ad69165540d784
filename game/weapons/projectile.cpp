/*
 * Registers Projectile as a component and defines its factory, its setters and its damage helpers.
 * The setters return the projectile itself by reference, so a shot can be set up and sent in one
 * expression.
 */
#include "game/weapons/projectile.h"

COMPONENT(Projectile, MonoBehaviourObject)

Ref<Projectile> Projectile::CreateProjectile(const Projectile&) { return {}; }
// Returning *this keeps a chain on one object: in SetTeam(team).SetDamage(10).Fire() the three
// calls reach the same projectile.
Projectile& Projectile::SetOwnPlayer(Ref<NetworkPlayer>) { return *this; }
Projectile& Projectile::SetTeam(CommonDefine::Team) { return *this; }
Projectile& Projectile::SetIsMy(bool) { return *this; }
Projectile& Projectile::SetIsSendProtocol(bool) { return *this; }
Projectile& Projectile::SetPosion(Vector3) { return *this; }
Projectile& Projectile::SetDirection(Vector3) { return *this; }
Projectile& Projectile::SetWeaponType(CommonDefine::eWeaponType) { return *this; }
Projectile& Projectile::SetDamage(int) { return *this; }
Projectile& Projectile::SetShootingDelay(float) { return *this; }
Projectile& Projectile::SetHitAndRemove(bool) { return *this; }
Projectile& Projectile::SetShootTransform(Ref<Object>) { return *this; }
Projectile& Projectile::SetLayer(const std::string&) { return *this; }
Projectile& Projectile::Fire() { return *this; }
bool Projectile::IsLandOrOther(Collider&, CollisionType, bool, Vector3) { return {}; }
// The Damage is returned by value, so the caller owns it and can change it before passing it on.
CommonDefine::Damage Projectile::CreateDamage(Collider&, CommonDefine::eDebuff, CommonDefine::eRestriction) const {
    return {};
}
void Projectile::CalculateDamage(Collider&, CollisionType&, CommonDefine::Damage&) {}
void Projectile::OnDamage(CollisionType, Collider&, CommonDefine::Damage) {}
