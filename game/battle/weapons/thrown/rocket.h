// A rocket flies straight and explodes. The explosion hits all enemies nearby.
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

// Base of projectiles that point in their flight direction and have a shadow.
class Missile : public Projectile {
public:
    Ref<Object> m_shadowTrans;
    std::vector<Ref<Object>> hideObjects;  // hidden after a hit; a WeakenBullet keeps them if it hits the ground
    float force = 200000;
    FIELDS(m_shadowTrans, hideObjects, force)

protected:
    void OnWake() override;
    void OnLateFrame() override;
    void Ignite(Vector3 direction);  // starts the flight, for ten seconds at most
    void PlayOnce(const Ref<AudioClip>& clip) const;
};

class Rocket : public Missile {
public:
    struct RocketSplash {  // a ring around the explosion, innermost first in `splashs`; the server ignores its damage
        int32_t index = 0;
        Color color{1, 1, 1, 1};  // unused by the game
        float range = 0;          // its outer edge, as a share of the radius
        float damage = 1;         // share of the weapon's damage; once the rocket is fired, the damage itself
        FIELDS(index, color, range, damage)
    };
    float radius = 60;
    std::vector<RocketSplash> splashs;
    Ref<AudioClip> m_audioExpolsion;
    FIELDS(radius, splashs, m_audioExpolsion)

    void ApplyDamage(CollisionType kind, Vector3 at);
    RocketSplash CalcRocketSplash(float distance, bool isShielded);

protected:
    void OnFire(Vector3 direction) override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    void HitPlayer(NetworkPlayer& victim, Vector3 at);
};
