// The rider's model: plays what it is asked to do in the way that fits its vehicle, and holds weapons. The lobby shows
// it with no battle around.
#pragma once
#include <string>
#include <vector>

#include "game/battle/player/base_object.h"
#include "physics/physics.h"
#include "render/render.h"
#include "world/clip.h"

class NetworkPlayer;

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
    Ref<ClipPlayer> Motion;
    Ref<Object> Pivot;  // the upper body
    Ref<Object> Weapon_Melee, Weapon_Range, Shield;
    std::vector<Ref<Renderer>> allRendererList;
    std::vector<Ref<Collider>> allColliderList;
    std::vector<std::string> allAnimationList;                                  // the clips of Motion
    std::vector<AnimQuaternion> allQuaternionList;                              // how each turns the upper body
    std::string shootIdle = "aimming", shootWait = "aimming", shoot = "shoot";  // the held weapon's clips
    FIELDS(Motion, Pivot, Weapon_Melee, Weapon_Range, Shield, allRendererList, allColliderList, allAnimationList,
           allQuaternionList, shootIdle, shootWait, shoot)

    Ref<Object> HeadObject, BodyObject, HelmObject;
    Callback<> OnPlayStart, OnPlayEnd, OnPlayEndFailed;  // of the current clip; set them after SetAnimation

    void Init(NetworkPlayer& player);
    void SetTarget(bool isPosition, Vector3 at);  // a place, or a direction
    void SetDirection(Vector3 forward);
    void SetAnimationNext(EAnimation animation);
    void PlayStun(bool on);
    void PlayDeath();
    void PlayEscape();
    void PlayCelemony();
    void SetRun(bool on);
    void ShowHair(bool on);
    void SetAlpha(float alpha);
    void ActiveAllRenderer(bool on);
    void ActiveAllCollider(bool on);
    void ActiveDebuff(CommonDefine::eDebuff one);  // NONE: no look at all
    void SetShaderControl();
    void PlaySuperPower();
    void StopSuperPower();
    void ClearCallback();
    void Reset();
    Vector3 HeadPosition() const;

    float SetAnimation(EAnimation animation, bool immediate);  // the clip's length in seconds
    void SetVehicleType(EVehicle type) { m_vehicleType = type; }
    std::string GetAnimClipName(EAnimation animation) const;
    std::string GetClip(const std::string& clip, bool isBike) const;
    void SetRangeWeapon(const Ref<Object>& weapon);
    void SetMeleeWeapon(const Ref<Object>& weapon);

protected:
    void OnAwake() override;

private:
    EVehicle m_vehicleType = EVehicle::Car;
    EAnimation m_lastAnim = EAnimation::Count;
};
