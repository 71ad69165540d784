// A weapon in battle. The local player's first-person weapon runs the whole cycle, from pull to reload. Third-person
// weapons in the riders' hands only show what the server reports.
//
// To add a weapon, derive it from `Launcher` and override what differs, at least `Shoot`: `CreateShot` and `Launch`
// fire the projectile, `PostFire` continues the cycle. Make each special feature of a weapon a virtual function here,
// also those that concern its holder, its victims or the display.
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
    using OnDone = std::function<void()>;

    enum class State {
        IDLE,
        PULL,
        SHOOTWAIT,  // ready to shoot when the touch ends; some weapons shoot until then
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
        bool isSpeed = false;  // plays the sound as fast as PlayAnimByTime plays the clip
        FIELDS(state, clip, speed, isSpeed)
    };

    CommonDefine::eWeaponType m_weaponType{};
    Ref<ClipPlayer> m_animaion;  // this and the next field: if null, taken from the weapon's own object
    Ref<AudioSource> m_audioSource;
    Ref<Object> m_aimCenter;      // the muzzle
    std::string m_strProjectile;  // a template in the weapon's bundle; empty if it shoots nothing
    std::vector<AnimInfo> m_weaponAnim{
        {State::IDLE, "idle"},     {State::PULL, "aim"},          {State::SHOOTWAIT, "aimming"},
        {State::SHOOT, "shoot"},   {State::READY, "ready"},       {State::HIT, "hit"},
        {State::RELOAD, "reload"}, {State::SHOOTEND, "shootend"}, {State::SHOOTCRITICAL, "shootcritical"}};
    std::vector<ClipInfo> m_weaponAudio, m_weaponVOXAudio;  // m_weaponVOXAudio: the rider's voice
    std::vector<Ref<Object>> m_effectList, m_goldenEffectList, m_superpowerRenderList;
    bool hasScope = false, disableCrossHair = false;
    bool StopInputAfterShoot = true;  // releasing the touch stops turning the camera
    bool IsMute = false;              // no voice
    bool isTest = false;              // a crossbow shows the shot, but releases no arrow
    FIELDS(m_weaponType, m_animaion, m_audioSource, m_aimCenter, m_strProjectile, m_weaponAnim, m_weaponAudio,
           m_weaponVOXAudio, m_effectList, m_goldenEffectList, m_superpowerRenderList, hasScope, disableCrossHair,
           StopInputAfterShoot, IsMute, isTest)

    Ref<NetworkPlayer> Holder;        // player whose rider holds it; null for the first-person weapon
    Ref<Object> m_object;             // the part HoldInHand puts on the arm; always null so far
    Ref<Projectile> m_orgProjectile;  // template of its shots, set by the weapon's creator
    int32_t serverWeaponID = 0;
    float HoldTimer = 0;     // game time at which another player's stream of fire ends; 0: none
    float HoldLifeTime = 1;  // seconds that the stream of fire continues without a new message
    // The slot in use before the shield or a forced weapon.
    CommonDefine::eCombatType PrevCombatType = CommonDefine::eCombatType::NONE;

    virtual void Init(const CRefWeapon* row, const NORQ::ReferenceTable::CRefWeaponLVup* level,
                      CommonDefine::eCombatType slot, int remainingUses);

    // -- steps of the cycle; weapons override those that differ
    virtual void OnReady(bool isMute);  // isMute: without the rider's voice
    virtual void Ready();
    virtual void Preparing(float seconds);
    virtual void Idle();
    virtual void OnPull();
    virtual void Pull();
    virtual void UpdatePull() {}  // each frame during the touch
    virtual Vector3 OnShoot();    // returns the shot's direction
    virtual Vector3 Shoot() { return {0, 0, 1}; }
    using RandomClip = Flag<struct RandomClipTag>;
    static constexpr RandomClip RANDOM_CLIP = true, FIRST_CLIP = false;
    virtual void PostFire(float delay, RandomClip isRandom, OnDone onDone);  // the rest of the cycle, after the shot
    void PostFire(OnDone onDone = {}, float delay = 0) { PostFire(delay, FIRST_CLIP, std::move(onDone)); }
    virtual void OnReload();
    virtual void Reload();
    virtual void Reloading(float seconds);
    virtual void Cancel();
    virtual void Respawn();
    virtual int Damage() { return 0; }  // called when its holder is hit; the result is unused
    virtual void RemoveEffects() {}     // called when its holder dies or changes weapons
    virtual void Disable() {}
    virtual void ActiveWeapon() {}
    virtual void DeactiveWeapon();
    virtual bool IsPossible() const;  // true if it can be selected, also while it reloads
    virtual bool IsLocked() const;    // true while it prevents a change of weapons
    // The crosshair starts narrow if the first of these two returns true, and isn't animated if both do.
    virtual bool IsImmediateCrossHair() const { return false; }
    virtual bool IsImmediateShowCrossHair() const { return false; }
    virtual bool ScattersShots() const { return false; }  // its shots scatter, so the crosshair has no arms

    // -- third person
    virtual void AttachWeapon() {}  // called once, when the rider gets it
    virtual void NpcIdle() {}
    virtual void NpcAim() {}
    virtual void NpcFire();
    virtual void ShowAiming(CharacterObject& rider, bool isFirstAim);  // called a few times per second while aiming
    virtual bool IsShotRemovedByHit() const { return false; }
    virtual void SetRotation(Vector3) {}

    // -- effects on its victims
    virtual void ShowHitOnLocalPlayer(GameManager&) const {}        // called when this weapon hits the local player
    virtual bool MovesVictim() const { return false; }              // true: the victim doesn't dodge after a hit
    virtual bool HitsWithoutSparks() const { return false; }        // its hits make no sparks on vehicles
    virtual void ShowStain(NetworkPlayer&, bool, Vector3) const {}  // bool: on the rider, not on the vehicle
    virtual std::string_view HitSound() const { return {}; }        // played in addition to the usual sounds
    virtual std::string_view UnprotectedHitSound() const { return "HIT_MAN"; }

    // -- looks
    void EnableEffects(bool on);
    void ActiveGoldenEffect(bool on);
    void SetArmTexture(std::string_view childName, const Ref<Texture>& texture);
    std::vector<Ref<Renderer>> RefreshShader() const;  // all renderers of the weapon
    void RemoveInRange();
    void SetShaderControl();  // prepares the glow of super power, once
    void PlaySuperPower();
    void StopSuperPower();
    float GetCutOffValue() const;  // the glow of super power: 0 is fully visible, 1 invisible

    // -- sounds
    virtual void PlaySound(State state, RandomClip isRandom = false, Looping isLooping = false);
    void PlayLoop(State state) { PlaySound(state, FIRST_CLIP, LOOPING); }
    void PlayShotOfOthers(State state = State::SHOOT);  // is heard to its end, even if the weapon is put away at once
    void PlayVOXSound(State state, RandomClip isRandom = false, bool isPositional = false);
    void StopSound();
    void StopSound(State state);

    State state() const { return m_state; }
    CommonDefine::eWeaponType WeaponType() const { return m_weaponType; }
    CommonDefine::eCombatType CombatType() const { return m_slot; }
    const CRefWeapon* Row() const { return m_rows.weapon; }  // null for the shield and the first-person death view
    int32_t ID() const { return m_rows.weapon ? m_rows.weapon->ID : 0; }
    int32_t BaseDamage() const { return m_rows.level ? m_rows.level->Attack : 0; }
    int32_t Level() const { return m_rows.level ? m_rows.level->CurrentLevel : 0; }
    // Returns the attack of a charged shot, given its projectile's damage; 0 for weapons that don't charge.
    virtual int32_t PhotonBaseDamage(int32_t) const { return 0; }
    int UsingMagazine() const { return m_ammo.shotsLeft; }  // shots left, if the weapon counts them
    void UsingMagazine(int shots) { m_ammo.shotsLeft = shots; }
    int UsingLimitCount() const { return m_ammo.usesLeft; }
    void UsingLimitCount(int remainingUses) { m_ammo.usesLeft = remainingUses; }
    bool NotUse() const { return m_ammo.isDisabled; }
    void NotUse(bool isDisabled) { m_ammo.isDisabled = isDisabled; }

    // -- clips and times
    std::string GetAnimClip(State state, RandomClip isRandom = false) const;  // empty if there is none
    float GetAnimLength(State state) const;                                   // seconds; 0: no clip
    float GetRefShootingDelay(const Ref<NetworkPlayer>& player) const;        // milliseconds, as the next two
    float GetRefReloadCooltime(const Ref<NetworkPlayer>& player) const;
    float GetRefReadyDelay() const;
    float GetShootingDelayPlusAniTime(const Ref<NetworkPlayer>& player = {}) const;  // seconds

protected:
    void OnStart() override;

    // -- parts of the steps above; times in seconds
    // Calls `then` when ShowAiming hasn't been called for a while: a cancelled shot isn't reported.
    void WhenAimingEnds(OnDone then);
    void DelayState(float seconds, OnDone then);  // calls `then` later; a new call, StopAll or hiding cancels it
    float PreReady();
    void PostReady(float seconds);
    float PreReload(RandomClip isRandom = false, float startTime = 0);
    void PostReload(float seconds) { PostReady(seconds); }
    void RefillMagazine();
    using MagazineEmpty = Flag<struct MagazineEmptyTag>;
    static constexpr MagazineEmpty MAGAZINE_EMPTY = true;
    void AfterShot(MagazineEmpty isMagazineEmpty);  // reloads, idles, or changes the weapon if it is unusable
    void ChangeCombat();                            // equips the first usable weapon
    void ClearScreenEffects();  // only clears them for melee weapons while the vehicle is held in place

    // -- clips; the numbers returned are durations
    Ref<ClipState> GetAnimState(State state) const;
    float PlayAnim(State state, float speed = 1, float startTime = 0, RandomClip isRandom = false);
    float PlayAnim(std::string_view clip, float speed = 1, float startTime = 0);
    float PlayAnimByTime(State state, float seconds, float startTime = 0,
                         RandomClip isRandom = false);  // stretches the clip to `seconds`
    using LengthOnly = Flag<struct LengthOnlyTag>;
    static constexpr LengthOnly LENGTH_ONLY = true;
    float AnimationSpeed(State state, float defaultSpeed = 1, float startTime = 0, LengthOnly isLengthOnly = false);
    float PlayReloadAndGetTime(RandomClip isRandom = false, float startTime = 0);
    void RestorePose();  // puts all parts of the model in their places, which an interrupted clip has left
    void SetAudioSpeed(State state, float speed);

    // -- the local player's shots
    Ref<Projectile> CreateShot(Vector3 at);  // null without a template
    void Launch(const Ref<Projectile>& shot, Vector3 direction);
    Vector3 AimDirection() const;  // the camera's direction

    // -- access to the battle. These functions return null in the lobby. Except for Player(), they also do so for
    // weapons that the local player doesn't hold.
    bool IsInHand() const;
    Ref<GameManager> Battle() const;
    Ref<Arm> GetArm() const;
    Ref<CameraManager> GetCameraManager() const;
    Ref<Object> CamTrans() const;
    Ref<PanelIngame> GetDisplay() const;
    Ref<NetworkPlayer> Player() const;  // the weapon's owner
    static const CBattleEquipInfo* FindEquip(const Ref<NetworkPlayer>& player, int32_t id);
    // Lets touches turn the camera, unless they already do. `speed` > 1: the camera follows sideways drags faster.
    void LetTouchesTurnView(float speed = 1) const;
    void ZoomOut() const;
    void ShowMagazine() const;

    virtual void OnRandomClip(int /*index*/) const {}  // called after choosing one of several clips
    // False: getting ready and reloading last as long as their clips. Table and boosts don't count.
    virtual bool StretchesClips() const { return true; }

    State m_state{};
    CommonDefine::eCombatType m_slot = CommonDefine::eCombatType::NONE;
    struct Rows {
        const CRefWeapon* weapon = nullptr;
        const NORQ::ReferenceTable::CRefWeaponLVup* level = nullptr;
    } m_rows;
    struct Ammo {
        int shotsLeft = 0, usesLeft = 0;
        bool isDisabled = false;
        double reloadEnd = 0;  // game time at which the reload ends, also while another weapon is held; 0: none
    } m_ammo;
    // Shots of the local player; null once they are gone. m_lockingShot prevented a change of weapons when the last
    // shot was fired, such as a beam that is attached to an enemy.
    Ref<Projectile> m_lastShot, m_lockingShot;

private:
    Routine CoFireAnimation(float seconds, OnDone onDone, float delay);
    int StatOrTableTime(const Ref<NetworkPlayer>& player, EEquipStat stat, int32_t CRefWeapon::*column) const;
    int TableTime(int32_t CRefWeapon::*column) const;
    float SetUpClip(std::string_view clip, float speed, float startTime) const;
    const ClipInfo* GetAudioClip(State state, RandomClip isRandom) const;
    Ref<AudioClip> GetAudioVOXClip(State state, RandomClip isRandom) const;
    Ref<WeaponShaderControl_SuperPower> m_shaderControl;
};
NAMES(Weapon::State, IDLE, PULL, SHOOTWAIT, SHOOT, RELOAD, READY, HIT, SHOOTEND, SHOOTCRITICAL, PULLMAX, TOTAL)
