// Dust and sounds of an arena's ground: behind wheels, where shots hit, and at dodges.
#pragma once
#include <string_view>
#include <vector>

#include "audio/audio.h"
#include "core/maths.h"
#include "game/battle/vehicle/vehicle_parts.h"
#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"

class LandManager;

class LandEffects : public ConcernOf<LandManager, LandEffects> {
public:
    using eGround = CommonDefine::eMapMaterialDustEffect;
    using eLandDustType = CommonDefine::eLandDustType;
    using Pool = std::vector<Ref<Object>>;
    struct LandMaterial {
        eGround eType = eGround::SAND;
        Ref<Object> Original, HitOriginal, DodgeOriginal;  // hidden templates; null if the effect has no assets
        std::vector<Ref<AudioClip>> Sounds;                // [0]: sound of wheels, [1]: of dinosaurs' feet
        FIELDS(eType, Original, HitOriginal, DodgeOriginal, Sounds)
        Pool Pools, HitPools, DodgePools;
    };
    std::vector<LandMaterial> Materials;  // those set in the scene, then those of the selected arena

    // These functions return null if the arena has no such ground. Callers return the dust of wheels with RecycleDust.
    // Dust of hits and dodges plays once and then returns to its pool by itself; `duration` receives its seconds. `at`
    // is a world position for hits, and relative to `parent` for dodges.
    Ref<Object> GetDustEffect(eGround kind, Vector3 at, Ref<Object> parent, eLandDustType type,
                              float* duration = nullptr);
    Ref<Object> GetDust(eGround kind, Vector3 at, const Ref<Object>& parent, float* duration = nullptr) {
        return GetDustEffect(kind, at, parent, eLandDustType::None, duration);
    }
    Ref<Object> GetHitDust(eGround kind, Vector3 at, const Ref<Object>& parent, float* duration = nullptr) {
        return GetDustEffect(kind, at, parent, eLandDustType::Hit, duration);
    }
    Ref<Object> GetDodgeDust(eGround kind, Vector3 at, const Ref<Object>& parent, float* duration = nullptr) {
        return GetDustEffect(kind, at, parent, eLandDustType::Dodge, duration);
    }
    void RecycleDust(eGround kind, const Ref<Object>& clone) { Recycle(kind, clone, &LandMaterial::Pools); }
    void RecycleHitDust(eGround kind, const Ref<Object>& clone) { Recycle(kind, clone, &LandMaterial::HitPools); }
    void RecycleDodgeDust(eGround kind, const Ref<Object>& clone) { Recycle(kind, clone, &LandMaterial::DodgePools); }
    Ref<AudioClip> GetAudio(eGround kind, VehicleParts::VehicleType vType) const;  // may be null

protected:
    void BuildMaterials(std::string_view groundNames);  // for example "Sand,Asphalt"

private:
    Ref<Object> FillPool(const std::string& resource, Pool& pool);
    void Recycle(eGround kind, const Ref<Object>& clone, Pool LandMaterial::*pool);
    Routine CoRecycle(eGround kind, Ref<Object> clone, Pool LandMaterial::*pool, float seconds);
    LandMaterial* FindMaterial(eGround kind);
};
