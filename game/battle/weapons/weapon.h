// What somebody holds in battle. In front of the local player's lens a weapon runs its whole cycle, from the pull to
// the reload; in everybody's hands it is only seen, and shows what the server tells.
//
// A new weapon overrides what it does otherwise than a `Launcher`, at least `Shoot`: `NewShot` and `Launch` send its
// shot off, `PostFire` carries on from there. Nobody else knows single weapons: whatever is special about one, to its
// bearer, its victims or the display, is an operation here.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/shared_records.h"
#include "game/refdata/common_enums.h"
#include "game/refdata/equipment_rows.h"
#include "world/clip.h"

class Arm;
class CameraManager;
class CharacterObject;
class GameManager;
class NetworkPlayer;
class PanelIngame;
class Projectile;
class Renderer;
class Texture;
class WeaponShaderControl_SuperPower;

class Weapon : public MonoBehaviourObject {
public:
    using CRefWeapon = NORQ::ReferenceTable::CRefWeapon;
    using Done = std::function<void()>;

    enum class State {
        IDLE,
        PULL,
        SHOOTWAIT,  // drawn: whoever lets go now shoots
        SHOOT,
        RELOAD,
        READY,
        HIT,
        SHOOTEND,
        SHOOTCRITICAL,
        PULLMAX,
        TOTAL
    };
    struct AnimInfo {
        State state{};
        std::string clip;
        FIELDS(state, clip)
    };
    struct ClipInfo {
        State state{};
        Ref<AudioClip> clip;
        float speed = 1;
        bool isSpeed = false;  // sounds as fast as the state's clip is stretched
        FIELDS(state, clip, speed, isSpeed)
    };

    CommonDefine::eWeaponType m_weaponType{};
    Ref<ClipPlayer> m_animaion;  // where a template names none, these two are those of the weapon's own object
    Ref<AudioSource> m_audioSource;
    Ref<Object> m_aimCenter;      // the muzzle
    std::string m_strProjectile;  // a template in the weapon's bundle; empty: it shoots nothing
    std::vector<AnimInfo> m_weaponAnim{
        {State::IDLE, "idle"},     {State::PULL, "aim"},          {State::SHOOTWAIT, "aimming"},
        {State::SHOOT, "shoot"},   {State::READY, "ready"},       {State::HIT, "hit"},
        {State::RELOAD, "reload"}, {State::SHOOTEND, "shootend"}, {State::SHOOTCRITICAL, "shootcritical"}};
    std::vector<ClipInfo> m_weaponAudio, m_weaponVOXAudio;  // the latter: what the rider says
    std::vector<Ref<Object>> m_effectList, m_goldenEffectList, m_superpowerRenderList;
    bool hasScope = false, disableCrossHair = false;
    bool StopInputAfterShoot = true;  // letting go ends the turning of the view
    bool IsMute = false;              // its rider says nothing
    bool isTest = false;              // runs its cycle without a shot
    FIELDS(m_weaponType, m_animaion, m_audioSource, m_aimCenter, m_strProjectile, m_weaponAnim, m_weaponAudio,
           m_weaponVOXAudio, m_effectList, m_goldenEffectList, m_superpowerRenderList, hasScope, disableCrossHair,
           StopInputAfterShoot, IsMute, isTest)

    Ref<NetworkPlayer> Holder;  // in whose hand it is seen, from whoever made it; none: the own one, before the lens
    Ref<Object> m_object;       // what some hand to the arm; a class that does names it among its fields
    Ref<Projectile> m_orgProjectile;  // the template of its shots, from whoever made the weapon
    int32_t serverWeaponID = 0;
    float HoldTimer = 0;     // when somebody else's held shot leaves; 0: there is none
    float HoldLifeTime = 1;  // seconds that such a shot is held after the last word of it
    // Held before the shield or a forced one.
    CommonDefine::eCombatType PrevCombatType = CommonDefine::eCombatType::NONE;

    virtual void Init(const CRefWeapon* row, const NORQ::ReferenceTable::CRefWeaponLVup* level,
                      CommonDefine::eCombatType slot, int uses);

    // -- steps, each with what a weapon of its own kind does otherwise
    virtual void OnReady(bool isFirst);  // it has been taken up; isFirst: at the start of the battle
    virtual void Ready();
    virtual void Preparing(float seconds);
    virtual void Idle();
    virtual void OnPull();
    virtual void Pull();
    virtual void UpdatePull() {}  // each frame while the thumb holds
    virtual Vector3 OnShoot();    // the direction of the shot
    virtual Vector3 Shoot() { return {0, 0, 1}; }
    using RandomClip = Flag<struct RandomClipTag>;
    static constexpr RandomClip RANDOM_CLIP = true, FIRST_CLIP = false;
    virtual void PostFire(float delay, RandomClip isRandom, Done done);  // the rest of the cycle, after the shot
    void PostFire(Done done = {}, float delay = 0) { PostFire(delay, FIRST_CLIP, std::move(done)); }
    virtual void OnReload();
    virtual void Reload();
    virtual void Reloading(float seconds);
    virtual void Cancel();
    virtual void Respawn();
    virtual int Damage() { return 0; }  // something struck it
    virtual void RemoveEffects() {}     // its holder dies
    virtual void Disable() {}
    virtual void ActiveWeapon() {}
    virtual void DeactiveWeapon();
    virtual bool IsPossible() const;                                 // may it be taken up and used?
    virtual bool IsLocked() const;                                   // may no other one be taken up meanwhile?
    virtual bool IsImmediateCrossHair() const { return false; }      // without its opening clip
    virtual bool IsImmediateShowCrossHair() const { return false; }  // and without any other
    virtual bool IsSpread() const { return false; }                  // its shots scatter: a crosshair without arms

    // -- in others' hands
    virtual void AttachWeapon() {}  // once, when the rider has it
    virtual void NpcIdle() {}
    virtual void NpcAim() {}
    virtual void NpcFire();
    virtual void ShowAiming(CharacterObject& rider, bool isFirst);  // told again and again while he aims
    virtual bool HitAndRemove() const { return false; }             // his shot is gone once it has struck
    virtual void SetRotation(Vector3) {}

    // -- to whom it strikes
    virtual void FeelHit(GameManager&) const {}                // the local player, beside what the tables say
    virtual bool IsBlow() const { return false; }              // it moves him itself: he doesn't dodge after it
    virtual bool IsLiquid() const { return false; }            // no sparks fly where it meets a vehicle
    virtual void Soil(NetworkPlayer&, bool, Vector3) const {}  // what clings to him; whether to the rider, and where
    virtual std::string_view HitSound() const { return {}; }   // of its own, wherever it strikes
    virtual std::string_view BareSound() const { return "HIT_MAN"; }  // on a rider without armour there

    // -- looks
    void EnableEffects(bool on);
    void ActiveGoldenEffect(bool on);
    void SetArmTexture(std::string_view object, const Ref<Texture>& texture);
    std::vector<Ref<Renderer>> RefreshShader() const;  // all that draws it
    void RemoveInRange();
    void SetShaderControl();  // the look of super power: to be set up once, then played and stopped
    void PlaySuperPower();
    void StopSuperPower();
    float GetCutOffValue() const;  // 0: that look shows

    // -- sounds
    virtual void PlaySound(State state, RandomClip isRandom = false, Looping isLooping = false);
    void PlayLoop(State state) { PlaySound(state, FIRST_CLIP, LOOPING); }
    void PlayVOXSound(State state, RandomClip isRandom = false, bool isPlaced = false);
    void StopSound();
    void StopSound(State state);

    State state() const { return m_state; }
    CommonDefine::eWeaponType WeaponType() const { return m_weaponType; }
    CommonDefine::eCombatType CombatType() const { return m_slot; }
    const CRefWeapon* Row() const { return m_rows.weapon; }  // null: the shield, the death view
    int32_t ID() const { return m_rows.weapon ? m_rows.weapon->ID : 0; }
    int32_t BaseDamage() const { return m_rows.level ? m_rows.level->Attack : 0; }
    int32_t Level() const { return m_rows.level ? m_rows.level->CurrentLevel : 0; }
    virtual int32_t PhotonBaseDamage() const { return 0; }  // of the last shot, where it can be charged
    int UsingMagazine() const { return m_load.magazine; }   // shots left before the next reload
    void UsingMagazine(int shots) { m_load.magazine = shots; }
    int UsingLimitCount() const { return m_load.uses; }
    void UsingLimitCount(int uses) { m_load.uses = uses; }
    bool NotUse() const { return m_load.isBarred; }
    void NotUse(bool isBarred) { m_load.isBarred = isBarred; }

    // -- times: the player's equipment comes before the table; without a player the table alone speaks
    std::string GetAnimClip(State state, RandomClip isRandom = false) const;  // "": none
    float GetAnimLength(State state) const;                                   // seconds; 0: no clip
    float GetRefShootingDelay(const Ref<NetworkPlayer>& player) const;        // milliseconds, as the next two
    float GetRefReloadCooltime(const Ref<NetworkPlayer>& player) const;
    float GetRefReadyDelay() const;
    float GetShootingDelayPlusAniTime(const Ref<NetworkPlayer>& player = {}) const;  // seconds

protected:
    void OnStart() override;

    // -- pieces of the steps above; times in seconds
    void DelayState(float seconds, Done then);  // the next one replaces it
    float PreReady();
    void PostReady(float seconds);
    float PreReload(RandomClip isRandom = false, float startTime = 0);
    void PostReload(float seconds) { PostReady(seconds); }
    void Refill();
    using Empty = Flag<struct EmptyTag>;
    static constexpr Empty EMPTY = true;
    void AfterShot(Empty isEmpty);  // reload, idle, or another weapon when this one can't go on
    void ChangeCombat();            // to the first one that can be used
    void ClearScreenEffects();      // for a blow from a standing vehicle

    // -- clips: what they return is how long they take
    Ref<ClipState> GetAnimState(State state) const;
    float PlayAnim(State state, float speed = 1, float startTime = 0, RandomClip isRandom = false);
    float PlayAnim(std::string_view clip, float speed = 1, float startTime = 0);
    float PlayAnimByTime(State state, float seconds, float startTime = 0,
                         RandomClip isRandom = false);  // stretched to it
    using LengthOnly = Flag<struct LengthOnlyTag>;
    static constexpr LengthOnly LENGTH_ONLY = true;
    float AnimationSpeed(State state, float defaultSpeed = 1, float startTime = 0, LengthOnly isLengthOnly = false);
    float PlayReloadAndGetTime(RandomClip isRandom = false, float startTime = 0);
    void SetAudioSpeed(State state, float speed);

    // -- the own shots
    Ref<Projectile> NewShot(Vector3 at);  // the local player's; none without a template
    void Launch(const Ref<Projectile>& shot, Vector3 direction);
    Vector3 Aim() const;  // where the lens looks

    // -- whom it knows. Lens, display and arm are those of the weapon in the own hand alone: all others, and those in
    // the lobby, find none of them.
    bool IsInHand() const;
    Ref<GameManager> Battle() const;
    Ref<Arm> Hand() const;
    Ref<CameraManager> View() const;
    Ref<Object> Lens() const;
    Ref<PanelIngame> Display() const;
    Ref<NetworkPlayer> Player() const;  // whose it is
    static const CBattleEquipInfo* FindEquip(const Ref<NetworkPlayer>& player, int32_t id);
    void TurnView(float speed = 1) const;  // the thumb turns it from now on, so many times as fast as ever
    void ZoomOut() const;
    void ShowMagazine() const;

    virtual void OnRandomClip(int /*index*/) const {}  // one of several was drawn

    State m_state{};
    CommonDefine::eCombatType m_slot = CommonDefine::eCombatType::NONE;
    struct Rows {
        const CRefWeapon* weapon = nullptr;
        const NORQ::ReferenceTable::CRefWeaponLVup* level = nullptr;
    } m_rows;
    struct Load {
        int magazine = 0, uses = 0;
        bool isBarred = false;
        double full = 0;  // when a reload that has begun ends, also while another weapon is in the hand; 0: none
    } m_load;
    Ref<Projectile> m_lastShot;  // of the own ones; none: it is gone

private:
    Routine CoFireAnimation(float seconds, Done done, float delay);
    int PlayerTime(const Ref<NetworkPlayer>& player, EEquipStat stat, int32_t CRefWeapon::*column) const;
    int RowTime(int32_t CRefWeapon::*column) const;
    float SetUp(std::string_view clip, float speed, float startTime) const;
    const ClipInfo* GetAudioClip(State state, RandomClip isRandom) const;
    Ref<AudioClip> GetAudioVOXClip(State state, RandomClip isRandom) const;
    Ref<WeaponShaderControl_SuperPower> m_shaderControl;
};
NAMES(Weapon::State, IDLE, PULL, SHOOTWAIT, SHOOT, RELOAD, READY, HIT, SHOOTEND, SHOOTCRITICAL, PULLMAX, TOTAL)
