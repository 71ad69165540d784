/*
 * Registers LandManager as a component and defines its members. Lanes can be asked for by index or
 * by name through two overloads.
 */
#include "game/vehicle/land_manager.h"

COMPONENT(LandManager, Component)

std::string LandManager::Add(int64_t, CommonDefine::Team, int) { return {}; }
// Zero is the id that stands for an unknown lane.
int LandManager::GetMoveAreaID(std::string_view) const { return {}; }
Ref<VehicleMoveArea> LandManager::GetMoveArea(int) const { return {}; }
Ref<VehicleMoveArea> LandManager::GetMoveArea(std::string_view) const { return {}; }
void LandManager::Play() {}
Vector3 LandManager::GetIntroPos(EPos, int) const { return {}; }
Vector3 LandManager::GetFinPosition(EPos, int) const { return {}; }
// Empty braces make an empty optional here, not a Ground filled with zeros.
std::optional<LandManager::Ground> LandManager::RayHitPos(Vector3) const { return {}; }
Ref<Object> LandManager::GetDustEffect(CommonDefine::eMapMaterialDustEffect, Vector3, Ref<Object>,
                                       CommonDefine::eLandDustType) {
    return {};
}
