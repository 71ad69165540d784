// What a weapon sends out: flies, meets one thing, and says what it struck.
#pragma once
#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/foundation/rules/common_define.h"
#include "game/vehicle/collision_types.h"
#include "physics/physics.h"
#include "render/effects.h"

// The common base of what weapons shoot: chained setters prepare a shot, Fire sends it, and
// TriggerEnterImpl is where a derived class handles what was met. The protected helpers are there
// for that handler, to sort out the ground, build a Damage and pass it on.
class NetworkPlayer;

// Two pure virtual methods make this class abstract, so only derived classes that define both can
// be created.
class Projectile : public MonoBehaviourObject, public TouchListener {
public:
    Ref<Body> m_rdbody;
    Ref<Collider> m_trigger;
    Ref<TrailRenderer> m_trailRenderer;
    Ref<AudioSource> m_audioSource;
    Ref<AudioClip> m_audioFly;
    FIELDS(m_rdbody, m_trigger, m_trailRenderer, m_audioSource, m_audioFly)

    static Ref<Projectile> CreateProjectile(const Projectile& original);
    Projectile& SetOwnPlayer(Ref<NetworkPlayer> one);
    Projectile& SetTeam(CommonDefine::Team team);
    Projectile& SetIsMy(bool is);
    Projectile& SetIsSendProtocol(bool is);  // only the local player's shots report what they strike
    Projectile& SetPosion(Vector3 at);
    Projectile& SetDirection(Vector3 to);
    Projectile& SetWeaponType(CommonDefine::eWeaponType type);
    Projectile& SetDamage(int damage);
    Projectile& SetShootingDelay(float seconds);
    Projectile& SetHitAndRemove(bool is);
    Projectile& SetShootTransform(Ref<Object> muzzle);
    Projectile& SetLayer(const std::string& layer);
    Projectile& Fire();
    // This overload shares its name with the Fire that takes no arguments. A derived class that
    // declares only this one hides the other from calls through its own type, unless it adds a
    // using declaration.
    virtual void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
                      CommonDefine::eCombatType slot) = 0;

protected:
    // Once: the first thing in its way, by sweep or by trigger.
    virtual void TriggerEnterImpl(Collider& met, CollisionType kind) = 0;
    bool IsLandOrOther(Collider& met, CollisionType kind, bool showEffect, Vector3 at);
    CommonDefine::Damage CreateDamage(Collider& met, CommonDefine::eDebuff debuff,
                                      CommonDefine::eRestriction restriction) const;
    // Kind and hit are references, so the call can change both for its caller; OnDamage takes its
    // own copies, so pass it the values as they stand afterwards.
    void CalculateDamage(Collider& met, CollisionType& kind, CommonDefine::Damage& hit);
    void OnDamage(CollisionType kind, Collider& met, CommonDefine::Damage hit);
};
