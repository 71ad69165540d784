// A gun whose shot does no harm by itself: the server lets a bomb cling to what it struck.
#pragma once
#include "game/battle/weapons/thrown/rocket.h"

class WeakenGun : public Launcher {
public:
    void Idle() override;
    Vector3 Shoot() override;
    void DeactiveWeapon() override;
};

class WeakenBullet : public Missile {
public:
    Ref<AudioClip> m_audioExpolsion;
    FIELDS(m_audioExpolsion)

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;

private:
    void LeaveMark(Collider& ground);
};
