// What an arena's ground throws up, and how it sounds: dust behind wheels, under shots, and where somebody swerves.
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
        Ref<Object> Original, HitOriginal, DodgeOriginal;  // hidden templates; none where the effect has no content
        std::vector<Ref<AudioClip>> Sounds;                // of wheels, then of a dinosaur's feet
        Pool Pools, HitPools, DodgePools;
        FIELDS(eType, Original, HitOriginal, DodgeOriginal, Sounds)
    };
    std::vector<LandMaterial> Materials;  // the scene's, then the arena's

    // None where the arena has no such ground. The rolling dust is the caller's until he gives it back; the other two
    // play once, go back by themselves, and `seconds` tells when. `at`: in the world; for a dodge beside the parent.
    Ref<Object> GetDustEffect(eGround kind, Vector3 at, Ref<Object> parent, eLandDustType type,
                              float* seconds = nullptr);
    Ref<Object> GetDust(eGround kind, Vector3 at, const Ref<Object>& parent, float* seconds = nullptr) {
        return GetDustEffect(kind, at, parent, eLandDustType::None, seconds);
    }
    Ref<Object> GetHitDust(eGround kind, Vector3 at, const Ref<Object>& parent, float* seconds = nullptr) {
        return GetDustEffect(kind, at, parent, eLandDustType::Hit, seconds);
    }
    Ref<Object> GetDodgeDust(eGround kind, Vector3 at, const Ref<Object>& parent, float* seconds = nullptr) {
        return GetDustEffect(kind, at, parent, eLandDustType::Dodge, seconds);
    }
    void RecycleDust(eGround kind, const Ref<Object>& clone) { Recycle(kind, clone, &LandMaterial::Pools); }
    void RecycleHitDust(eGround kind, const Ref<Object>& clone) { Recycle(kind, clone, &LandMaterial::HitPools); }
    void RecycleDodgeDust(eGround kind, const Ref<Object>& clone) { Recycle(kind, clone, &LandMaterial::DodgePools); }
    Ref<AudioClip> GetAudio(eGround kind, VehicleParts::VehicleType vType) const;  // none with sounds switched off

protected:
    void BuildMaterials(std::string_view names);  // "Sand,Asphalt"

private:
    Ref<Object> Prepare(const std::string& resource, Pool& pool);
    void Recycle(eGround kind, const Ref<Object>& clone, Pool LandMaterial::*pool);
    Routine CoRecycle(eGround kind, Ref<Object> clone, Pool LandMaterial::*pool, float seconds);
    LandMaterial* Find(eGround kind);
};
