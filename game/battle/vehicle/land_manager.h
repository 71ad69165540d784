// The arena's land: its lanes, the points of intro and finish, what lies under a place, and what the ground throws up.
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
    Ref<Object> originalTeamMoveArea, originalEnemyMoveArea;  // lanes to copy
    bool isDebugTest = false;
    std::vector<Ref<Object>> introPoints, finishPoints;  // groups by EPos; a group's children are the places
    std::vector<Ref<VehicleMoveArea>> m_moveArea;        // the scene's own first, such as "intro", then one a player
    FIELDS(originalTeamMoveArea, originalEnemyMoveArea, isDebugTest, introPoints, finishPoints, m_moveArea, Materials)

    // -- lanes
    std::string Add(int64_t id, CommonDefine::Team team, int arena);  // a new lane; its name
    int GetMoveAreaID(std::string_view lane) const;                   // 0 for an unknown one
    Ref<VehicleMoveArea> GetMoveArea(int index) const;
    Ref<VehicleMoveArea> GetMoveArea(std::string_view lane) const;
    void Play();  // all lanes that there are
    static Ref<VehicleMoveArea> GetArae(std::string_view lane) { return Instance().GetMoveArea(lane); }
    static Ref<VehicleMoveArea> GetArea(int index) { return Instance().GetMoveArea(index); }
    static int GetAreaID(std::string_view lane) { return Instance().GetMoveAreaID(lane); }

    // -- points. An index beyond the group's children gives the group itself.
    Vector3 GetIntroPos(EPos group, int index) const;  // -1: the first one
    Ref<Object> GetIntroTransform(EPos group, int index) const;
    int GetIntroPosCount(EPos group) const;
    Vector3 GetFinPosition(EPos group, int index) const;  // -1: the group itself
    Ref<Object> GetFinTransform(EPos group, int index) const;
    int GetFinPositionCount(EPos group) const;

    // -- the ground, straight below
    std::optional<Ground> RayHitPos(Vector3 from) const;  // none: callers stay where they are
    Ref<Object> RayHitObject(Vector3 from) const;         // no farther than 1000 units

protected:
    void OnAwake() override;
    void OnStart() override;

private:
    std::optional<Ground> Cast(Vector3 from, float distance) const;
    LayerMask m_background = 0;  // what counts as ground; nothing before the scene has started
};
