/*
 * Checks a tween that moves a vector to a target, waits and then calls back, and one that is
 * stopped halfway. Time advances through World::Step, and Update then writes the position to the
 * vector it is given, so the world must step first.
 */
#include "game/battle/vehicle/move_lerp.h"

#include <gtest/gtest.h>

#include "world/world.h"

TEST(MoveLerp, ReachesItsTargetWaitsAndCallsBackOnce) {
    World world;
    MoveLerp tween;
    Vector3 at;
    int callbackCount = 0;
    tween.Init().NewPos({10, 0, 0}).MoveTime(1).WaitTime(0.5f).Play([&] { ++callbackCount; });
    const auto step = [&](float seconds) {
        world.Step(seconds);
        tween.Update(1, at);
    };
    step(0.5f);
    EXPECT_NEAR(at.x, 5, 1e-4f);
    // 1.1 seconds have now passed, more than the move time of 1, so the value must be exactly the
    // target.
    step(0.6f);
    EXPECT_EQ(at.x, 10);
    at.x = 3;
    // At 1.4 seconds the tween is still waiting, since moving and waiting take 1 + 0.5 seconds;
    // the next step, to 1.7, ends it.
    step(0.3f);
    EXPECT_TRUE(tween.IsPlay());
    step(0.3f);
    step(1);
    EXPECT_FALSE(tween.IsPlay());
    EXPECT_EQ(at.x, 3);  // after reaching its target, the tween no longer writes to `at`
    EXPECT_EQ(callbackCount, 1);
}

TEST(MoveLerp, NeitherMovesNorCallsBackOnceStopped) {
    World world;
    MoveLerp tween;
    Vector3 at;
    tween.SetMode(MoveLerp::InterpolationMode::OutQuartic).Init().NewPos({1, 0, 0}).MoveTime(1).Play([] { FAIL(); });
    world.Step(0.5f);
    tween.Update(1, at);
    // Halfway through, the quartic curve gives 1 - 0.5^4 = 0.9375.
    EXPECT_NEAR(at.x, 0.9375f, 1e-4f);
    tween.Stop();
    world.Step(1);
    tween.Update(1, at);
    EXPECT_NEAR(at.x, 0.9375f, 1e-4f);
}
