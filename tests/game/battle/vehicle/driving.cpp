// How vehicles move, and what they report to the server.
#include <algorithm>

#include "core/flag.h"
#include "game/battle/vehicle/area_object.h"
#include "race_world.h"
#include "tests/game/items.h"
#include "tests/game/look.h"
#include "world/clip.h"

using CommonDefine::Team;
using Level = VehicleObject::eLevel;

namespace {
// The tolerance limits the straight-line distance, so errors on the three axes count together
// rather than one by one.
void ExpectNear(Vector3 a, Vector3 b, float tolerance = 0.1f) {
    EXPECT_LT(length(a - b), tolerance) << testing::PrintToString(a) << " must be near " << testing::PrintToString(b);
}
}  // namespace

TEST(Driving, VehiclesStayInTheirLanesAndGiveWay) {
    RaceWorld race;
    std::vector<VehicleObject*> vehicles;
    // One own vehicle, two teammates and three enemies. The ID grows with the number of vehicles
    // already added, so the six get six consecutive IDs starting at BUGGY.
    for (const Team team : {Team::USER, Team::TEAM, Team::TEAM, Team::ENEMY, Team::ENEMY, Team::ENEMY}) {
        vehicles.push_back(&race.Add(team, BUGGY + int32_t(vehicles.size())));
        vehicles.back()->PlayMove();
    }
    race.land->Play();
    std::vector<Vector3> startPositions;
    for (VehicleObject* vehicle : vehicles) startPositions.push_back(vehicle->CurrPos());
    bool hasDodged = false;
    // The clock is set by hand and the world then runs for the same half second, so the countdown
    // and the simulated time stay in step over 240 rounds. The lanes derive their depth from
    // GameTime, so without this line they would not move closer.
    for (float secondsLeft = 120; secondsLeft > 0; secondsLeft -= 0.5f) {
        race.battle->GameTime = secondsLeft;
        race.Run(0.5f);
        for (VehicleObject* vehicle : vehicles) {
            // The mode is sampled twice per simulated second, so a dodge counts if it is in
            // progress at one of these moments.
            hasDodged |= vehicle->MoveLevel == Level::Dodge;
            // A vehicle that gives way may leave its lane for a moment.
            const float depth = vehicle->CurrPos().z * (vehicle->IsEnemy() ? 1 : -1);
            // Enemies drive at positive z and the own team at negative z, so the sign makes the
            // depth positive in a vehicle's own half. A depth above 5 keeps it from crossing the
            // middle, and 205 lies 5 units beyond the outermost edge of a lane.
            EXPECT_TRUE(depth > 5 && depth < 205) << vehicle->AreaName << " " << depth << " at " << secondsLeft;
            EXPECT_LT(std::abs(vehicle->CurrPos().x), 230) << vehicle->AreaName;
            EXPECT_NEAR(vehicle->CurrPos().y, 0, 0.1f);
        }
    }
    EXPECT_TRUE(hasDodged);
    for (size_t i = 0; i < vehicles.size(); ++i) {
        EXPECT_GT(length(vehicles[i]->CurrPos() - startPositions[i]), 5) << i;
        // In its last seconds a lane spans depths from 60 to 120, so 125 leaves 5 units of slack.
        // At the beginning the nearest edge was at 140, so a vehicle that kept its old depth would
        // fail here.
        EXPECT_LT(std::abs(vehicles[i]->CurrPos().z), 125) << i;  // the teams have come nearer
    }
}

TEST(Driving, VehicleThatGivesWayStaysInTheArena) {
    RaceWorld race;
    VehicleObject& ownVehicle = race.Add(Team::USER, BUGGY);
    // This is 5 units short of the limit at x = 200, so even a small move to the right would cross
    // it.
    ownVehicle.SetPos({195, 0, -150});
    for (int step = 0; step < 5; ++step) {
        // The point is taken afresh from the current position, so it lies one unit to the left of
        // the vehicle in each of the five rounds, even after the vehicle has reached the limit.
        ownVehicle.PlayMoveDodge(ownVehicle.CurrPos() - Vector3(1, 0, 0), 1);
        race.Run(0.5f);
        EXPECT_LE(ownVehicle.CurrPos().x, 200);
    }
}

TEST(Driving, OwnVehicleReportsItsPositionOncePerInterval) {
    // On side B the reported Z has the opposite sign of the local one, because each player sees
    // the own team at negative z. A local z of -170 is reported as 170 there.
    for (const auto& [side, sign] : {std::pair(ETeam::A, 1.0f), std::pair(ETeam::B, -1.0f)}) {
        RaceWorld race;
        VehicleObject& ownVehicle = race.Add(Team::USER, BUGGY, side);
        ownVehicle.IsSync = true;
        ownVehicle.PlayFixed();
        race.Run(1);
        EXPECT_TRUE(race.Take<CPData_NotifySyncPos>().empty());  // no reports while it stands still
        // The move takes 2 s, so the vehicle is still under way during both counts below, which
        // cover 1.5 s in total.
        ownVehicle.PlayMoveTo(2, ownVehicle.CurrPos() + Vector3(80, 0, 0), VehicleObject::IF_ALLOWED);
        race.Run(1);
        // Taking the messages must also remove them, otherwise the count after the long frame
        // would include these ten again.
        const auto reports = race.Take<CPData_NotifySyncPos>();
        EXPECT_NEAR(double(reports.size()), 10, 1);  // one report every 0.1 s
        ASSERT_FALSE(reports.empty());
        // The last report may be up to one interval old. The move runs along x, so z is the
        // coordinate that can be compared this closely.
        EXPECT_NEAR(reports.back().Pos.Z, sign * ownVehicle.CurrPos().z, 0.01f);
        race.world->Step(0.5f);  // a long frame also sends the reports that were due in between
        EXPECT_NEAR(double(race.Take<CPData_NotifySyncPos>().size()), 5, 1);
    }
}

TEST(Vehicle, LimitsPositionMessagesIfTheirIntervalIsZero) {
    RaceWorld race;
    // The interval is configured before the vehicle is added, so that the vehicle already starts
    // with the value 0.
    RaceWorld::Configure("AbnormalConditionInterval", "0");
    VehicleObject& ownVehicle = race.Add(Team::USER);
    ownVehicle.IsSync = true;
    // The push lasts longer than the half second that is measured, so the vehicle has new
    // positions to report all the time.
    ownVehicle.PlayMoveKnockback({1, 0, 0}, 40, 1, 1, {});
    race.Run(0.5f);
    const size_t count = race.Take<CPData_NotifySyncPos>().size();
    // With an interval of zero a report is always due, so something else must bound the number.
    // The lower limit shows that reports still flow, the upper one allows about 64 per second.
    EXPECT_TRUE(count > 5 && count <= 32) << count;
}

TEST(Vehicle, StaysInTheArenaWhenKnockedAside) {
    RaceWorld race;
    VehicleObject& ownVehicle = race.Add(Team::USER);
    ownVehicle.SetPos({190, 0, -170});
    // Unlimited, this push of 60 units would end at x = 250.
    ownVehicle.PlayMoveKnockback({1, 0, 0}, 60, 0.2f, 0.3f, {});
    race.Run(0.4f);
    EXPECT_NEAR(ownVehicle.CurrPos().x, 200, 0.1f) << "the vehicle must stay where the server lets others see it";
}

TEST(Driving, OtherVehiclesGlideToTheirReportedPositions) {
    RaceWorld race;
    VehicleObject& other = race.Add(Team::ENEMY);
    other.SetPos({0, 0, 170});
    other.PlayMoveNet({100, 0, 190}, 0, 0);
    EXPECT_EQ(other.MoveLevel, Level::None);  // ignored before the fight begins
    other.IsSync = true;
    // The reported height of 50 must be dropped: the positions expected below all have y = 0.
    other.PlayMoveNet({100, 50, 190}, 0, 0);
    EXPECT_EQ(other.MoveLevel, Level::Network);
    // Ordinary driving must not replace the movement that the network controls.
    other.PlayMove();
    EXPECT_EQ(other.MoveLevel, Level::Network);
    race.world->Step(0.05f);
    // Half of the way after 0.05 s means that a glide to a reported position takes 0.1 s.
    ExpectNear(other.CurrPos(), {50, 0, 180});
    race.world->Step(0.15f);
    // After 0.2 s, twice the duration of the glide, unlimited motion would have reached x = 200.
    // The overshoot ends a quarter of the way beyond the target: 100 + 25 in x and 190 + 5 in z.
    ExpectNear(other.CurrPos(), {125, 0, 195});                        // beyond the target, after a long frame
    for (int frame = 0; frame < 20; ++frame) race.world->Step(0.25f);  // on a very slow device
    ExpectNear(other.CurrPos(), {100, 0, 190});
    // Although IsSync is set, a vehicle that belongs to another player must not send reports of
    // its own.
    EXPECT_TRUE(race.Take<CPData_NotifySyncPos>().empty());
}

TEST(Vehicle, NeverInterruptsAMoveOfHigherPriority) {
    RaceWorld race;
    VehicleObject& ownVehicle = race.Add(Team::USER);
    ownVehicle.PlayMoveTo(1, {0, 0, -170}, VehicleObject::IF_ALLOWED);
    ownVehicle.PlayMove();
    EXPECT_EQ(ownVehicle.MoveLevel, Level::MoveTo);
    // A knockback outranks MoveTo and replaces it. Its two phases of 0.2 s and 0.3 s add up to 0.5
    // s, which is why the checks follow at 0.45 s and 0.65 s.
    ownVehicle.PlayMoveKnockback({0, 0, -1}, 500, 0.2f, 0.3f, {});
    // A refused dodge returns 0 instead of its duration, so the caller can tell that nothing has
    // started.
    EXPECT_EQ(ownVehicle.PlayMoveImmediateAvoid(80, 200, 1), 0);
    bool hasArrived = false;
    // The knockback is still running, so this move is refused. Its callback must be dropped too,
    // not kept for later, which the check of hasArrived confirms after the knockback.
    ownVehicle.PlayMoveTo(1, {}, VehicleObject::IF_ALLOWED, [&] { hasArrived = true; });
    race.Run(0.45f);
    EXPECT_EQ(ownVehicle.MoveLevel, Level::Knockback);
    EXPECT_NEAR(ownVehicle.CurrPos().z, -200, 0.1f);  // stops at the outermost edge that the lane ever reaches
    race.Run(0.2f);
    EXPECT_EQ(ownVehicle.MoveLevel, Level::None);
    ownVehicle.PlayDeathVehicle(VehicleObject::DRIVER_ESCAPED);
    // Once the driver has escaped, ordinary driving has no effect and the level stays None.
    ownVehicle.PlayMove();
    EXPECT_EQ(ownVehicle.MoveLevel, Level::None);
    EXPECT_FALSE(hasArrived);
    ownVehicle.PlayMoveTo(0.5f, {40, 0, -150}, AT_ONCE, [&] { hasArrived = true; });  // AT_ONCE is never refused
    race.Run(0.6f);
    EXPECT_TRUE(hasArrived);
    ExpectNear(ownVehicle.CurrPos(), {40, 0, -150});
}

TEST(Vehicle, DodgesWithinItsLaneThenContinuesAsBefore) {
    RaceWorld race;
    VehicleObject& ownVehicle = race.Add(Team::USER);
    race.land->Play();
    race.Step();
    ownVehicle.SetPos({40, 0, -170});
    ownVehicle.PlayMoveAiming();
    // The duration is the distance divided by the speed: 80 / 200 = 0.4 s.
    const float seconds = ownVehicle.PlayMoveImmediateAvoid(80, 200, 1);
    EXPECT_NEAR(seconds, 0.4f, 0.01f);
    race.Run(0.1f);
    // At an even speed the vehicle would be at x = 20 after a quarter of the time. Being left of 0
    // means that it has already covered more than half of the 80 units.
    EXPECT_LT(ownVehicle.CurrPos().x, 0);  // a dodge is fastest at its beginning
    race.Run(0.32f);
    EXPECT_EQ(ownVehicle.MoveLevel, Level::Aiming);
    // The dodge ends at 40 - 80 = -40. The tolerance of 3 covers the short time in which the
    // vehicle has already been driving in its aiming mode again.
    EXPECT_NEAR(ownVehicle.CurrPos().x, -40, 3);
    ownVehicle.SetPos({100, 0, -170});
    ownVehicle.PlayMoveImmediateAvoid(80, 200, 2);
    // This dodge goes to the right and would end at x = 180, so its target is limited to the
    // lane's edge at 150. The target is known at once, without running the world.
    EXPECT_NEAR(ownVehicle.NewPos().x, 150, 0.01f);
}

TEST(Vehicle, DrivesWithinItsSpeedRange) {
    RaceWorld race;  // its vehicles drive 20 to 40 units per second
    VehicleObject& ownVehicle = race.Add(Team::USER);
    race.land->Play();
    ownVehicle.PlayMove();
    float maxSpeed = 0;
    for (int frame = 0; frame < 1800; ++frame) {
        const Vector3 oldPosition = ownVehicle.CurrPos();
        race.Step();
        // Speed is measured from the distance between two frames, so a single jump in position
        // would show up as a peak.
        maxSpeed = std::max(maxSpeed, length(ownVehicle.CurrPos() - oldPosition) / race.FRAME);
    }
    EXPECT_GT(maxSpeed, 22);
    EXPECT_LT(maxSpeed, 44);
}

TEST(Vehicle, ReturnsToItsLaneFastAlthoughPlayerAims) {
    RaceWorld race;
    VehicleObject &ownVehicle = race.Add(Team::USER), &other = race.Add(Team::ENEMY);
    other.PlayFixed();
    race.land->Play();
    race.Step();
    // Dragging takes the vehicle out of its lane towards the enemy. The run that follows is
    // slightly longer than the 0.5 s of the drag, so the drag is over before the return begins.
    ownVehicle.PlayMoveDragging(other.Player, 0.5f, {});
    race.Run(0.6f);
    // Measuring also advances the world, so two calls in a row cover consecutive periods: first
    // the return, then the normal driving after it.
    const auto topSpeed = [&](float seconds) {
        float maxSpeed = 0;
        for (float elapsed = 0; elapsed < seconds; elapsed += race.FRAME) {
            const Vector3 oldPosition = ownVehicle.CurrPos();
            race.Step();
            maxSpeed = std::max(maxSpeed, length(ownVehicle.CurrPos() - oldPosition) / race.FRAME);
        }
        return maxSpeed;
    };
    ownVehicle.ClearMoveLevel();
    ownVehicle.DriveOn();
    // Aiming starts after the return has begun and must not slow it down.
    ownVehicle.PlayMoveAiming();
    EXPECT_GT(topSpeed(0.6f), 100);
    EXPECT_LT(topSpeed(5), 50);
}

TEST(Driving, RushStopsInFrontOfItsTarget) {
    RaceWorld race;
    VehicleObject &ownVehicle = race.Add(Team::USER), &other = race.Add(Team::ENEMY);
    ownVehicle.SetPos({0, 0, -170});
    other.PlayFixed();
    other.SetPos({0, 0, 170});
    ownVehicle.PlayMoveRush(other.Player);
    race.Run(1.7f);
    // The rush stops 50 units before its target, at z = 120. From -170 that is a way of 290 units,
    // and half of it ends at -170 + 145 = -25.
    EXPECT_NEAR(ownVehicle.CurrPos().z, -25, 6);  // half of the way after half of the rush's 3.4 s
    race.Run(2);
    ExpectNear(ownVehicle.CurrPos(), {0, 0, 120});
    // A vehicle that has arrived keeps following its target sideways.
    other.SetPos({30, 0, 170});
    race.Run(0.1f);
    ExpectNear(ownVehicle.CurrPos(), {30, 0, 120}, 1);
    other.Player->IsDeath = true;
    // The world runs once before the target moves again, so that the rush notices the death first.
    // The new x of 90 must then be ignored.
    race.Run(0.1f);
    other.SetPos({90, 0, 170});
    race.Run(0.1f);
    EXPECT_NEAR(ownVehicle.CurrPos().x, 30, 1);
    EXPECT_EQ(ownVehicle.MoveLevel, Level::Rush);  // the vehicle has stopped, but its mode stays
}

TEST(Driving, PulledVehicleFollowsTheAttacker) {
    RaceWorld race;
    VehicleObject &ownVehicle = race.Add(Team::USER), &other = race.Add(Team::ENEMY);
    other.PlayFixed();
    other.SetPos({50, 0, 150});
    race.Step();
    int callbackCount = 0;
    // Each drag must call back once, whatever ends it. The counter goes up by one for each cause
    // below: the time is over, the attacker is running, is dead, or no longer exists.
    ownVehicle.PlayMoveDragging(other.Player, 2, [&] { ++callbackCount; });
    race.Run(1.9f);
    EXPECT_EQ(callbackCount, 0);
    // The pulled vehicle stops PULL_DISTANCE in front of the attacker, on its own side, and takes
    // over the attacker's x.
    ExpectNear(ownVehicle.CurrPos(), {50, 0, 150 - CommonDefine::PULL_DISTANCE}, 1);
    race.Run(0.2f);
    EXPECT_EQ(callbackCount, 1);
    EXPECT_EQ(ownVehicle.MoveLevel, Level::None);
    ownVehicle.PlayMoveDragging(other.Player, 2, [&] { ++callbackCount; });
    other.Player->IsRunning = true;
    race.Run(0.1f);
    EXPECT_EQ(callbackCount, 2);
    other.Player->IsRunning = false;
    ownVehicle.PlayMoveDragging(other.Player, 2, [&] { ++callbackCount; });
    other.Player->IsDeath = true;
    race.Run(0.1f);
    EXPECT_EQ(callbackCount, 3) << "a wreck must end the dragging";
    other.Player->IsDeath = false;
    ownVehicle.PlayMoveDragging(other.Player, 2, [&] { ++callbackCount; });
    race.Run(0.5f);
    // A living attacker that does not run lets the drag go on, so the previous two ends did come
    // from the flags.
    EXPECT_EQ(callbackCount, 3);
    // The drag still refers to the attacker when its object disappears. It has to end in the same
    // orderly way, with its callback and with the level None.
    other.Player->Host()->Destroy();
    race.Run(0.1f);
    EXPECT_EQ(callbackCount, 4);
    EXPECT_EQ(ownVehicle.MoveLevel, Level::None);
}

TEST(Vehicle, TurnsItsSideToTheCamera) {
    RaceWorld race;
    VehicleObject& other = race.Add(Team::ENEMY);
    other.SetPos({0, 0, 170});
    race.camera->SetPosition({0, 22, -170});
    race.Step();
    ExpectNear(other.Player->Host()->Right(), {-1, 0, 0});  // the model's front, its -x side, points to the right
    race.camera->SetPosition({340, 22, 170});
    race.Step();
    // Seen from x = 340, the viewer's right is +z. The front is the -x side, so Right() has to
    // point to -z.
    ExpectNear(other.Player->Host()->Right(), {0, 0, -1}, 0.2f);
}
