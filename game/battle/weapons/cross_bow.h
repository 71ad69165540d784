// The crossbow and its bolt: the simplest weapon, after which all other bows are made.
#pragma once
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon.h"

class CrossBow : public Weapon {
public:
    Ref<Object> m_effectAimming, m_effectShoot;  // while it is drawn; from the shot on
    FIELDS(m_effectAimming, m_effectShoot)

    void Preparing(float seconds) override;
    void Idle() override;
    void Pull() override;
    Vector3 Shoot() override;
    void ActiveWeapon() override { EnableRifleUI(true); }
    void DeactiveWeapon() override;
};

class Arrow : public Projectile {
public:
    int index = 0;  // 1, 2: the left and the right one of a pair, whose numbers fly to different sides
    FIELDS(index)

    using Projectile::Fire;
    void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
              CommonDefine::eCombatType slot) override;
    void Clear() override { Host()->Destroy(); }

protected:
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;
};
