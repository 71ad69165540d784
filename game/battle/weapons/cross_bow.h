// The crossbow and its arrow: the simplest weapon, and the base of similar bows.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class CrossBow : public Launcher {
public:
    Ref<Object> m_effectAimming, m_effectShoot;
    FIELDS(m_effectAimming, m_effectShoot)

    void Preparing(float seconds) override;
    void Idle() override;
    Vector3 Shoot() override;

protected:
    void OnPullEnd() override;
};

class Arrow : public Projectile {
public:
    int index = 0;  // 1, 2: left and right arrow of a pair; their damage numbers fly to different sides
    FIELDS(index)

    void Clear() override { Host()->Destroy(); }

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
