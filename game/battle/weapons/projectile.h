// Base of everything that weapons shoot or throw. Most are copies of a template, made for one shot.
//
//     Projectile::CreateProjectile(*original)->SetOwnPlayer(me).SetPosion(muzzle).SetDirection(aim).Fire();
//
// Other devices simulate most shots, too, but only the shooter's device reports hits on players. The first contact,
// except with stuck bombs, calls `TriggerEnterImpl`, whether OnFrame or the physics engine finds it.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/battle/vehicle/collision_types.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/rules/common_define.h"
#include "physics/physics.h"
#include "render/effects.h"

class NetworkPlayer;
class SupplyBox;

class Projectile : public MonoBehaviourObject, public CollisionListener {
public:
    using CallbackFunc = std::function<void(Projectile&, CommonDefine::Damage&)>;  // may change the reported hit
    using ContactCallback = std::function<void(CollisionType kind, int value)>;

    Ref<Body> m_rdbody;
    Ref<Collider> m_trigger;
    Ref<TrailRenderer> m_trailRenderer;
    Ref<AudioSource> m_audioSource;
    Ref<AudioClip> m_audioFly;
    bool IsWeakenAddDamage = false;  // adds up to 20 % to `Damage::damage`, which the server ignores
    FIELDS(m_rdbody, m_trigger, m_trailRenderer, m_audioSource, m_audioFly, IsWeakenAddDamage)

    static Ref<Projectile> CreateProjectile(const Projectile& original);
    Projectile& SetOwnPlayer(Ref<NetworkPlayer> player) { return m_ownPlayer = std::move(player), *this; }
    Projectile& SetTeam(CommonDefine::Team team) { return m_team = team, *this; }
    Projectile& SetIsMy(bool isLocalShot) { return m_isLocalShot = isLocalShot, *this; }  // fired by the local player
    Projectile& SetIsSendProtocol(bool reportsHits) { return m_reportsHits = reportsHits, *this; }
    Projectile& SetPosion(Vector3 at) { return _position(at), *this; }
    Projectile& SetDirection(Vector3 to) { return m_direction = to, *this; }  // length of `to`: strength of the throw
    Projectile& SetWeaponType(CommonDefine::eWeaponType type) { return m_weaponType = type, *this; }
    Projectile& SetDamage(int damage) { return m_baseDamage = damage, *this; }
    Projectile& SetServerWeaponID(int id) { return m_serverWeaponID = id, *this; }
    Projectile& SetShootingDelay(float seconds) { return m_shootingDelay = seconds, *this; }
    Projectile& SetHitAndRemove(bool isRemoved) { return m_isHitAndRemove = isRemoved, *this; }
    Projectile& SetHitAndDisable(bool isDisabled) { return m_isHitAndDisable = isDisabled, *this; }
    Projectile& SetShootTransform(Ref<Object> muzzle) { return SetShootTrans(muzzle), *this; }
    Projectile& SetHitCallback(ContactCallback callback, int value = 0);  // called at most once
    Projectile& SetLayer(const std::string& layer);                       // including children
    Projectile& Fire();
    Projectile& Fire(CallbackFunc onFirstHit) { return m_hitCallback = std::move(onFirstHit), Fire(); }

    void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
              CommonDefine::eCombatType slot);
    virtual void SetShootTrans(const Ref<Object>&) {}  // the object from which the projectile's rope or beam starts
    virtual void SetShootTrans2(const Ref<Object>&) {}
    virtual void Clear() {}
    virtual bool LocksWeapon() const { return false; }  // while true, its shooter can't change weapons

    CommonDefine::Team Team() const { return m_team; }
    CommonDefine::eWeaponType WeaponType() const { return m_weaponType; }
    int BaseDamage() const { return m_baseDamage; }
    bool IsMy() const { return m_isLocalShot; }
    bool IsSendProtocol() const { return m_reportsHits; }
    bool IsHitWeaken() const { return m_isHitWeaken; }  // it has hit a stuck bomb
    void IsHitWeaken(bool hasHit) { m_isHitWeaken = hasHit; }

    void OnTriggerEnter(Collider& other) override;
    void OnContact(Collider& other) override;

    int64_t GetID() const;                                         // the shooter's id; 0 without a shooter
    static Ref<NetworkPlayer> GetPlayer(const Ref<Object>& part);  // the player whose object contains `part`, or null
    static CommonDefine::eDamageParts GetDamagePart(std::string_view collider);
    static LayerMask MakeLayerMask(CommonDefine::Team team);  // what this team's shots can hit

protected:
    void OnFrame() override;

    // Called when the shot is fired. Most flying shots call `StartFlight` in it.
    virtual void OnFire(Vector3 /*direction*/) {}
    virtual void TriggerEnterImpl(Collider& other, CollisionType kind) = 0;

    // -- flight
    void StartFlight(Vector3 direction, float force);  // pushes it once; starts trail, sound and clip
    void PlayFlightSound();
    void PlayAudio();                                                    // plays m_audioSource's clip
    void StickTo(Collider& other);                                       // stops it and attaches it to the hit object
    void Burst();                                                        // hides it while its explosion is heard
    static void PlaceShadow(const Ref<Object>& shadow, Vector3 ground);  // lays `shadow` flat on the ground

    // Copies a projectile that this shot releases, and gives it this shot's shooter and team.
    Ref<Projectile> CreateSubShot(const Ref<Projectile>& original, Vector3 at) const;
    void FireSubShot(const Ref<Projectile>& shot, Vector3 direction) const;

    // -- contact: first call IsLandOrOther. If it is false: CreateDamage, CalculateDamage, OnDamage.
    using WithEffect = Flag<struct WithEffectTag>;
    static constexpr WithEffect WITH_EFFECT = true, WITHOUT_EFFECT = false;
    bool IsLandOrOther(Collider& other, CollisionType kind, WithEffect showEffect = true,
                       Vector3 reportedPosition = {0, 0, 0});
    CommonDefine::Damage CreateDamage(Collider& other, CommonDefine::eDebuff debuff,
                                      CommonDefine::eRestriction restriction) const;
    CommonDefine::Damage CreateDamage(const Ref<NetworkPlayer>& victim) const;
    void CalculateDamage(Collider& other, CollisionType& kind, CommonDefine::Damage& hit);
    void OnDamage(CollisionType kind, Collider& other, CommonDefine::Damage hit);
    void NotifyHit(CollisionType kind);  // calls the hit callback, once
    Vector3 ClosestPoint(const Collider& other) const;
    static CollisionType FindType(const Collider& other);

    Ref<NetworkPlayer> m_ownPlayer;
    CommonDefine::Team m_team{};  // the shooter's team, as the local player sees it
    CommonDefine::eWeaponType m_weaponType = CommonDefine::eWeaponType::CROSSBOW;
    CommonDefine::eCombatType m_combatType = CommonDefine::eCombatType::NONE;
    int m_baseDamage = 0, m_weaponLevel = 1, m_serverWeaponID = 0;
    Vector3 m_direction{0, 0, 0};
    float m_shootingDelay = 0;  // seconds
    bool m_isLocalShot = false, m_reportsHits = true, m_isHitWeaken = false;
    bool m_isCollision = false;  // it has hit something; later contacts are ignored
    bool m_isHitAndRemove = false, m_isHitAndDisable = false;

private:
    void HandleFirstContact(Collider& other);
    CommonDefine::Damage VictimlessDamage(CommonDefine::eDebuff debuff, CommonDefine::eRestriction restriction) const;
    Vector3 m_lastPosition{0, 0, 0};  // the trigger's centre in the previous frame; zero before the first
    CallbackFunc m_hitCallback;
    ContactCallback m_contactCallback;
    int m_callbackValue = 0;
};
