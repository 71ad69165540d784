// A weapon: its cycle of pulling, shooting and reloading, in front of the lens or in a rider's hand.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"

class ClipPlayer;
class Projectile;
namespace NORQ::ReferenceTable {
struct CRefWeapon;
struct CRefWeaponLVup;
}  // namespace NORQ::ReferenceTable

class Weapon : public MonoBehaviourObject {
public:
    // TOTAL stands last and counts the states before it, 10 with this list. Add new states in
    // front of it.
    enum class State { IDLE, PULL, SHOOTWAIT, SHOOT, RELOAD, READY, HIT, SHOOTEND, SHOOTCRITICAL, PULLMAX, TOTAL };
    // Names the animation clip for one state. The clip is a text here, while ClipInfo refers to
    // the sound itself.
    struct AnimInfo {
        State state{};
        std::string clip;
        FIELDS(state, clip)
    };
    // Pairs a state with a sound. An entry that leaves out speed and isSpeed keeps 1 and true.
    struct ClipInfo {
        State state{};
        Ref<AudioClip> clip;
        float speed = 1;
        bool isSpeed = true;
        FIELDS(state, clip, speed, isSpeed)
    };
    Ref<ClipPlayer> m_animaion;
    Ref<AudioSource> m_audioSource;
    Ref<Object> m_aimCenter;
    std::string m_strProjectile;
    std::vector<AnimInfo> m_weaponAnim;
    std::vector<ClipInfo> m_weaponAudio, m_weaponVOXAudio;
    // A new field that should be handled like these has to be added to this list as well. The
    // members below it, such as serverWeaponID and HoldTimer, are left out of it.
    FIELDS(m_animaion, m_audioSource, m_aimCenter, m_strProjectile, m_weaponAnim, m_weaponAudio, m_weaponVOXAudio)

    Ref<Projectile> m_orgProjectile;
    int32_t serverWeaponID = 0;
    float HoldTimer = 0;  // when somebody else's held shot leaves; 0: there is none
    CommonDefine::eCombatType PrevCombatType =
        CommonDefine::eCombatType::NONE;  // held before the shield or a forced one
    bool IsMute = false, isTest = false;
    bool hasScope = false, disableCrossHair = false, StopInputAfterShoot = false;

    // Derived classes may add an Init with other rows, as Shield does. They then need a using
    // declaration, or their own Init hides this one.
    virtual void Init(const NORQ::ReferenceTable::CRefWeapon* row, const NORQ::ReferenceTable::CRefWeaponLVup* level,
                      CommonDefine::eCombatType slot, int uses);
    virtual void OnReady(bool isFirst);
    virtual void OnPull();
    virtual void UpdatePull();
    virtual void Ready();
    virtual void Idle();
    virtual void Pull();
    virtual void Reload();
    virtual void Cancel();
    virtual void Respawn();
    virtual void RemoveEffects();
    virtual Vector3 OnShoot();  // the direction of the shot
    virtual Vector3 Shoot();
    virtual bool IsPossible() const;
    virtual bool IsImmediateCrossHair() const;
    virtual bool IsImmediateShowCrossHair() const;
    // Pure, as is DeactiveWeapon: Weapon can't be created by itself, and a derived class has to
    // define both before it can be.
    virtual void ActiveWeapon() = 0;
    virtual void DeactiveWeapon() = 0;
    virtual void AttachWeapon();
    virtual void NpcIdle();  // these three in others' hands
    virtual void NpcAim();
    virtual void NpcFire();

    // From here to RemoveInRange the methods are not virtual: a call through a Weapon reference
    // runs the version of this class, even if a derived class declares the same name.
    void EnableEffects(bool on);
    void ActiveGoldenEffect(bool on);
    void SetArmTexture(const std::string& object, Ref<Tracked> texture);
    void SetShaderControl();
    void PlaySuperPower();
    void StopSuperPower();
    void RemoveInRange();

    State state() const { return m_state; }
    CommonDefine::eWeaponType WeaponType() const;
    CommonDefine::eCombatType CombatType() const { return m_slot; }
    int32_t ID() const;
    int32_t BaseDamage() const;
    // Equals BaseDamage until a derived class overrides it, so a weapon can change this damage
    // without touching the other.
    virtual int32_t PhotonBaseDamage() const { return BaseDamage(); }
    int32_t Level() const;
    int UsingMagazine() const { return m_load.magazine; }  // shots left before the next reload
    int UsingLimitCount() const { return m_load.uses; }
    // Overwrites the count without a check. It doesn't touch the magazine, which is counted
    // separately.
    void UsingLimitCount(int uses) { m_load.uses = uses; }
    std::string GetAnimClip(State state, bool isRandom) const;  // "": none
    float GetShootingDelayPlusAniTime() const;

protected:
    void PostFire(float delay, bool isRandom, std::function<void()> done);
    void DelayState(float seconds, std::function<void()> then);  // the next one replaces it

    // Value-initialised, so a new weapon is in IDLE, the first enumerator.
    State m_state{};
    CommonDefine::eCombatType m_slot = CommonDefine::eCombatType::NONE;
    // Plain pointers that don't own their rows: the tables must outlive the weapon. Both are null
    // at first, so check them before reading a row.
    struct Rows {
        const NORQ::ReferenceTable::CRefWeapon* weapon = nullptr;
        const NORQ::ReferenceTable::CRefWeaponLVup* level = nullptr;
    } m_rows;
    // What changes while the weapon is used, apart from the table rows above. It starts with an
    // empty magazine, no uses and not barred.
    struct Load {
        int magazine = 0, uses = 0;
        bool isBarred = false;
    } m_load;
};
