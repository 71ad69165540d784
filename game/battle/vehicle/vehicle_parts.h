// The parts that can break off a vehicle, and the sounds of breaking.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/content/asset_types.h"
#include "game/refdata/common_enums.h"
#include "render/render.h"

struct VehicleParts {
    enum class VehicleType { Car, Bike, Dino, Heli };
    enum class BreakState { None, TireFront, TireBack };  // which tyre is lost
    struct PartsData {
        Ref<Renderer> Mesh;
        std::string Sound;  // breaking sound in the vehicle's sound bundle; tyres of cars and bikes don't use it
        FIELDS(Mesh, Sound)
        Ref<AudioClip> Clip;
        std::string Key;                // the sound's full name, once requested
        delegateSoundLoading onLoaded;  // kept to cancel the request
        void SetMeshActive(bool isActive) const;
    };
    VehicleType VcType = VehicleType::Car;
    Ref<Material> Mtrl;  // shared by all parts
    PartsData TireFront, TireBack, Body, Fender, Hood, Engine, Door, Muffler, Back, Roof, Trunk, WindShield, Rocker;
    FIELDS(VcType, Mtrl, TireFront, TireBack, Body, Fender, Hood, Engine, Door, Muffler, Back, Roof, Trunk, WindShield,
           Rocker)
    BreakState State = BreakState::None;

    static constexpr int PartsCount = 13;
    std::array<PartsData*, PartsCount> List();  // indexed by eDamageParts - 1
    void LoadSounds(Component& owner);          // `owner`: the component that has this VehicleParts as a field
    void CancelSounds();
    Ref<Renderer> GetParts(CommonDefine::eDamageParts part);
    Ref<AudioClip> GetBreakPartsSound(CommonDefine::eDamageParts part);
    void BreakParts(CommonDefine::eDamageParts part, bool hidesMesh = true);
    void Refresh();  // restores all parts
    void Clear();    // hides all parts
    bool IsParts(const Ref<Object>& object);
    using RevUp = Flag<struct RevUpTag>;
    static constexpr RevUp REV_UP = true, REV_DOWN = false;
    static std::string RevSoundBank(VehicleType kind, RevUp isRevvingUp);  // sounds of the engine speeding up or down
};
NAMES(VehicleParts::VehicleType, Car, Bike, Dino, Heli)
