/*
 * Drives the vehicle model in fixed time steps and checks where lanes and vehicles end up.
 * TestVehicle starts a vehicle on its lane; a test then usually overrides the position, chooses a
 * move and calls Run, which repeats Update. Team A's lane lies at negative Z and team B's at
 * positive Z, and both teams face the middle. Since Run passes a constant time of 120, the lane
 * stays between 180 and 300 from the middle, and the expected positions rely on that.
 */
#include "game/battle/vehicle/model/vehicle.h"

#include <gtest/gtest.h>

#include <memory>

using namespace Quelto::Vehicle;

namespace {
struct TestVehicle : CVehicle {
    explicit TestVehicle(ETeam team) : CVehicle(team) {
        // A fixed seed makes the random choices repeatable. It is set before the lane starts, and
        // the position and direction are read from the lane after that.
        Random::Seed(5);
        MoveLogic.Play(0.5f, 1);
        Position = MoveLogic.CurrentPosition();
        Direction = MoveLogic.DirectionOriginal();
    }
    void Run(float seconds) {
        // The margin of 0.01 absorbs rounding in the sum: without it, Run(1) could take a 21st
        // step if twenty additions of 0.05 came out just below 1.
        for (float elapsed = 0; elapsed < seconds - 0.01f; elapsed += 0.05f) Update(120, 0.05f);
    }
};
}  // namespace

TEST(SimulatedLane, MovesTowardsTheOtherTeamAsTimeRunsOut) {
    for (const auto& [team, sign] : {std::pair(ETeam::A, -1.0f), std::pair(ETeam::B, 1.0f)}) {
        CVehicleMoveLogic lane;
        lane.Initialize(team);
        struct Case {
            float time, z, near, far;
        };
        // The near and far values are offsets from z: at 120 the lane reaches from 240 - 60 = 180
        // to 240 + 60 = 300. A time of 500 gives the same lane as 120, and a negative time is
        // accepted too. For team A everything is mirrored by the sign.
        for (const Case& test : {Case{95, 195, -60, 60}, Case{120, 240, -60, 60}, Case{500, 240, -60, 60},
                                 Case{-5, 70, -60, 40}, Case{60, 125, -100, 65}}) {
            float z = 0, near = 0, far = 0;
            lane.GetZ(test.time, z, near, far);
            EXPECT_NEAR(z, sign * test.z, 1e-3f) << test.time;
            EXPECT_NEAR(near, sign * test.near, 1e-3f) << test.time;
            EXPECT_NEAR(far, sign * test.far, 1e-3f) << test.time;
        }
        lane.Play(0.5f, 1);
        lane.Update(120, 0.1f);
        // Near and Far are positions on the track, not offsets, and their Y holds the distance
        // along the world's Z axis.
        EXPECT_EQ(lane.Near().Y, sign * 180);
        EXPECT_EQ(lane.Far().Y, sign * 300);
        EXPECT_EQ(lane.DirectionOriginal().Z, -sign);
        EXPECT_TRUE(lane.Inside({0, 0, sign * 200}));
        EXPECT_FALSE(lane.Inside({0, 0, -sign * 200}));
    }
}

TEST(SimulatedVehicle, WandersInsideItsLane) {
    TestVehicle vehicle(ETeam::A);
    vehicle.PlayMove();
    const CVector startPosition = vehicle.Position;
    for (int i = 0; i < 100; ++i) {
        vehicle.Run(1);
        EXPECT_LE(CMath::Abs(vehicle.Position.X), 180.01f);
        // The limits are the lane's edges for team A, -180 and -300, with 0.1 of tolerance.
        EXPECT_TRUE(vehicle.Position.Z <= -179.9f && vehicle.Position.Z >= -300.1f) << vehicle.Position.Z;
    }
    EXPECT_GT(CVector::Distance(startPosition, vehicle.Position), 1);
}

TEST(SimulatedVehicle, GivesWayToOthersEvenWhileAiming) {
    TestVehicle vehicle(ETeam::A);
    vehicle.Position = {0, 0, -240};
    vehicle.PlayMoveDodge({0, 0, -230});  // another vehicle is straight ahead: dodges back and to the right
    vehicle.Run(2.2f);
    // The dodge leads 24 units to the side and 24 back: from (0, -240) to (24, -264).
    EXPECT_NEAR(vehicle.Position.X, 24, 1.5f);
    EXPECT_NEAR(vehicle.Position.Z, -264, 1.5f);
    EXPECT_EQ(vehicle.MoveType, EMoveType::Dodge);

    TestVehicle aimingVehicle(ETeam::A);
    aimingVehicle.Position = {0, 0, -240};
    // Aiming has to start before the dodge is requested. The vehicle then keeps its Aiming type
    // but still takes over a new position, here straight back from -240 to -264.
    aimingVehicle.PlayAiming();
    aimingVehicle.PlayMoveDodge({10, 0, -230});
    EXPECT_EQ(aimingVehicle.MoveType, EMoveType::Aiming);
    EXPECT_EQ(aimingVehicle.Movement.NewPosition.X, 0);
    EXPECT_EQ(aimingVehicle.Movement.NewPosition.Z, -264);
}

TEST(SimulatedVehicle, RushesUpToItsTargetAndFollowsIt) {
    TestVehicle vehicle(ETeam::A), other(ETeam::B);
    vehicle.Position = {0, 0, -200};
    other.Position = {0, 0, 200};
    vehicle.PlayMoveTracking(&other);
    // The two start 400 apart. The vehicle must close in but halt 50 to 60 units short of its
    // target instead of driving into it.
    vehicle.Run(30);
    EXPECT_LE(CVector::Distance(vehicle.Position, other.Position), 60);
    EXPECT_GE(CVector::Distance(vehicle.Position, other.Position), 50);
    const CVector stopPosition = vehicle.Position;
    // Once it is close enough it stands still, until the target moves away and the chase resumes.
    vehicle.Run(1);
    EXPECT_EQ(vehicle.Position.Z, stopPosition.Z);
    other.Position.Z = 300;
    vehicle.Run(20);
    EXPECT_LE(CVector::Distance(vehicle.Position, other.Position), 60);
    vehicle.ChangeMove(EMoveType::Knockback);  // only sets MoveType, since a knockback needs arguments
    EXPECT_EQ(vehicle.MoveType, EMoveType::Knockback);
}

TEST(SimulatedVehicle, RushesOnlyAtTargetsAhead) {
    TestVehicle vehicle(ETeam::A);
    vehicle.Position = {};
    struct Case {
        CVector at;
        float range;
        bool canRush;
    };
    // The range is the full width of the view, half to each side. The point (50, 100) lies about
    // 26.6 degrees off the vehicle's direction: inside 60 / 2 = 30, but outside 40 / 2 = 20. A
    // target straight behind is refused even with 360.
    for (const Case& test : {Case{{0, 0, 100}, 1, true}, Case{{0, 0, -100}, 360, false}, Case{{50, 0, 100}, 60, true},
                             Case{{50, 0, 100}, 40, false}})
        EXPECT_EQ(vehicle.IsPossibleRush(test.at, test.range), test.canRush) << test.at.ToDebug();
}

TEST(SimulatedVehicle, KnockbackStopsAtTheFarEdgeOfItsLane) {
    TestVehicle vehicle(ETeam::A);
    vehicle.Position = {0, 0, -280};
    // Only 20 units are left between -280 and the edge at -300, so the push has to be cut short
    // there.
    vehicle.PlayMoveKnockback({0, 0, -5}, 60);
    vehicle.Run(0.25f);
    EXPECT_NEAR(vehicle.Position.Z, -300, 0.01f);
}

TEST(SimulatedVehicle, RespawnsAtTheFarEdgeAndWaits) {
    TestVehicle vehicle(ETeam::B);
    vehicle.ChangeMove(EMoveType::Respawn);
    // Read after ChangeMove, because the respawn itself puts the vehicle on the far edge.
    const CVector startPosition = vehicle.Position;
    EXPECT_EQ(startPosition.Z, 300);
    vehicle.Run(2);
    EXPECT_EQ(vehicle.Position.X, startPosition.X);
    // The wait is over at some point between two and four seconds after the respawn.
    vehicle.Run(2);
    EXPECT_GT(CVector::Distance(startPosition, vehicle.Position), 1);
}

TEST(SimulatedVehicle, BacksAwayWhileItsShieldIsRaised) {
    TestVehicle vehicle(ETeam::A);
    vehicle.Position = {0, 0, -200};
    vehicle.ChangeMove(EMoveType::Shield);
    vehicle.Run(4);
    EXPECT_LT(vehicle.Position.Z, -215);
    EXPECT_GE(vehicle.Position.Z, -300.01f);
}

TEST(SimulatedVehicle, GlidesToTheReportedPosition) {
    TestVehicle vehicle(ETeam::A);
    vehicle.Position = {0, 3, -200};
    vehicle.PlayMoveSync({50, 0, -220});
    for (int i = 0; i < 200; ++i) vehicle.UpdateSync(0.05f);
    EXPECT_NEAR(vehicle.Position.X, 50, 0.1f);
    // The height of 3 is kept although the reported position has 0: syncing moves the vehicle
    // along the ground.
    EXPECT_EQ(vehicle.Position.Y, 3);
}
