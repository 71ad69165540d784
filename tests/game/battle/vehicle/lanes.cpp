// Lanes, and the ground below them.
#include <cmath>
#include <optional>
#include <vector>

#include "race_world.h"

using CommonDefine::Team;

namespace {
// Both ends of the tolerance are fixed here, since lanes are computed directly and do not need the
// slack of a moving vehicle.
void ExpectNear(Vector3 a, Vector3 b) {
    EXPECT_LT(length(a - b), 0.05f) << testing::PrintToString(a) << " must be near " << testing::PrintToString(b);
}
}  // namespace

TEST(Lanes, MoveCloserTogetherAsTimeRunsOut) {
    RaceWorld race;
    // The own team's lane lies at negative z and the enemy's at positive z, so one table of depths
    // serves both.
    for (const auto& [team, sign] : {std::pair(Team::USER, -1.0f), std::pair(Team::ENEMY, 1.0f)}) {
        VehicleMoveArea& lane = *race.land->GetMoveArea(race.land->Add(int(team) + 50, team, 101));
        lane.Play();
        struct Case {
            float secondsLeft, near, far;
        };
        // Between 75 s and 60 s the near edge slides from 140 to 100, so halfway, at 67.5 s, it is
        // at 120. The far edge stays 60 units behind it. After the time has run out, at -3, the
        // last depth remains.
        for (const Case& test : {Case{120, 140, 200}, Case{75, 140, 200}, Case{67.5f, 120, 180}, Case{60, 100, 160},
                                 Case{10, 60, 120}, Case{-3, 60, 120}}) {
            race.battle->GameTime = test.secondsLeft;
            race.Step();
            // The edges are two-dimensional: their y is the z of the world.
            EXPECT_NEAR(lane.near.y, sign * test.near, 0.01f) << test.secondsLeft;
            EXPECT_NEAR(lane.far.y, sign * test.far, 0.01f) << test.secondsLeft;
            EXPECT_EQ(lane.near.x, 150);
            EXPECT_EQ(lane.far.x, -150);
        }
        // A lane faces the opposing team, so the direction has the opposite sign of the lane's own
        // z.
        ExpectNear(lane.DirectionOriginal(), {0, 0, -sign});
    }
}

TEST(Lanes, MoveGraduallyBetweenTheTimesInTheTable) {
    RaceWorld race;
    VehicleMoveArea& lane = *Object::Create("lane")->Add<VehicleMoveArea>();
    // GetZ returns its three results through references, and this helper passes on the first one.
    const auto depth = [&](float secondsLeft) {
        float z = 0, near = 0, far = 0;
        lane.GetZ(secondsLeft, z, near, far);
        return z;
    };
    EXPECT_EQ(depth(100), -300);
    // A new lane's steps are in reverse order, so it jumps to the next depth instead of sliding. DefaultSteps fixes it.
    EXPECT_EQ(depth(77.5f), -160);
    EXPECT_EQ(depth(500), -20);
    lane.sign = 1;
    lane.DefaultSteps();
    // Halfway between two steps the depth is their mean: (-300 - 160) / 2 = -230.
    EXPECT_NEAR(depth(77.5f), -230, 0.01f);
}

TEST(Lanes, ReturnOnlyPositionsInsideThem) {
    RaceWorld race;
    VehicleMoveArea& lane = *race.land->GetMoveArea(race.land->Add(9, Team::ENEMY, 101));
    // These values are set before Play, so that they apply from the first frame.
    lane.range = {30, 500};
    lane.movingCycle = 0.5f;
    lane.Play();
    // The starting values lie far outside the possible range, so the first frame replaces both.
    Vector2 minPosition(9999), maxPosition(-9999);
    for (int i = 0; i < 2000; ++i) {
        race.Step();
        const Vector3 at = lane.GetPosition();
        EXPECT_TRUE(std::abs(at.x) <= 150 && at.z >= 140 && at.z <= 200) << at.x << " " << at.z;
        minPosition = glm::min(minPosition, Vector2(lane.currPointX, lane.currPointY));
        maxPosition = glm::max(maxPosition, Vector2(lane.currPointX, lane.currPointY));
    }
    EXPECT_TRUE(lane.IsCycle);
    // The current point is stored as a fraction of the lane's width and depth. The exact
    // comparison with 0 and 1 shows that the point reaches both ends without ever passing them.
    EXPECT_EQ(minPosition, Vector2(0));
    EXPECT_EQ(maxPosition, Vector2(1));
}

TEST(Lanes, WithoutWidthOrDepthGiveFinitePositions) {
    RaceWorld race;
    VehicleMoveArea& lane = *Object::Create("lane")->Add<VehicleMoveArea>();
    lane.near = lane.far = {};
    lane.SetPosX(10);
    // Dividing by a width of zero would give no usable fraction, so the middle is used instead.
    EXPECT_EQ(lane.currPointX, 0.5f);
    EXPECT_FALSE(lane.Inside({5, 0, 5}));
    Vector3 a{0, 0, 10}, b{0, 0, -10};
    lane.Clamp(a, b);
    // Both ends of the lane are at 0, so the line shrinks to that single point.
    ExpectNear(a, {});
}

TEST(Lanes, ShortenALineToThePartInsideThem) {
    RaceWorld race;
    VehicleMoveArea& lane = *race.land->GetMoveArea(race.land->Add(9, Team::USER, 101));
    Vector3 a{10, 3, 1000}, b{10, 4, -1000};
    lane.Clamp(a, b);
    // Both ends lay outside and are moved to the lane's near and far edge. They keep their order,
    // so the line still runs in the same direction, and their heights of 3 and 4 are untouched.
    ExpectNear(a, {10, 3, -140});
    ExpectNear(b, {10, 4, -200});
    a = {2000, 0, 100}, b = {-2000, 0, 100};  // this line misses the lane, so only its x values are limited
    lane.Clamp(a, b);
    ExpectNear(a, {150, 0, 100});
    ExpectNear(b, {-150, 0, 100});
}

TEST(Land, ReturnsStartPositionsAndTheGroundBelowAPoint) {
    RaceWorld race;
    using enum LandManager::EPos;
    LandManager& land = *race.land;
    ExpectNear(land.GetIntroPos(Enemy, -1), {0, 0, 170});
    ExpectNear(land.GetIntroPos(LandManager::EPos::Team, 2), {70, 0, -145});
    // A zero vector stands for a position that does not exist, here for the camera and below for
    // an index beyond the list.
    ExpectNear(land.GetIntroPos(Camera, 0), {});
    ExpectNear(land.GetFinPosition(Enemy, 1), {60, -113, 80});
    ExpectNear(land.GetFinPosition(Enemy, 9), {});
    ExpectNear(land.GetFinPosition(Camera, 0), {-45, 24, -265});
    // The ID 0 means that there is no such lane, and a lookup without a match returns null.
    EXPECT_EQ(land.GetMoveAreaID("nobody"), 0);
    EXPECT_FALSE(land.GetMoveArea("nobody"));
    EXPECT_FALSE(land.GetMoveArea(99));

    const std::optional<LandManager::Ground> ground = land.RayHitPos({20, 500, 30});
    ASSERT_TRUE(ground);
    ExpectNear(ground->point, {20, 0, 30});
    EXPECT_EQ(ground->object->tag, "BG_Sand");
    // The search goes downwards, so a point below the ground finds nothing.
    EXPECT_FALSE(land.RayHitPos({20, -50, 30}));
    EXPECT_FALSE(land.RayHitObject({20, 2000, 30}));  // the ground is too far below
}

TEST(Land, ReusesItsDustEffects) {
    RaceWorld race;
    using CommonDefine::eMapMaterialDustEffect;
    const auto sand = eMapMaterialDustEffect::SAND;
    EXPECT_EQ(race.land->Materials.size(), 3u);
    EXPECT_FALSE(race.land->GetDust(eMapMaterialDustEffect::WATER, {}, {}));  // this arena has no water
    std::vector<Ref<Object>> dustObjects;
    float seconds = 0;
    // No time passes between the calls, so none of the effects is free again and the pool has to
    // grow to eight. The last argument receives how long the effect lasts.
    for (int i = 0; i < 8; ++i) dustObjects.push_back(race.land->GetHitDust(sand, {float(i), 0, 0}, {}, &seconds));
    EXPECT_GT(seconds, 1);
    ExpectNear(dustObjects[7]->Position(), {7, 0, 0});
    race.Run(seconds + 0.1f);
    EXPECT_FALSE(dustObjects[7]->IsActive());
    // The effects that have ended stay in the pool, switched off, ready for the next hit.
    EXPECT_EQ(race.land->Materials[0].HitPools.size(), 8u);
    const auto dino = VehicleParts::VehicleType::Dino;
    // The sound depends on the vehicle as well as on the ground: on sand this type gets the
    // asphalt sound, while the helicopter gets the one for sand.
    EXPECT_EQ(race.land->GetAudio(sand, dino)->name, "Sounds/SE_MAP_DINO_ASPHALT");
    EXPECT_EQ(race.land->GetAudio(sand, VehicleParts::VehicleType::Heli)->name, "Sounds/SE_MAP_SAND");
}

TEST(CollisionTypes, DependOnTheObjectsNameAndLayer) {
    RaceWorld race;
    const CollisionTypes& table = CollisionTypes::Instance();
    // The object gets its name and layer before the lookup, because the type is derived from these
    // two.
    const auto typeOf = [&](const char* name, const char* layer) {
        const Ref<Object> object = Object::Create(name);
        object->SetLayer(Layers::Find(layer));
        return table.FindType(*object->Add<BoxCollider>());
    };
    using enum CollisionType;
    // This name contains both "car" and "tire", so the tire has to be recognized before the car.
    EXPECT_EQ(typeOf("car tire front", "Enemies"), Tire);
    EXPECT_EQ(typeOf("car hood", "Enemies"), Car);
    EXPECT_EQ(typeOf("car hood", "TeamPlayer"), Car);  // the name has priority over the layer
    // The name matches nothing here, so the layer decides.
    EXPECT_EQ(typeOf("rider", "EnemyPlayer"), Body);
    EXPECT_EQ(typeOf("hat", "EnemyPlayerHead"), Head);
    EXPECT_EQ(typeOf("lid", "ShieldEnemy"), CollisionType::Shield);
    EXPECT_EQ(typeOf("lid", "Shield"), CollisionType::Shield);
    EXPECT_EQ(typeOf("sand", "Background"), Land);
    EXPECT_EQ(typeOf("crate", "SupplyBox"), SupplyBox);
    EXPECT_EQ(typeOf("spark", "Effect"), Other);
}
