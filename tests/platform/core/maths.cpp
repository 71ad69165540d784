/*
 * Checks rotations, angles, damping, curves, gradients, boxes and random numbers against worked
 * values. Vectors are compared by the length of their difference, scalars with a tolerance or,
 * where the result must be exact, by plain equality. SmoothDamp keeps its speed in a variable of
 * the caller, and the random generators move on with each number they give, so the order of calls
 * matters in those tests.
 */
#include "core/maths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

#include "core/random.h"
#include "core/type.h"

static void ExpectNear(Vector3 a, Vector3 b, float tolerance = 1e-3f) {
    EXPECT_LT(length(a - b), tolerance) << testing::PrintToString(a) << " must be near " << testing::PrintToString(b);
}

TEST(Rotation, AppliesRollThenPitchThenYaw) {
    // Roll 45 turns (1, 2, 3) to (-0.707, 2.121, 3), pitch 30 turns that to (-0.707, 0.337,
    // 3.659), and yaw 90 moves z to x and -x to z.
    ExpectNear(FromAngles({30, 90, 45}) * Vector3(1, 2, 3), {3.6587f, 0.3371f, 0.7071f});
    ExpectNear(FromAngles({0, 90, 0}) * Vector3(0, 0, 1), {1, 0, 0});
    EXPECT_LT((FromAngles({30, 0, 0}) * Vector3(0, 0, 1)).y, 0);  // positive pitch looks down
}

TEST(Rotation, ConvertsToAnglesFrom0To360) {
    const struct {
        Vector3 angles, expectedAngles;
    } cases[] = {
        {{-20, -120, 0}, {340, 240, 0}}, {{0, 0, 0}, {0, 0, 0}},         {{10, 350, 20}, {10, 350, 20}},
        {{90, 30, 0}, {90, 30, 0}},      {{-90, 30, 0}, {270, 30, 0}},   {{90, 30, 10}, {90, 20, 0}},
        {{100, 0, 0}, {80, 180, 180}},   {{0, 0, -0.00001f}, {0, 0, 0}},
    };
    // At pitch 90, yaw and roll turn about the same axis, so only 30 - 10 = 20 remains and is
    // given as yaw. A roll just below 0 must come back as 0, not as nearly 360, which would fail
    // this comparison.
    for (const auto& test : cases) ExpectNear(ToAngles(FromAngles(test.angles)), test.expectedAngles, 0.05f);
}

TEST(Rotation, LooksInTheGivenDirection) {
    // (0, 1, 0) and (0, -5, 0) are parallel to the up axis, where a cross product with it would be
    // zero.
    for (const Vector3& direction : {Vector3(1, 2, 3), Vector3(0, 1, 0), Vector3(0, -5, 0), Vector3(-1, 0, 0)}) {
        const Quaternion rotation = LookRotation(direction);
        ExpectNear(rotation * Vector3(0, 0, 1), Normalized(direction));
        EXPECT_NEAR(length(rotation), 1, 1e-5);
        EXPECT_GT((rotation * Vector3(0, 1, 0)).y, -1e-5);
    }
    ExpectNear(LookRotation({1, 0, 0}, {1, 0, 0}) * Vector3(0, 0, 1), {1, 0, 0});
    EXPECT_EQ(LookRotation({}), Quaternion(1, 0, 0, 0));
    ExpectNear(LookRotation({0, 0, 1}, {1, 0, 0}) * Vector3(0, 1, 0), {1, 0, 0});
}

TEST(Angles, AreMeasuredBetweenDirections) {
    EXPECT_NEAR(Angle({1, 0, 0}, {0, 5, 0}), 90, 1e-4);
    EXPECT_EQ(Angle({}, {0, 1, 0}), 0);
    EXPECT_NEAR(SignedAngle({0, 0, 1}, {1, 0, 0}, {0, 1, 0}), 90, 1e-4);  // turns from +z to +x, like a positive yaw
    EXPECT_NEAR(SignedAngle({1, 0, 0}, {0, 0, 1}, {0, 1, 0}), -90, 1e-4);
    // Turns lie above -180 and go up to 180, so a half turn is positive both ways: from 180 to 0
    // gives 180, not -180.
    const float turns[][3] = {{350, 10, 20}, {10, 350, -20}, {0, 180, 180}, {180, 0, 180}, {0, 540, 180}, {5, 5, 0}};
    for (const auto& [from, to, turn] : turns) EXPECT_NEAR(DeltaAngle(from, to), turn, 1e-3) << from << " to " << to;
}

TEST(SmoothDamp, ReachesTheTargetWithoutOvershooting) {
    float velocity = 3;
    EXPECT_EQ(SmoothDamp(0.1f, 0.7f, velocity, 0.3f, 0), 0.1f);
    EXPECT_EQ(velocity, 3);

    velocity = 0;
    EXPECT_NEAR(SmoothDamp(0, 10, velocity, 0.3f, 0.1f), 1.4514f, 1e-3);
    EXPECT_NEAR(velocity, 22.796f, 1e-2);
    float value = 0;
    // velocity still holds the 22.8 of the call above; 300 steps of 0.02 make 6, twenty times the
    // smoothing time of 0.3.
    for (int i = 0; i < 300; ++i) value = SmoothDamp(value, 10, velocity, 0.3f, 0.02f);
    EXPECT_NEAR(value, 10, 1e-3);

    velocity = 1000;  // so fast that it would overshoot the target
    EXPECT_EQ(SmoothDamp(0, 1, velocity, 1, 0.1f), 1);
    EXPECT_EQ(velocity, 0);

    Vector3 speed;
    Vector3 place;
    for (int i = 0; i < 300; ++i) place = SmoothDamp(place, {1, 2, 3}, speed, 0.3f, 0.02f);
    ExpectNear(place, {1, 2, 3});

    velocity = 0;
    EXPECT_LT(SmoothDampAngle(10, 350, velocity, 0.3f, 0.1f), 10);  // turns in the shorter direction
}

TEST(ToInt, ClampsToTheRangeOfInt) {
    // A plain cast of NaN or of a float beyond int is undefined in C++, so ToInt has to decide
    // these cases itself.
    const std::pair<float, int> cases[] = {{1.9f, 1},        {-1.9f, -1},         {3e9f, INT_MAX},
                                           {-3e9f, INT_MIN}, {INFINITY, INT_MAX}, {NAN, 0}};
    for (const auto& [value, integer] : cases) EXPECT_EQ(ToInt(value), integer) << value;
}

TEST(Curve, InterpolatesLinearlySmoothlyOrInSteps) {
    Curve curve;
    EXPECT_EQ(curve.At(1), 0);
    curve.keys = {{0, 0}, {1, 10}, {2, 10}, {4, 0}};
    const struct {
        EEase ease;
        float at, value;
    } cases[] = {
        {EEase::Linear, -1, 0},   {EEase::Linear, 0.5f, 5},  {EEase::Linear, 3, 5},           {EEase::Linear, 9, 0},
        {EEase::Step, 0.99f, 0},  {EEase::Step, 1, 10},      {EEase::Step, 3.9f, 10},         {EEase::Step, 4, 0},
        {EEase::Smooth, 0.5f, 5}, {EEase::Smooth, 1.5f, 10}, {EEase::Smooth, 0.25f, 1.5625f},
    };
    for (const auto& test : cases) {
        curve.ease = test.ease;
        EXPECT_NEAR(curve.At(test.at), test.value, 1e-4) << NameOf(test.ease) << " at " << test.at;
    }
    curve.keys = {{0, 0}, {1, 1}, {2, 4}};  // slope at 1: harmonic mean of 1 and 3 = 1.5
    // ease is still Smooth from the last case. Halfway, a cubic gives the mean 0.5 plus (start
    // slope - end slope) / 8, here (0 - 1.5) / 8.
    EXPECT_NEAR(curve.At(0.5f), 0.5f - 1.5f / 8, 1e-5);
    curve.keys = {{0, 1}, {1, 2}, {1, 5}, {2, 5}};  // jumps from 2 to 5
    EXPECT_NEAR(curve.At(1), 5, 1e-5);
    EXPECT_NEAR(curve.At(0.9999f), 2, 1e-2);
}

TEST(Gradient, MixesColors) {
    Gradient fire;
    fire.keys = {{0, {1, 0, 0, 1}}, {1, {1, 1, 0, 0}}};
    EXPECT_EQ(fire.At(0.5f), (Color{1, 0.5f, 0, 0.5f}));
    EXPECT_EQ(fire.At(2), (Color{1, 1, 0, 0}));
    EXPECT_EQ(Gradient().At(0), Color());
}

TEST(Bounds, GrowToIncludeAPointAndThenContainIt) {
    Bounds box{{0, 0, 0}, {2, 2, 2}};
    // The box reaches from -1 to 1, so including x = 3 makes it -1 to 3: center 1, size 4.
    box.Include({3, 0, 0});
    ExpectNear(box.center, {1, 0, 0});
    ExpectNear(box.size, {4, 2, 2});
    EXPECT_TRUE(box.Contains({3, 1, -1}));
    EXPECT_FALSE(box.Contains({3.1f, 0, 0}));
    ExpectNear(box.ClosestPoint({9, 0.5f, 0}), {3, 0.5f, 0});
}

TEST(SeededRandom, AlwaysGivesTheSameNumbersForASeed) {
    const int32_t firstNumbers[] = {143337951,  150666398, 1663795458, 1097663221, 1712597933,
                                    1776631026, 356393799, 1580828476, 558810388,  1086637143};
    const int32_t secondNumbers[] = {1833211375, 1043988864, 268295676,  471379373,  1912720188,
                                     1697597342, 1901794274, 1234228942, 1613782971, 355369303};
    const int32_t numbersBelow100[] = {85, 48, 12, 21, 89, 79, 88, 57, 75, 16};
    SeededRandom a(12345), minus(-12345), b(305419896), c(305419896);
    for (int i = 0; i < 10; ++i) {
        EXPECT_EQ(a.Next(), firstNumbers[i]);
        EXPECT_EQ(minus.Next(), firstNumbers[i]);
        EXPECT_EQ(b.Next(), secondNumbers[i]);
        // NextBelow scales the next number instead of taking a remainder: 1833211375 / 2^31 * 100
        // = 85.4 gives 85.
        EXPECT_EQ(c.NextBelow(100), numbersBelow100[i]);
    }
    // -INT32_MIN doesn't fit in int32_t; this seed gives the same numbers as INT32_MAX.
    for (const int32_t extremeSeed : {INT32_MAX, INT32_MIN}) {
        SeededRandom random(extremeSeed);
        for (const int32_t number : {1559595546, 1755192844, 1649316172}) EXPECT_EQ(random.Next(), number);
    }
    EXPECT_EQ(SeededRandom(0).NextBelow(3), 2);
}

TEST(Random, StaysWithinItsLimits) {
    Random::Seed(7);
    const float firstNumber = Random::Float(0, 1);
    Random::Seed(7);
    EXPECT_EQ(Random::Float(0, 1), firstNumber);
    int counts[3] = {};
    // The upper limit is exclusive: a result of 2 would write past counts.
    for (int i = 0; i < 3000; ++i) ++counts[Random::Int(-1, 2) + 1];
    for (const int count : counts) EXPECT_NEAR(count, 1000, 200);
    EXPECT_EQ(Random::Int(5, 5), 5);
    EXPECT_EQ(Random::Int(5, 1), 5);
    Random::Int(INT_MIN, INT_MAX);
    EXPECT_LE(length(Random::PointInSphere()), 1);
    std::vector<int> deck{1, 2, 3, 4, 5};
    Random::Shuffle(deck);
    // Sorting undoes the shuffle, which shows that no element was lost or doubled.
    std::ranges::sort(deck);
    EXPECT_EQ(deck, (std::vector<int>{1, 2, 3, 4, 5}));
}
