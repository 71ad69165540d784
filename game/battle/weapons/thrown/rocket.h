// A rocket flies straight and bursts: the nearer somebody is, the more it hurts.
#pragma once
#include <vector>

#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class RocketLauncher : public Launcher {
public:
    void Idle() override;
    Vector3 Shoot() override;
    void DeactiveWeapon() override;
};

// What flies nose first above its shadow.
class Missile : public Projectile {
public:
    Ref<Object> m_shadowTrans;
    std::vector<Ref<Object>> hideObjects;  // when it has burst
    float force = 200000;
    FIELDS(m_shadowTrans, hideObjects, force)

protected:
    void OnWake() override;
    void OnLate() override;
    void Ignite(Vector3 direction);  // for ten seconds at most
    void PlayOnce(const Ref<AudioClip>& clip) const;
};

class Rocket : public Missile {
public:
    struct RocketSplash {  // a ring, innermost first
        int32_t index = 0;
        Color color{1, 1, 1, 1};  // in editors
        float range = 0;          // its outer edge, as a share of the radius
        float damage = 1;         // a factor, once it flies the damage itself
        FIELDS(index, color, range, damage)
    };
    float radius = 60;
    std::vector<RocketSplash> splashs;
    Ref<AudioClip> m_audioExpolsion;
    FIELDS(radius, splashs, m_audioExpolsion)

    void ApplyDamage(CollisionType contact, Vector3 at);
    RocketSplash CalcRocketSplash(float distance, bool isShielded);

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& met, CollisionType kind) override;

private:
    void Wound(NetworkPlayer& victim, Vector3 at);
};
