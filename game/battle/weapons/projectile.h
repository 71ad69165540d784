// Everything that a weapon sends into the arena: a copy of a template, made for one shot and gone after it.
//
//     Projectile::CreateProjectile(*original)->SetOwnPlayer(me).SetPosion(muzzle).SetDirection(aim).Fire();
//
// Every device flies every shot; only the shooter's own reports what it met. What it meets first reaches
// `TriggerEnterImpl`, once, whether the look ahead of a frame or the physics engine noticed it.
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

class Projectile : public MonoBehaviourObject, public TouchListener {
public:
    using CallbackFunc = std::function<void(Projectile&, CommonDefine::Damage&)>;  // may still change the record
    using HitAction = std::function<void(CollisionType kind, int value)>;

    Ref<Body> m_rdbody;
    Ref<Collider> m_trigger;
    Ref<TrailRenderer> m_trailRenderer;
    Ref<AudioSource> m_audioSource;
    Ref<AudioClip> m_audioFly;
    bool IsWeakenAddDamage = false;  // a fifth more to all but shields
    FIELDS(m_rdbody, m_trigger, m_trailRenderer, m_audioSource, m_audioFly, IsWeakenAddDamage)

    static Ref<Projectile> CreateProjectile(const Projectile& original);
    Projectile& SetOwnPlayer(Ref<NetworkPlayer> one) { return m_ownPlayer = std::move(one), *this; }
    Projectile& SetTeam(CommonDefine::Team team) { return m_team = team, *this; }
    Projectile& SetIsMy(bool is) { return m_isMy = is, *this; }                      // the local player's
    Projectile& SetIsSendProtocol(bool is) { return m_isSendProtocol = is, *this; }  // it reports what it strikes
    Projectile& SetPosion(Vector3 at) { return _position(at), *this; }
    Projectile& SetDirection(Vector3 to) { return m_direction = to, *this; }  // as long as the throw is strong
    Projectile& SetWeaponType(CommonDefine::eWeaponType type) { return m_weaponType = type, *this; }
    Projectile& SetDamage(int damage) { return m_baseDamage = damage, *this; }
    Projectile& SetServerWeaponID(int id) { return m_serverWeaponID = id, *this; }
    Projectile& SetShootingDelay(float seconds) { return m_shootingDelay = seconds, *this; }
    Projectile& SetHitAndRemove(bool is) { return m_isHitAndRemove = is, *this; }
    Projectile& SetHitAndDisable(bool is) { return m_isHitAndDisable = is, *this; }
    Projectile& SetShootTransform(Ref<Object> muzzle) { return SetShootTrans(muzzle), *this; }
    Projectile& SetHitCallback(HitAction tell, int value = 0);  // once, with what it struck
    Projectile& SetLayer(const std::string& layer);             // with all below
    Projectile& Fire();
    Projectile& Fire(CallbackFunc tell) { return m_hitCallback = std::move(tell), Fire(); }  // once, with its first hit

    void Fire(Vector3 direction, CommonDefine::eWeaponType type, int level, int serverWeaponID, int damage,
              CommonDefine::eCombatType slot);
    virtual void SetShootTrans(const Ref<Object>&) {}  // where a rope or beam runs back to
    virtual void SetShootTrans2(const Ref<Object>&) {}
    virtual void Clear() {}
    virtual bool LocksWeapon() const { return false; }  // its shooter can't take up another one meanwhile

    CommonDefine::Team Team() const { return m_team; }
    CommonDefine::eWeaponType WeaponType() const { return m_weaponType; }
    int BaseDamage() const { return m_baseDamage; }
    bool IsMy() const { return m_isMy; }
    bool IsSendProtocol() const { return m_isSendProtocol; }
    bool IsHitWeaken() const { return m_isHitWeaken; }  // it has passed through a mark
    void IsHitWeaken(bool has) { m_isHitWeaken = has; }

    void OnTriggerEnter(Collider& met) override;
    void OnContact(Collider& met) override;

    int64_t GetID() const;                                         // the shooter's; 0: nobody's
    static Ref<NetworkPlayer> GetPlayer(const Ref<Object>& part);  // whose it is
    static CommonDefine::eDamageParts GetDamagePart(std::string_view collider);
    static LayerMask MakeLayerMask(CommonDefine::Team team);  // what this side's shots can strike

protected:
    void OnFrame() override;

    virtual void OnFire(Vector3 /*direction*/) {}  // before its first frame; what flies begins with `FlyOff`
    virtual void TriggerEnterImpl(Collider& met, CollisionType kind) = 0;

    // -- flight
    void FlyOff(Vector3 direction, float force);  // pushed once, with its trail, sound and clip
    void PlayFlight();
    void PlayAudio();                                                   // what its source holds
    void StickTo(Collider& met);                                        // stands still, and goes with what it struck
    static void DropShadow(const Ref<Object>& shadow, Vector3 ground);  // flat, whichever way the shot points

    // A part of this shot, when it is one that carries others: the same shooter, the same reports.
    Ref<Projectile> Split(const Ref<Projectile>& original, Vector3 at) const;
    void FireAlike(const Ref<Projectile>& part, Vector3 direction) const;

    // -- contact: first ask for ground; else make a record, complete it, hand it over
    using WithEffect = Flag<struct WithEffectTag>;
    static constexpr WithEffect WITH_EFFECT = true, WITHOUT_EFFECT = false;
    bool IsLandOrOther(Collider& met, CollisionType kind, WithEffect showEffect = true, Vector3 reported = {0, 0, 0});
    CommonDefine::Damage CreateDamage(Collider& met, CommonDefine::eDebuff debuff,
                                      CommonDefine::eRestriction restriction) const;
    CommonDefine::Damage CreateDamage(const Ref<NetworkPlayer>& victim) const;
    void CalculateDamage(Collider& met, CollisionType& kind, CommonDefine::Damage& hit);
    void OnDamage(CollisionType kind, Collider& met, CommonDefine::Damage hit);
    void TellHit(CollisionType kind);  // whoever asked for it, once
    Vector3 ClosestPoint(const Collider& met) const;
    static CollisionType FindType(const Collider& met);

    Ref<NetworkPlayer> m_ownPlayer;
    CommonDefine::Team m_team{};  // of the shooter, as the local player sees it
    CommonDefine::eWeaponType m_weaponType = CommonDefine::eWeaponType::CROSSBOW;
    CommonDefine::eCombatType m_combatType = CommonDefine::eCombatType::NONE;
    int m_baseDamage = 0, m_weaponLevel = 1, m_serverWeaponID = 0;
    Vector3 m_direction{0, 0, 0};
    float m_shootingDelay = 0;  // seconds
    bool m_isMy = false, m_isSendProtocol = true, m_isHitWeaken = false;
    bool m_isCollision = false;  // it has met something: all later contacts are ignored
    bool m_isHitAndRemove = false, m_isHitAndDisable = false;

private:
    void Meet(Collider& met);
    CommonDefine::Damage MakeRecord(CommonDefine::eDebuff debuff, CommonDefine::eRestriction restriction) const;
    Vector3 m_lastPosition{0, 0, 0};  // of the trigger, in the frame before; zero: there was none
    CallbackFunc m_hitCallback;
    HitAction m_hitAction;
    int m_callbackValue = 0;
};
