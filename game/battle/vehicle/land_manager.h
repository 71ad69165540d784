// The arena's land: lanes, intro and finish points, the ground below a place, and the ground's effects.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/maths.h"
#include "game/battle/vehicle/land_effects.h"
#include "game/foundation/mono_singleton.h"
#include "game/refdata/common_enums.h"
#include "physics/physics.h"

class VehicleMoveArea;

class LandManager : public MonoSingleton<LandManager>, public LandEffects {
public:
    enum class EPos { Team, Enemy, Camera, Count };
    struct Ground {
        Vector3 point, normal;
        Ref<Object> object;
    };
    Ref<Object> originalTeamMoveArea, originalEnemyMoveArea;  // templates of lanes
    bool isDebugTest = false;
    std::vector<Ref<Object>> introPoints, finishPoints;  // indexed by EPos; the children of each object mark the places
    std::vector<Ref<VehicleMoveArea>> m_moveArea;        // the scene's lanes, such as "intro", then one per player
    FIELDS(originalTeamMoveArea, originalEnemyMoveArea, isDebugTest, introPoints, finishPoints, m_moveArea, Materials)

    // -- lanes
    std::string Add(int64_t id, CommonDefine::Team team, int arena);  // adds a lane, returns its name
    int GetMoveAreaID(std::string_view name) const;                   // 0 for an unknown lane
    Ref<VehicleMoveArea> GetMoveArea(int index) const;
    Ref<VehicleMoveArea> GetMoveArea(std::string_view name) const;
    void Play();  // starts all lanes
    static Ref<VehicleMoveArea> GetArae(std::string_view name) { return Instance().GetMoveArea(name); }
    static Ref<VehicleMoveArea> GetArea(int index) { return Instance().GetMoveArea(index); }
    static int GetAreaID(std::string_view name) { return Instance().GetMoveAreaID(name); }

    // -- points. An index beyond the group's children gives the group itself.
    Vector3 GetIntroPos(EPos group, int index) const;  // -1: the group's first point
    Ref<Object> GetIntroTransform(EPos group, int index) const;
    int GetIntroPosCount(EPos group) const;
    Vector3 GetFinPosition(EPos group, int index) const;  // -1: the group itself
    Ref<Object> GetFinTransform(EPos group, int index) const;
    int GetFinPositionCount(EPos group) const;

    // -- the ground, straight below
    std::optional<Ground> RayHitPos(Vector3 from) const;  // empty if there is no ground
    Ref<Object> RayHitObject(Vector3 from) const;         // null if there is no ground within 1000 units

protected:
    void OnAwake() override;
    void OnStart() override;

private:
    std::optional<Ground> FindGroundBelow(Vector3 from, float distance) const;
    LayerMask m_background = 0;  // the ground's layers; 0 before the scene has started
};
