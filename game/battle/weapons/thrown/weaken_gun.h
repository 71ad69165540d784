// A gun that also makes the server attach bombs to its victims.
#pragma once
#include "game/battle/weapons/thrown/rocket.h"

class WeakenGun : public Launcher {
public:
    void Ready() override;
    void Idle() override;
    Vector3 Shoot() override;
    void DeactiveWeapon() override;

protected:
    bool StretchesClips() const override { return false; }
};

class WeakenBullet : public Missile {
public:
    Ref<AudioClip> m_audioExpolsion;
    FIELDS(m_audioExpolsion)

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    void LeaveDummyBomb(Collider& ground);
};
