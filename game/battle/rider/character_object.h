// The rider's model: plays what it is asked to do in the way that fits its vehicle, and holds weapons. This much is
// what the lobby shows of it.
#pragma once
#include <string>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "physics/physics.h"
#include "render/render.h"
#include "world/clip.h"

struct AnimQuaternion {
    Quaternion quat;
    FIELDS(quat)
};

class CharacterObject : public MonoBehaviourObject {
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

    float SetAnimation(EAnimation animation, bool immediate);  // the clip's length in seconds
    void SetVehicleType(EVehicle type) { m_vehicleType = type; }
    std::string GetAnimClipName(EAnimation animation) const;
    std::string GetClip(const std::string& clip, bool isBike) const;
    void SetRangeWeapon(const Ref<Object>& weapon);
    void SetMeleeWeapon(const Ref<Object>& weapon);

private:
    EVehicle m_vehicleType = EVehicle::Car;
    EAnimation m_lastAnim = EAnimation::Count;
};
