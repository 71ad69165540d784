/*
 * Prepares the arena and answers questions about its places. Waking hides the lane templates and
 * builds the ground effects, and lanes are then added per player before Play starts them together.
 * Lanes are found by their position in one list or by their object's name. Intro and finish points
 * share a few helpers that fall back from child to group, and ground queries cast a ray down that
 * finds nothing until OnStart has set the layers.
 */
#include "game/battle/vehicle/land_manager.h"

#include <algorithm>

#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"

COMPONENT(LandManager, Component)

void LandManager::OnAwake() {
    Utility::SetActive(originalTeamMoveArea, false);
    Utility::SetActive(originalEnemyMoveArea, false);
    const CRefArena* const arena = DataManager::GetRefArena(AccountManager::Instance().SelectedArenaID);
    // An unknown arena still gets dust and sounds, those of sand.
    BuildMaterials(arena ? arena->MaterialIndex : "Sand");
}
void LandManager::OnStart() { m_background = Layers::Mask({"Background"}); }

// -- lanes

std::string LandManager::Add(int64_t id, CommonDefine::Team team, int arena) {
    const bool isEnemy = team == CommonDefine::Team::ENEMY;
    // Team and id make the name by which the lane is found later: an enemy with id 7 gets
    // "enemy7".
    const std::string name = (isEnemy ? "enemy" : "team") + std::to_string(id);
    const Ref<Object> original = isEnemy ? originalEnemyMoveArea : originalTeamMoveArea;
    // The name is returned even if no lane could be added, so having a name does not prove that
    // its lane exists.
    if (!original) return name;
    const Ref<Object> laneObject = Utility::InstantiateGameObject(original, Host(), {});
    laneObject->name = name;
    const Ref<VehicleMoveArea> lane = laneObject->Get<VehicleMoveArea>();
    if (lane) m_moveArea.emplace_back(&lane->Init(arena, team, !VehicleMoveArea::FOR_INTRO));
    return name;
}

void LandManager::Play() {
    for (const Ref<VehicleMoveArea>& lane : m_moveArea)
        if (lane) lane->Play();
}
Ref<VehicleMoveArea> LandManager::GetMoveArea(int index) const {
    return index < 0 || size_t(index) >= m_moveArea.size() ? Ref<VehicleMoveArea>() : m_moveArea[size_t(index)];
}
int LandManager::GetMoveAreaID(std::string_view name) const {
    const auto found = std::find_if(m_moveArea.begin(), m_moveArea.end(), [&](const Ref<VehicleMoveArea>& lane) {
        return lane && lane->Host()->name == name;
    });
    // The result is the position in the list, and 0 also stands for the first lane. Callers that
    // must tell the two apart should use GetMoveArea with the name.
    return found == m_moveArea.end() ? 0 : int(found - m_moveArea.begin());
}
Ref<VehicleMoveArea> LandManager::GetMoveArea(std::string_view name) const {
    const Ref<VehicleMoveArea> found = GetMoveArea(GetMoveAreaID(name));
    // The name is compared again because an unknown one gives index 0. With the lanes "intro" and
    // "team7", asking for "enemy9" first yields "intro", which this test rejects.
    return found && found->Host()->name == name ? found : Ref<VehicleMoveArea>();
}

// -- intro and finish points

static Ref<Object> GroupOf(const std::vector<Ref<Object>>& groups, LandManager::EPos group) {
    // A group missing from the scene's list gives null, which the helpers below turn into a count
    // of 0 or the position (0, 0, 0).
    return size_t(group) < groups.size() ? groups[size_t(group)] : Ref<Object>();
}
static int Count(const Ref<Object>& group) { return group ? group->Count() : 0; }
// In a group with 3 children, 0 to 2 give a child, while -1 and 3 give the group itself. A null
// group stays null, as its count is 0.
static Ref<Object> PointByIndex(const Ref<Object>& group, int index) {
    return index >= 0 && index < Count(group) ? group->Child(index) : group;
}
static Vector3 PositionOf(const Ref<Object>& point) { return point ? point->Position() : Vector3(); }

Vector3 LandManager::GetIntroPos(EPos group, int index) const {
    // Raising -1 to 0 selects the first child; a group without children still gives itself.
    return PositionOf(PointByIndex(GroupOf(introPoints, group), std::max(index, 0)));
}
Ref<Object> LandManager::GetIntroTransform(EPos group, int index) const {
    const Ref<Object> point = PointByIndex(GroupOf(introPoints, group), std::max(index, 0));
    // A missing group gives the manager's own object, so callers get an object to attach to,
    // whereas GetIntroPos gives the zero position.
    return point ? point : Ref<Object>(Host());
}
int LandManager::GetIntroPosCount(EPos group) const { return Count(GroupOf(introPoints, group)); }
Vector3 LandManager::GetFinPosition(EPos group, int index) const {
    return PositionOf(PointByIndex(GroupOf(finishPoints, group), index));
}
Ref<Object> LandManager::GetFinTransform(EPos group, int index) const {
    const Ref<Object> point = PointByIndex(GroupOf(finishPoints, group), index);
    return point ? point : Ref<Object>(Host());
}
int LandManager::GetFinPositionCount(EPos group) const { return Count(GroupOf(finishPoints, group)); }

// -- ground

std::optional<LandManager::Ground> LandManager::FindGroundBelow(Vector3 from, float distance) const {
    if (!m_background) return {};
    // Colliders outside the background layers are ignored, so an object on another layer does not
    // hide the ground below it.
    const std::optional<Hit> hit = Physics::CastFirst(Probe::Point(from), {0, -1, 0}, distance, m_background);
    if (!hit) return {};
    return Ground{hit->point, hit->normal, hit->collider->Host()};
}
// Reaches ten times as far as RayHitObject: from 5000 units up this finds the ground, while
// RayHitObject returns null.
std::optional<LandManager::Ground> LandManager::RayHitPos(Vector3 from) const { return FindGroundBelow(from, 10000); }
Ref<Object> LandManager::RayHitObject(Vector3 from) const {
    const std::optional<Ground> ground = FindGroundBelow(from, 1000);
    return ground ? ground->object : Ref<Object>();
}
