// The arena's land: its lanes, the points of intro and finish, and what lies under a place.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "core/maths.h"
#include "game/foundation/mono_singleton.h"
#include "game/refdata/common_enums.h"

class VehicleMoveArea;

class LandManager : public MonoSingleton<LandManager> {
public:
    enum class EPos { Team, Enemy, Camera, Count };
    struct Ground {
        Vector3 point, normal;
        Ref<Object> object;
    };

    std::string Add(int64_t id, CommonDefine::Team team, int arena);  // a new lane; its name
    int GetMoveAreaID(std::string_view lane) const;                   // 0 for an unknown one
    Ref<VehicleMoveArea> GetMoveArea(int index) const;
    Ref<VehicleMoveArea> GetMoveArea(std::string_view lane) const;
    void Play();  // all lanes
    Vector3 GetIntroPos(EPos group, int index) const;
    Vector3 GetFinPosition(EPos group, int index) const;
    std::optional<Ground> RayHitPos(Vector3 from) const;  // none: callers stay where they are
    Ref<Object> GetDustEffect(CommonDefine::eMapMaterialDustEffect kind, Vector3 at, Ref<Object> parent,
                              CommonDefine::eLandDustType type);
};
