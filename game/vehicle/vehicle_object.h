// A vehicle's model: its parts, its seats and the places of its effects. This much is what the lobby shows of it.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"
#include "physics/physics.h"
#include "render/render.h"

struct VehicleParts {
    enum class VehicleType { Car, Bike, Dino, Heli };
    struct PartsData {
        Ref<Renderer> Mesh;
        std::string Sound;  // of the part when it breaks, in the bundle of the vehicle's kind
        FIELDS(Mesh, Sound)
    };
    VehicleType VcType = VehicleType::Car;
    Ref<Material> Mtrl;  // shared by all parts
    PartsData TireFront, TireBack, Body, Fender, Hood, Engine, Door, Muffler, Back, Roof, Trunk, WindShield, Rocker;
    FIELDS(VcType, Mtrl, TireFront, TireBack, Body, Fender, Hood, Engine, Door, Muffler, Back, Roof, Trunk, WindShield,
           Rocker)
};
NAMES(VehicleParts::VehicleType, Car, Bike, Dino, Heli)

struct QueltoVehicle {
    enum class EType { SHADOW, SHADOW_MAN, DYING, BURNING, PUNCTURE, SHIELD, REGEN, DUST, DODGE, UNBEATABLE };
};
NAMES(QueltoVehicle::EType, SHADOW, SHADOW_MAN, DYING, BURNING, PUNCTURE, SHIELD, REGEN, DUST, DODGE, UNBEATABLE)

class VehicleObject : public MonoBehaviourObject {
public:
    struct EffectTransform {
        QueltoVehicle::EType eType{};
        Vector3 position, scale{1, 1, 1};
        FIELDS(eType, position, scale)
    };
    VehicleParts m_vehicleParts;
    Ref<ClipPlayer> MotionOrigin, Motion;
    std::vector<Ref<Renderer>> allRendererList, DamageRenderer;
    std::vector<Ref<Collider>> allColliderList;
    Ref<Object> UnShieldPosition, TireFront, TireBack;
    std::vector<Ref<Object>> Seats;  // of the own side, of the enemy's
    Ref<AudioClip> AudioEngine, AudioEngineAbnormal;
    std::vector<EffectTransform> m_listEffectTransform;
    FIELDS(m_vehicleParts, MotionOrigin, Motion, allRendererList, DamageRenderer, allColliderList, UnShieldPosition,
           TireFront, TireBack, Seats, AudioEngine, AudioEngineAbnormal, m_listEffectTransform)

    void SetSeat(CommonDefine::Team team, const Ref<Object>& rider);
    void PlayOutgameIdle();
    void RepositionOutgame(std::function<void(VehicleObject&)> then);  // centred, at the end of the frame
    void MaterialOptimize();                                           // all parts share one material of their own
};
