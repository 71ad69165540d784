/*
 * Checks the vehicle model's vector maths, rectangle overlap and number ranges against results
 * worked out by hand. Vectors are compared through ExpectNear, which tolerates rounding, while
 * results that must be exact use EXPECT_EQ. The cases concentrate on edges: zero-length vectors,
 * parallel lines, a time step of zero, touching rectangles and reversed bounds.
 */
#include "game/battle/vehicle/model/vector.h"

#include <gtest/gtest.h>

using namespace Quelto::Vehicle;

namespace {
void ExpectNear(CVector a, CVector b) {
    EXPECT_LT(CVector::Distance(a, b), 1e-4) << a.ToDebug() << " is not " << b.ToDebug();
}
}  // namespace

TEST(Vectors, CanBeNormalizedEvenWithZeroLength) {
    ExpectNear(CVector(0, 3, 4).normalized(), {0, 0.6f, 0.8f});
    ExpectNear(CVector().normalized(), {});
    // The height of 5 disappears: the rotation works on the ground plane, where 90 degrees takes
    // +Z to +X.
    ExpectNear(CVector(0, 5, 1).Rotate(90), {1, 0, 0});
    // A zero-length vector has no direction, so the angle is defined as 0 instead of the result of
    // a division by zero.
    EXPECT_EQ(CVector::Angle({1, 0, 0}, {}), 0);
    EXPECT_NEAR(CVector::Angle({1, 0, 0}, {-1, 0, 0}), 180, 1e-3f);
    // Seen about +Y, turning from +Z to +X counts as positive; swapping the two vectors flips the
    // sign.
    EXPECT_NEAR(CVector::SignedAngle({0, 0, 1}, {1, 0, 0}, {0, 1, 0}), 90, 1e-3f);
    EXPECT_NEAR(CVector::SignedAngle({1, 0, 0}, {0, 0, 1}, {0, 1, 0}), -90, 1e-3f);
    EXPECT_EQ(CVector(1, 2.5f, -3).ToDebug(), "1 2.5 -3");
}

TEST(Vectors, LineIntersectionIgnoresHeight) {
    struct Case {
        CVector a, b, c, d;
        bool isCrossing;
        CVector intersection;
    };
    // The first pair differs in height by 9 but still crosses, at height 0. The second would meet
    // at X = 5, beyond the first segment's end at 1. For collinear lines the expected point is (1,
    // 0, 0), halfway along the first segment.
    for (const Case& test : {Case{{-1, 9, 0}, {1, 9, 0}, {0, 0, -1}, {0, 0, 1}, true, {0, 0, 0}},
                             Case{{-1, 0, 0}, {1, 0, 0}, {5, 0, -1}, {5, 0, 1}, false, {}},
                             Case{{0, 0, 0}, {2, 0, 0}, {8, 0, 0}, {9, 0, 0}, true, {1, 0, 0}},  // collinear
                             Case{{0, 0, 0}, {2, 0, 0}, {0, 0, 1}, {2, 0, 1}, false, {}}}) {
        // Starts at a value that no case expects, so a result left unwritten fails the test,
        // including when there is no crossing.
        CVector intersection(7, 7, 7);
        EXPECT_EQ(CVector::LineLineIntersection(intersection, test.a, test.b, test.c, test.d), test.isCrossing);
        ExpectNear(intersection, test.intersection);
    }
}

TEST(Vectors, SmoothDampReachesItsTarget) {
    CVector at, velocity;
    const float unlimitedSpeed = std::numeric_limits<float>::max();
    // A time step of zero must neither move the point nor disturb the velocity.
    ExpectNear(CVector::SmoothDamp(at, {10, 0, 0}, velocity, 1, unlimitedSpeed, 0), at);
    ExpectNear(velocity, {});
    for (int i = 0; i < 300; ++i) {
        at = CVector::SmoothDamp(at, {10, 4, 0}, velocity, 1, unlimitedSpeed, 0.05f);
        EXPECT_LE(at.X, 10.0001f);
    }
    ExpectNear(at, {10, 4, 0});
    // SmoothDamp carries its speed from call to call in this variable, so the second run must
    // start from rest.
    velocity = {};
    CVector slowPosition;
    for (int i = 0; i < 20; ++i) slowPosition = CVector::SmoothDamp(slowPosition, {1000, 0, 0}, velocity, 1, 24, 0.05f);
    EXPECT_LT(slowPosition.X, 24.1f);  // after one second at up to 24 units per second
}

TEST(Vectors, RectanglesOverlapWhenTheyTouch) {
    CBounds one, other;
    one.Size = other.Size = {60, 0, 50};
    // Both are 60 wide and centred on their positions, so one spans -30 to 30 and the other 30 to
    // 90: they share the edge at X = 30. The pivot then shifts the second to 30.01, which opens a
    // gap.
    other.Position = {60, 0, 0};
    EXPECT_TRUE(one.Intersection(other));
    other.Pivot = {0.01f, 0, 0};
    EXPECT_FALSE(one.Intersection(other));
    // With a radius of 10, the circle at 34 reaches back to 24, inside the edge at 30; the one at
    // 41 reaches just 31.
    EXPECT_TRUE(one.Intersection({34, 0, 0}, 10));
    EXPECT_FALSE(one.Intersection({41, 0, 0}, 10));
    for (const CVector center : {CVector(20, 0, 15), CVector(-20, 0, 15), CVector(20, 0, -15), CVector(-20, 0, -15)})
        EXPECT_TRUE(one.Intersection(center, 10)) << center.ToDebug() << " lies inside the rectangle";
    // The pivot of 0.01 is still set but doesn't show in the corners, which follow from Position
    // and Size: 60 - 30 = 30 and 60 + 30 = 90.
    ExpectNear(other.A(), {30, 0, 25});
    ExpectNear(other.C(), {90, 0, -25});
}

TEST(NumberRanges, AcceptTheirBoundsInAnyOrder) {
    EXPECT_EQ(CMath::Clamp(5, 10, 0), 5);
    EXPECT_EQ(CMath::Clamp(-1, 10, 0), 0);
    EXPECT_EQ(CMath::RandomRange(5, 5), 5);
    for (int i = 0; i < 1000; ++i) {
        // The larger bound is excluded whichever argument it is, so 3 must not occur.
        const int integer = CMath::RandomRange(3, 0);
        EXPECT_TRUE(integer >= 0 && integer < 3);
        const float number = CMath::RandomRange(3.0f, 2.0f);
        EXPECT_TRUE(number >= 2 && number < 3);
    }
    // Equal seeds give equal sequences, so any difference between the two results could come only
    // from the order of the bounds.
    SeededRandom a(9), b(9);
    const double randomNumber = CMath::Range(a, 10, 4);
    EXPECT_TRUE(randomNumber >= 4 && randomNumber < 10);
    EXPECT_EQ(randomNumber, CMath::Range(b, 4, 10));
}
