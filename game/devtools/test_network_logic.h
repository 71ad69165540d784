// Simulates three vehicles on each side with nothing but the driving model, for watching and tuning lanes, rushes,
// dodges and knockbacks.
#pragma once
#include <memory>
#include <vector>

#include "game/battle/vehicle/model/vehicle.h"
#include "game/foundation/mono_singleton.h"

class TestNetworkLogic : public MonoSingleton<TestNetworkLogic> {
public:
    using CVehicle = Quelto::Vehicle::CVehicle;
    using CVector = Quelto::Vehicle::CVector;
    using EMoveType = Quelto::Vehicle::EMoveType;
    struct TestVehicle {
        bool IsRush = false;
        int64_t PID = 0, TargetPID = 0;
        CVehicle Vehicle;
        EMoveType MoveType = EMoveType::None;  // Sync: drives to the position given to PlayMoveSync
        float DirectionAngle = 0;              // degrees from the lane's direction
        TestVehicle(int64_t pid, ETeam team) : PID(pid), Vehicle(team) {}
    };

    Ref<Object> Boom;  // where the explosion happens
    float Radius = 100, RushAngleRange = 60, TotalTime = 120;
    FIELDS(Boom, Radius, RushAngleRange, TotalTime)
    OPERATIONS(PlayBoom, SwitchRush)

    std::vector<std::shared_ptr<TestVehicle>> m_totalVehicle, m_teamVehicle, m_enemyVehicle;

    CVehicle* FindVehicle(int64_t PID) const;
    CVehicle* FindRushTarget(const CVehicle& vehicle, float angleRange) const;
    static bool IgnoreDodge(EMoveType type);
    void PlayBoom();
    void PlaySplash(CVector center, float radius);
    void SwitchRush();  // switches IsRush of each vehicle; rushing vehicles return to their lanes

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    void AddVehicle(int64_t pid, ETeam team, float laneX);  // laneX: 0 to 1 across the lane
    static void EndRush(CVehicle& vehicle);
    void UpdateRush(CVehicle& vehicle) const;
    void Dodge(CVehicle& vehicle) const;
};
