// The crossbow and its bolt: the simplest weapon, after which all other bows are made.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class CrossBow : public Launcher {
public:
    Ref<Object> m_effectAimming, m_effectShoot;  // while it is drawn; from the shot on
    FIELDS(m_effectAimming, m_effectShoot)

    void Preparing(float seconds) override;
    void Idle() override;
    Vector3 Shoot() override;

protected:
    void Drawn() override;
};

class Arrow : public Projectile {
public:
    int index = 0;  // 1, 2: the left and the right one of a pair, whose numbers fly to different sides
    FIELDS(index)

    void Clear() override { Host()->Destroy(); }

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;
};
