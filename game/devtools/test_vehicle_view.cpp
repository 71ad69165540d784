/*
 * Copies the position and direction of the vehicle with this PID late in each frame; while there
 * is no such vehicle, the object stays where it is.
 */
#include "game/devtools/test_vehicle_view.h"

#include "game/devtools/test_network_logic.h"
#include "game/devtools/test_network_login_ex.h"

COMPONENT(TestVehicleView, Component)

void TestVehicleView::OnLateFrame() {
    const auto* vehicle = TestNetworkLogic::Instance().FindVehicle(PID);
    if (!vehicle) return;
    Host()->SetPosition(TestNetworkLoginEx::ToVector3(vehicle->Position));
    Host()->SetRotation(LookRotation(TestNetworkLoginEx::ToVector3(vehicle->Direction)));
}
