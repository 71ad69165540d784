// The rider's model: plays animations that fit the vehicle, turns the upper body to the aim, holds weapons, and shows
// status effects. Lobby screens use it, too, without a battle.
//
// SetAnimation takes effect at the end of the frame. It clears the callbacks of the previous animation, so set new ones
// after it.
#pragma once
#include <string>
#include <vector>

#include "core/event.h"
#include "core/flag.h"
#include "game/battle/player/base_object.h"
#include "game/refdata/common_enums.h"
#include "physics/physics.h"
#include "render/render.h"
#include "world/clip.h"

class CharacterDust;
class CharShaderControl;
class NetworkPlayer;
class Weapon;
class WeaponShaderControl_SuperPower;

struct AnimQuaternion {
    Quaternion quat;
    FIELDS(quat)
};

class CharacterObject : public BaseObject {
public:
    enum class EVehicle { Car, Bike };
    enum class EAnimation {
        Intro,
        Idle,
        ShootIdle,
        ShootWait,
        Shoot,
        Provoke,
        Defence,
        ShieldBroken,
        HeadShot,
        Hit,
        Pull,
        Stun,
        Escape,
        Running,
        Celemony,
        Win,
        Die,
        Count
    };
    Ref<Object> BipHead;     // the head: the stars of a stun fly around it
    Ref<Object> HeadObject;  // a point above the helmet; for the local player in a battle, the camera
    Ref<Object> BodyObject, HelmObject, HairObject, TongueObject;
    std::vector<Ref<Object>> HelixObjects;  // spiral eyes, for the animation `Stun`
    Ref<ClipPlayer> Motion;
    Ref<Object> Weapon_Melee, Weapon_Range, Shield, Dust, Shadow;
    Ref<CharacterDust> m_Dust;
    Ref<CharShaderControl> charShaderControl;
    Ref<Object> Pivot;   // the upper body
    Ref<Object> Target;  // what the upper body turns to; created if null
    Ref<Object> m_superpower;
    float LookAtDamping = 0.1f;       // seconds
    float ExceptionBikeRotation = 0;  // degrees by which the upper body turns in some animations on a bike
    std::vector<Ref<Renderer>> allRendererList;
    std::vector<Ref<Collider>> allColliderList;
    std::vector<std::string> allAnimationList;      // names of the clips that the rider can play
    std::vector<AnimQuaternion> allQuaternionList;  // the upper body's rotation in each clip
    std::vector<std::string> animsIntro{"intro", "intro 2", "intro 3", "intro 4"}, animsRun{"run", "run 2", "run 3"},
        animsDied{"die", "die 2", "die 3", "die 4"}, animsProvoke{"provocative01", "provocative02"},
        animsWin{"win 1", "win 2"};
    std::string shootIdle = "aimming", shootWait = "aimming", shoot = "shoot";  // rider animations for the held weapon
    FIELDS(BipHead, HeadObject, BodyObject, HelmObject, HairObject, TongueObject, HelixObjects, Motion, Weapon_Melee,
           Weapon_Range, Shield, Dust, Shadow, m_Dust, charShaderControl, Pivot, Target, m_superpower, LookAtDamping,
           ExceptionBikeRotation, allRendererList, allColliderList, allAnimationList, allQuaternionList, animsIntro,
           animsRun, animsDied, animsProvoke, animsWin, shootIdle, shootWait, shoot)

    bool TutorialIntro = false;  // if true, `SetAnimation` does nothing
    Callback<> OnPlayStart, OnPlayEnd;
    Callback<> OnPlayEndFailed;  // called instead of OnPlayEnd if another animation interrupts

    void Init(const Ref<NetworkPlayer>& player);
    void SetID(int64_t id);  // the player's ID, which also decides the face
    void Reset();            // makes the rider alive, active and idle

    // -- clips
    float SetAnimation(EAnimation animation, AtOnce immediate = false);  // returns the clip's seconds, 0 if refused
    void SetAnimationNext(EAnimation animation) { m_netxAnimation = animation; }  // played after the current clip
    void ClearCallback();
    void PlayStun(bool on), PlayEscape(), PlayDeath(), PlayCelemony(), SetRun(bool on);
    void PlayRun() { SetRun(true); }
    void StopRun() { SetRun(false); }
    void SetVehicleType(EVehicle type) { m_vehicleType = type; }  // for riders outside a battle
    std::string GetAnimClipName(EAnimation animation) const;
    std::string GetClip(const std::string& clip, bool isBike) const;
    int32_t GetAnimIndex(const std::string& clip) const;  // -1: not listed
    float GetTime(const std::string& clip) const;
    void RemoveIntroClip(const std::string& clip) { std::erase(animsIntro, clip); }
    const std::string& LastAnim() const { return m_lastClip; }
    bool IsStun() const { return m_isStun; }
    bool IsRunning() const { return m_isRunning; }
    bool IsDead() const { return m_isDead; }
    bool IsCelebrating() const { return m_currAnim == EAnimation::Celemony; }

    // -- aim
    using IsPosition = Flag<struct IsPositionTag>;
    static constexpr IsPosition POSITION = true, DIRECTION = false;
    void SetTarget(IsPosition isPosition, Vector3 positionOrDirection);
    void SetScreenDirection();
    void SetDirection(Vector3 forward) { m_originalDirection = forward; }  // `InitTarget` restores it
    void InitTarget() { SetTarget(DIRECTION, m_originalDirection); }
    void CreateTarget(const Ref<Object>& parent);
    Vector3 AimDirection() const { return m_lastForward; }
    Ref<Object> HeadTrans() const { return HeadObject; }
    Ref<Object> BodyTrans() const { return BodyObject; }
    Vector3 HeadPosition() const;

    // -- visibility and colours
    void ShowHair(bool on);
    void SetDust(bool on);
    void SetShadow(bool on);
    void SetAlpha(float alpha);
    void ActiveAllRenderer(bool on);
    void ActiveAllCollider(bool on);
    void ActiveDebuff(CommonDefine::eDebuff debuff);  // NONE: back to the normal colours
    void SetShaderControl();
    void PlaySuperPower(), StopSuperPower(), StopShaderControl();
    bool HasSuperPower() const;
    float GetCutOffValue() const;
    void SetWeaponAnimation(const Weapon& weapon);  // sets the clips for holding, drawing and shooting it
    void SetRangeWeapon(const Ref<Object>& weapon);
    void SetMeleeWeapon(const Ref<Object>& weapon);
    Ref<Object> FindChildByName(std::string_view name) const;

protected:
    void OnAwake() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    bool IsOnBike() const;  // or on an animal
    void Play(const std::string& clip);
    Routine CoUpdateAnim(std::string clip);
    Ref<ClipState> PlayAnimation(const std::string& upperClip, const std::string& lowerClip);
    void TurnToAim();
    void KickUpDust();
    void StandOnGround();

    Ref<NetworkPlayer> m_player;
    EVehicle m_vehicleType = EVehicle::Car;
    EAnimation m_currAnim = EAnimation::Idle, m_lastAnim = EAnimation::Count, m_netxAnimation = EAnimation::Count;
    std::string m_lastClip = "idle", m_lowerClip;
    int32_t m_lastClipIndex = -1;
    // m_isIgnore: until the clip ends, only immediate animations can start
    bool m_isIgnore = false, m_isStun = false, m_isRunning = false, m_isDead = false, m_isDust = false;

    bool m_hasAim = false;  // false: the upper body faces the seat's direction
    Vector3 m_lastForward, m_originalDirection{0, 0, 1}, m_lookAtVelocity;
    float m_alpha = 1;
    Ref<Object> m_stunObject;
    Ref<WeaponShaderControl_SuperPower> m_shaderControl;
};
