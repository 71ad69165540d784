/*
 * Registers VehicleMoveArea as a component and defines its members; the three position and
 * direction queries are const and return their vectors by value.
 */
#include "game/vehicle/vehicle_move_area.h"

COMPONENT(VehicleMoveArea, Component)

void VehicleMoveArea::Init(int, CommonDefine::Team, bool) {}
void VehicleMoveArea::Play() {}
void VehicleMoveArea::SetPosX(float) {}
Vector3 VehicleMoveArea::DirectionOriginal() const { return {}; }
Vector3 VehicleMoveArea::GetPosition(bool) const { return {}; }
Vector3 VehicleMoveArea::GetFarPosition3D(float) const { return {}; }
