/*
 * Moves a position towards a target over a set time and checks the curves behind it. Start, target
 * and duration are set in a chain that ends with Play, and repeated calls of Update then write the
 * position until the end callback runs. The curves are also tested alone, as functions of a time
 * from 0 to 1.
 */
#include "game/battle/vehicle/model/interpolation.h"

#include <gtest/gtest.h>

using namespace Quelto::Vehicle;

TEST(Interpolation, ReachesItsTargetExactlyAndCallsBackOnce) {
    CInterpolation interpolation;
    CVector at;
    int callbackCount = 0;
    interpolation.Init().NewPos({10, 0, 0}).MoveTime(2).Play([&] { ++callbackCount; });
    // Each update covers a quarter of the 2 s, so x grows by 2.5. The fifth comes after the end:
    // it must stay at the target and not call back again.
    for (const float x : {2.5f, 5.0f, 7.5f, 10.0f, 10.0f}) {
        interpolation.Update(at, 0.5f);
        EXPECT_EQ(at.X, x);
    }
    EXPECT_EQ(callbackCount, 1);
    EXPECT_FALSE(interpolation.IsPlay());
}

TEST(Interpolation, CanBeRestartedInItsEndCallback) {
    CInterpolation interpolation;
    CVector at;
    interpolation.NewPos({1, 0, 0}).MoveTime(1).Play([&] {
        // The callback starts a new move on the same object, so finishing the old one must not
        // stop the new one afterwards.
        interpolation.OldPos({1, 0, 0}).NewPos({3, 0, 0}).MoveTime(1).Play({});
    });
    interpolation.Update(at, 1);
    EXPECT_TRUE(interpolation.IsPlay());
    interpolation.Update(at, 0.5f);
    // Halfway from 1 to 3. After Stop, an update leaves the position as it is.
    EXPECT_EQ(at.X, 2);
    interpolation.Stop();
    interpolation.Update(at, 0.5f);
    EXPECT_EQ(at.X, 2);
}

TEST(Interpolation, EachCurveRunsFromZeroToOne) {
    using enum EInterpolationMode;
    // The loop ends at BackInQuartic, so a mode placed behind it would not be covered here.
    for (int mode = 0; mode <= int(BackInQuartic); ++mode) {
        EXPECT_NEAR(CInterpolation::Float(0, EInterpolationMode(mode)), 0, 1e-5f) << mode;
        EXPECT_NEAR(CInterpolation::Float(1, EInterpolationMode(mode)), 1, 1e-4f) << mode;
    }
    // An unknown mode gives 0 instead of failing.
    EXPECT_EQ(CInterpolation::Float(0.5f, EInterpolationMode(99)), 0);
    struct Case {
        EInterpolationMode mode;
        float t, value;
    };
    for (const Case& test : {Case{Lerp, 0.3f, 0.3f},
                             {InOutCubic, 0.5f, 0.5f},
                             {InOutQuintic, 0.25f, 0.103516f},
                             {InOutSine, 0.25f, 0.146447f},
                             {InBack, 0.5f, -0.087698f},
                             {OutQuartic, 0.5f, 0.9375f},
                             {OutInCubic, 0.25f, 0.4375f},
                             {OutInQuartic, 0.25f, 0.4375f},  // this mode uses the curve of OutInCubic
                             {OutElastic, 0.1f, 1.25f},
                             {InElastic, 0.1f, 1.25f},
                             {OutBackQuartic, 0.5f, 1.375f},
                             {BackInQuartic, 0.5f, -0.375f},
                             {OutElasticBig, 0.5f, 0.8125f}})
        EXPECT_NEAR(CInterpolation::Float(test.t, test.mode), test.value, 1e-3f) << int(test.mode);
    EXPECT_EQ(CInterpolation::OutElastic(0, 2, 5), 2);  // start 2, end 5
    EXPECT_EQ(CInterpolation::OutElastic(1, 2, 5), 5);
    // The third argument is added to the start, so the curve ends at 2 + 5 = 7, unlike OutElastic
    // above.
    EXPECT_EQ(CInterpolation::OutCubic(1, 2, 5), 7);  // start 2, change 5
    EXPECT_NEAR(CInterpolation::OutInQuartic(0.25f, 0, 1), 0.53125f, 1e-5f);
}
