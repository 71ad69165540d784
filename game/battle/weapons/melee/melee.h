// A melee attack: it reaches `length` units and hits one object, the best target in its way.
#pragma once
#include "game/battle/weapons/projectile.h"

class Melee : public Projectile {
public:
    float length = 50, radius = 2.5f, divide = 2;
    Ref<AudioClip> m_axeHit, m_axeSwing;
    FIELDS(length, radius, divide, m_axeHit, m_axeSwing)

protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override {}
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    Ref<Collider> ChooseTarget(Vector3 direction);
};
