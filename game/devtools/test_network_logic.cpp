/*
 * Moves a small set of vehicles through their lanes and lets them react to each other. OnStart
 * fills the lists; OnFrame then handles each vehicle in turn: rush, movement, heading, dodge. The
 * team lists share their entries with m_totalVehicle, so a change made through one list shows in
 * the other. Rush targets are plain pointers into these entries, which therefore must outlive any
 * rush.
 */
#include "game/devtools/test_network_logic.h"

#include "game/devtools/test_network_login_ex.h"

COMPONENT(TestNetworkLogic, Component)

void TestNetworkLogic::OnStart() {
    constexpr float LANE_X_VALUES[] = {0.25f, 0.5f, 0.75f};
    // The list's size before each addition serves as the ID: team A gets 0 to 2, team B 3 to 5.
    for (const ETeam team : {ETeam::A, ETeam::B})
        for (const float point : LANE_X_VALUES) AddVehicle(int64_t(m_totalVehicle.size()), team, point);
}

void TestNetworkLogic::AddVehicle(int64_t pid, ETeam team, float laneX) {
    const auto testVehicle = std::make_shared<TestVehicle>(pid, team);
    CVehicle& vehicle = testVehicle->Vehicle;
    // Play comes first, because the starting position and direction are read from MoveLogic.
    vehicle.MoveLogic.Play(laneX, 1);
    vehicle.Position = vehicle.MoveLogic.CurrentPosition();
    vehicle.Direction = vehicle.MoveLogic.DirectionOriginal();
    vehicle.PlayMove();
    m_totalVehicle.push_back(testVehicle);
    (team == ETeam::A ? m_teamVehicle : m_enemyVehicle).push_back(testVehicle);
}

void TestNetworkLogic::OnFrame() {
    const float seconds = WorldClock().delta;
    for (const auto& entry : m_totalVehicle) {
        CVehicle& vehicle = entry->Vehicle;
        if (entry->IsRush) UpdateRush(vehicle);
        // This is the entry's own MoveType, not the vehicle's. A synced vehicle skips lane
        // movement, heading and dodging, but a rush is still updated.
        if (entry->MoveType == EMoveType::Sync) {
            vehicle.UpdateSync(seconds);
            continue;
        }
        vehicle.Update(TotalTime, seconds);
        // Starts from the lane's direction on each frame, so an angle of 10 stays 10 degrees and
        // doesn't add up.
        vehicle.Direction = vehicle.MoveLogic.DirectionOriginal().Rotate(entry->DirectionAngle);
        Dodge(vehicle);
    }
}

void TestNetworkLogic::EndRush(CVehicle& vehicle) {
    constexpr float RETURN_SECONDS = 3;
    vehicle.PlayMoveReturn(RETURN_SECONDS);
    vehicle.Target = nullptr;
}

void TestNetworkLogic::UpdateRush(CVehicle& vehicle) const {
    // A vehicle with a target gives up once the target is out of reach, unless it is already
    // returning. One without a target looks for it, and starts only if the rush is possible.
    if (vehicle.Target) {
        if (vehicle.MoveType != EMoveType::Return && !vehicle.IsPossibleRush(vehicle.Target->Position, RushAngleRange))
            EndRush(vehicle);
    } else if (vehicle.MoveType != EMoveType::Tracking) {
        CVehicle* const target = FindRushTarget(vehicle, RushAngleRange);
        if (!target || !vehicle.IsPossibleRush(target->Position, RushAngleRange)) return;
        vehicle.PlayMoveTracking(target);
        vehicle.Target = target;
    }
}

void TestNetworkLogic::Dodge(CVehicle& vehicle) const {
    // The type is tested again for each neighbour, since a dodge started in this loop may have
    // changed it.
    for (const auto& other : m_totalVehicle)
        if (&other->Vehicle != &vehicle && !IgnoreDodge(vehicle.MoveType) && vehicle.Intersection(other->Vehicle))
            vehicle.PlayMoveDodge(other->Vehicle.Position);
}

TestNetworkLogic::CVehicle* TestNetworkLogic::FindVehicle(int64_t PID) const {
    for (const auto& entry : m_totalVehicle)
        if (entry->PID == PID) return &entry->Vehicle;
    return nullptr;
}

// Compares angles, not distances, and leaves the range to the caller. Of equal angles the later
// entry wins: 20, 5, 5 gives the third. Null if the other side is empty.
TestNetworkLogic::CVehicle* TestNetworkLogic::FindRushTarget(const CVehicle& vehicle, float) const {
    CVehicle* nearestVehicle = nullptr;
    for (const auto& entry : vehicle.Team == ETeam::A ? m_enemyVehicle : m_teamVehicle)
        if (!nearestVehicle || vehicle.GetAngle(entry->Vehicle.Position) <= vehicle.GetAngle(nearestVehicle->Position))
            nearestVehicle = &entry->Vehicle;
    return nearestVehicle;
}

bool TestNetworkLogic::IgnoreDodge(EMoveType type) {
    switch (type) {
        case EMoveType::Aiming:
        case EMoveType::Tracking:
        case EMoveType::Dragging:
        case EMoveType::Return:
        case EMoveType::Knockback:
        case EMoveType::Shield: return true;
        default: return false;
    }
}

void TestNetworkLogic::PlayBoom() {
    if (Boom) PlaySplash(TestNetworkLoginEx::ToCVector(Boom->Position()), Radius);
}

void TestNetworkLogic::PlaySplash(CVector center, float radius) {
    constexpr float KNOCKBACK_DISTANCE = 60;
    // Hits both sides. The push points away from the centre: a vehicle at x 30 and a centre at x
    // 10 give +20 along x.
    for (const auto& entry : m_totalVehicle)
        if (entry->Vehicle.Intersection(center, radius))
            entry->Vehicle.PlayMoveKnockback(entry->Vehicle.Position - center, KNOCKBACK_DISTANCE);
}

void TestNetworkLogic::SwitchRush() {
    for (const auto& entry : m_totalVehicle) {
        entry->IsRush = !entry->IsRush;
        // UpdateRush no longer runs for this vehicle, so its current rush must be ended here.
        if (!entry->IsRush && entry->Vehicle.Target) EndRush(entry->Vehicle);
    }
}
