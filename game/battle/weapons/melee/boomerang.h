// A boomerang. Its template must control the flight. It does no damage. Not used yet.
#pragma once
#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class Boomerang : public Launcher {
public:
    Vector3 Shoot() override;
    void Ready() override;
    void Reload() override;
    void Cancel() override { Idle(); }
};

class BoomerangBullet : public Projectile {
public:
    Ref<Object> hitEffect;
    FIELDS(hitEffect)

protected:
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
