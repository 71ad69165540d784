/*
 * Sends supply box messages to an arena and checks how the three boxes fly, disappear and become
 * free for new IDs; the coins of wrecks are started by a direct call. The fixture holds a new
 * arena for each test. Flights take time, so the tests run the arena after a message before they
 * check positions.
 */
#include "game/battle/supply_box.h"
#include "game/battle/vehicle_coin.h"
#include "game/battle/weapons/projectile.h"
#include "tests/game/battle/arena_world.h"

namespace {

class SupplyBoxes : public testing::Test {
protected:
    void Appear(int32_t id) {
        arena.Deliver(CPData_NotifySupplyBoxInfo{.BoxID = id, .State = ESupplyBoxState::Appear});
    }
    SupplyBox& Box(int index) { return *arena.battle.GetSupplyBoxes().at(size_t(index)); }
    int CountFlyingCoins() {
        int flyingCoins = 0;
        for (const Ref<VehicleCoin>& coin : arena.battle.boxesAndCoins.m_listVehicleCoin)
            flyingCoins += coin->_activeSelf();
        return flyingCoins;
    }
    ArenaWorld arena;
};

TEST_F(SupplyBoxes, FlyInSideBySide) {
    ASSERT_EQ(arena.battle.GetSupplyBoxes().size(), 3u);
    EXPECT_FALSE(Box(0)._activeSelf());
    for (const int32_t id : {51, 52, 53, 54}) Appear(id);  // one more than there are boxes
    arena.Run(4);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(Box(i).ID, 51 + i);
        // The boxes stand at x = -60, 0 and 60, in the order in which their messages came.
        EXPECT_NEAR(Box(i)._position().x, float(i - 1) * 60, 0.1f);
        EXPECT_NEAR(Box(i)._position().y, 50, 0.1f);
        EXPECT_FLOAT_EQ(Box(i).Host()->LocalScale().x, 2);
    }
}

TEST_F(SupplyBoxes, FlyInSmoothly) {
    Appear(51);
    arena.Run(0.1f);
    const Vector3 from = Box(0)._position();
    Vector3 lastPosition = from;
    float longestStep = 0;
    for (int frame = 0; frame < 240; ++frame) {
        arena.Step();
        longestStep = std::max(longestStep, distance(lastPosition, Box(0)._position()));
        lastPosition = Box(0)._position();
    }
    // A jump would cover much of the way in one frame, so no step may be as long as a tenth of the
    // whole distance.
    EXPECT_LT(longestStep, distance(from, lastPosition) / 10);
}

TEST_F(SupplyBoxes, AreReusedOnceDestroyedOrFlownAway) {
    arena.Add(11, Team::ENEMY);
    for (const int32_t id : {51, 52, 53}) Appear(id);
    arena.Run(4);
    arena.Deliver(CPData_NotifyDestroySupplyBox{.AttackerPID = 99, .BoxID = 51});  // an unknown player
    EXPECT_TRUE(Box(0)._activeSelf());
    arena.Deliver(CPData_NotifyDestroySupplyBox{.AttackerPID = 11, .BoxID = 51});
    EXPECT_FALSE(Box(0)._activeSelf());
    arena.Deliver(CPData_NotifySupplyBoxInfo{.BoxID = 52, .State = ESupplyBoxState::Disappear});
    // A box that leaves must still be seen after one second, and be hidden after four.
    arena.Run(1);
    EXPECT_TRUE(Box(1)._activeSelf());
    arena.Run(3);
    EXPECT_FALSE(Box(1)._activeSelf());

    // The arrow hangs on a hidden box. Its next use must remove it, or the new box would arrive
    // with an old arrow.
    Object::Create("stuck arrow", Box(1).Host())->Add<Projectile>();
    Appear(61);
    arena.Run(4);
    EXPECT_EQ(Box(0).ID, 61);
    EXPECT_TRUE(Box(0)._activeSelf() && Box(1)._activeSelf() && Box(2)._activeSelf());
    EXPECT_FALSE(Box(1).Host()->Below<Projectile>());
}

using WreckCoins = SupplyBoxes;
TEST_F(WreckCoins, FlyFromEachOfThreeWrecksAndSoonDisappear) {
    const Ref<Object> wreck = Object::Create("wreck");
    wreck->SetPosition({0, 0, 200});
    // The expected numbers are totals: each call adds 15 coins, and no time passes between the
    // calls, so the earlier coins are still flying.
    for (const int coins : {15, 30, 45}) {
        arena.battle.SetActiveVehicleCoin(true, wreck, 7);
        EXPECT_EQ(CountFlyingCoins(), coins);
    }
    arena.Run(2.5f);
    EXPECT_EQ(CountFlyingCoins(), 0);
}

}  // namespace
