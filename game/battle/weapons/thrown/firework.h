// A firework rocket bursts on impact. When the server reports it, a second one climbs from there and throws sparks.
#pragma once
#include <vector>

#include "game/battle/weapons/launcher.h"
#include "game/battle/weapons/projectile.h"

class ParticleSystem;

class Firework : public Launcher {
public:
    Ref<Object> objLineMeesh;
    FIELDS(objLineMeesh)

    void Idle() override;
    Vector3 Shoot() override;
};

class FireworkBullet : public Projectile {
public:
    enum class Step { NONE, SHOOT, HIT, CLIMB, EXPLOSION, DROP, COUNT };
    static constexpr float CLIMB_LIMITE = 100;

    Ref<Object> explosionEffect;
    Ref<Projectile> sparkObject;
    float speed = 40000;  // the force that starts the flight
    Ref<AudioClip> climbSound, exposionSound;
    std::vector<Ref<ParticleSystem>> shotEffect;
    Ref<ClipPlayer> roketMoveAnimation;
    Ref<Object> shadowObject, climbObject;
    FIELDS(explosionEffect, sparkObject, speed, climbSound, exposionSound, shotEffect, roketMoveAnimation, shadowObject,
           climbObject)

    // Turns this object into the second firework, which climbs from its current position. `pieceID` selects the pattern
    // of its sparks.
    void ActiveWeaponEffect(int64_t sparkID, CommonDefine::eWeaponType type, int level, CommonDefine::eCombatType slot,
                            int pieceID, bool isSendProtocol);

protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;

private:
    void MoveShadow();
    void BeginClimb();
    void Climb();
    void ThrowSparks();

    Step m_step = Step::NONE;
    float m_time = 0;
    Vector3 m_startPosition{0, 0, 0};
    int64_t m_sparkID = 0;
    std::vector<Vector3> m_forceList;  // a direction for each spark
};

class FireworkSpark : public Projectile {
public:
    float addPower = 3000, addGravity = 10000;  // force of the throw; downward force that is added per second
    Ref<AudioClip> hitSount;
    FIELDS(addPower, addGravity, hitSount)
    int64_t ID = 0;  // the burst's ID

protected:
    void OnFire(Vector3 direction) override;
    void OnFrame() override;
    void TriggerEnterImpl(Collider& other, CollisionType kind) override;
};
