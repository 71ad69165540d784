/*
 * Checks the helpers for angles, vectors, trajectories, network positions, time, curves and layout
 * against values that can be worked out by hand. Results that floats can hold exactly are compared
 * with EXPECT_EQ, while rotations and flights go through ExpectNear with a tolerance. The tests
 * don't depend on each other. The clock of DateTime is shared, however, so the test that replaces
 * it also resets it.
 */
#include "game/rules/geometry.h"

#include <gtest/gtest.h>

#include "game/rules/curves.h"
#include "game/rules/positions.h"
#include "game/rules/rect_layout.h"

using namespace Utility;

namespace {
// Compares by the distance between the points, not by component. A failure is reported at the line
// in here, so the printed value of a helps to find the case.
void ExpectNear(Vector3 a, Vector3 b, float tolerance = 1e-3f) {
    EXPECT_LT(length(a - b), tolerance) << testing::PrintToString(a);
}
}  // namespace

// HalfAngle keeps 180 but turns 270 into -90, while CalculateAngle stays positive and gives 270
// for a quarter turn to the left. ClosestRot returns the turn equal to the second angle that lies
// nearest to the first: from 350, the angle 5 becomes 365, a way of 15 instead of 345.
TEST(Angles, AreMeasuredClockwiseAndWrapAtAFullTurn) {
    EXPECT_EQ(HalfAngle(270), -90);
    EXPECT_EQ(HalfAngle(-90), -90);
    EXPECT_EQ(HalfAngle(180), 180);
    EXPECT_EQ(Utility::Angle({0, 0, 0}, {1, 0, 0}), 0);
    EXPECT_NEAR(AngleSigned({0, 0, 1}, {1, 0, 0}, {0, 1, 0}), 90, 1e-4);
    EXPECT_NEAR(CalculateAngle({0, 0, 1}, {1, 0, 0}), 90, 1e-4);
    EXPECT_NEAR(CalculateAngle({0, 0, 1}, {-1, 0, 0}), 270, 1e-4);
    EXPECT_EQ(ClosestRot(350, 5), 365);
    EXPECT_EQ(ClosestRot(5, 350), -10);
    EXPECT_EQ(ClosestRot(5, 20), 20);
}

// The arguments are end points, and only x and z decide whether the segments meet. The last pair
// fails because its lines cross at x = z = 2, beyond the first segment's end at 1. Parallel
// segments reset the result to zero.
TEST(Segments, IntersectEvenAtDifferentHeights) {
    Vector3 intersection;
    EXPECT_TRUE(LineLineIntersection(intersection, {0, 0, 0}, {2, 5, 2}, {0, 0, 2}, {2, 0, 0}));
    EXPECT_EQ(intersection, Vector3(1, 0, 1));
    EXPECT_FALSE(LineLineIntersection(intersection, {0, 0, 0}, {2, 0, 0}, {0, 0, 1}, {2, 0, 1}));
    EXPECT_EQ(intersection, Vector3(0, 0, 0));
    EXPECT_TRUE(LineLineIntersection(intersection, {0, 0, 0}, {2, 4, 0}, {5, 0, 0}, {7, 0, 0}));
    EXPECT_EQ(intersection, Vector3(1, 2, 0));
    EXPECT_FALSE(LineLineIntersection(intersection, {0, 0, 0}, {1, 0, 1}, {0, 0, 4}, {4, 0, 0}));
}

TEST(Trajectories, ReachTheirTarget) {
    const Vector3 gravity(0, -98.1f, 0), from(0, 30, 80), to(20, 5, 300);
    const Vector3 start = GetTrajectoryVelocity(from, to, 2, gravity);
    ExpectNear(GetTrajectoryPoint(from, start, gravity, 100), to, 0.05f);

    Vector3 at = from, speed = start;  // simulates the physics steps
    // Speed changes before position, so gravity acts in the first step already. After 10 steps it
    // has counted 1 + 2 + ... + 10 = 55 times, and GetTrajectoryPoint must match that sum rather
    // than the smooth parabola.
    for (int i = 0; i < 10; ++i) at += (speed += gravity * FIXED_STEP) * FIXED_STEP;
    ExpectNear(GetTrajectoryPoint(from, start, gravity, 10), at, 0.01f);

    const Vector3 target(0, 30, 300), velocity = BallisticVel(from, target, 45, gravity);
    ExpectNear(PlotTrajectoryAtTime(from, velocity, 220 / velocity.z, gravity), target, 0.1f);
}

TEST(Vectors, CanBeCenteredClampedAndRotated) {
    EXPECT_EQ(SortingCenterX(0, 3, 10), -10);
    EXPECT_EQ(SortingCenterX(0, 2, 10), -5);
    EXPECT_EQ(CalcCenter({}), Vector3(0));
    EXPECT_EQ(CalcCenter(std::vector{Vector3(1, 2, 3), Vector3(5, 4, 3)}), Vector3(3));
    EXPECT_EQ(DirectionXZ({1, 9, 1}, {1, 0, 5}), Vector3(0, 0, 1));
    // The limits for y come in reverse order, 3 and -3, and must still clamp 5 to 3.
    EXPECT_EQ(ClampBounds({5, 5, 5}, {0, 3, 0}, {1, -3, 1}), Vector3(1, 3, 1));
    ExpectNear(RotatePointAroundPivot({1, 0, 2}, {1, 0, 1}, Vector3(0, 90, 0)), {2, 0, 1});
    Box box({10, 0, 0}, {1, 2, 3});
    EXPECT_EQ(box.Corners()[0], Vector3(9, 2, -3));
    EXPECT_EQ(box.Corners()[4], Vector3(11, -2, 3));
    box.Rotate(FromAngles({0, 180, 0}));
    ExpectNear(box.Corners()[0], {11, 2, 3});
}

TEST(NetPositions, AreMirroredForTeamB) {
    EXPECT_EQ(ConvertNetPos({1, 2, 3}, true), Vector3(1, 2, -3));
    EXPECT_EQ(ConvertNetPos({1, 2, 3}, false), Vector3(1, 2, 3));
    EXPECT_EQ(ToVector3(ToCPosition({0.1f, -7, 1e20f})), Vector3(0.1f, -7, 1e20f));
}

// FloatToShort multiplies by 100: 0.125 gives 12.5 and rounds to 12, 0.375 gives 37.5 and rounds
// to 38. Both inputs are exact in binary, so these are true halves. 327.68 gives 32768, one above
// the int16_t maximum, and wraps. FloatToShotNoPoint cuts off the fraction instead.
TEST(FixedPoint, RoundsHalvesToEvenAndWraps) {
    EXPECT_EQ(FloatToShort(0.125f), 12);
    EXPECT_EQ(FloatToShort(0.375f), 38);
    EXPECT_EQ(FloatToShort(327.68f), -32768);
    EXPECT_EQ(FloatToShotNoPoint(-2.9f), -2);
    EXPECT_EQ(FloatToInt4(-1.5f), -15000);
    EXPECT_EQ(FloatToShort(std::numeric_limits<float>::quiet_NaN()), 0);
}

TEST(Times, CountFrom1970) {
    const DateTime start = DateTime::Of(1970, 1, 1);
    EXPECT_EQ(ConvertToUnixTimestamp(start + TimeSpan::OfSeconds(0.999)), 0);
    // Half a second before 1970 tells the two functions apart: this one rounds down to -1,
    // ToUtcTime towards zero.
    EXPECT_EQ(ConvertToUnixTimestamp(start - TimeSpan::OfSeconds(0.5)), -1);
    EXPECT_EQ(ToUtcTime(start - TimeSpan::OfSeconds(0.5)), 0);
    EXPECT_EQ(ToDateTime(86400), DateTime::Of(1970, 1, 2));
    EXPECT_EQ(DeltaTime(start.ticks, DateTime::Of(1970, 1, 2).ticks).Days(), 1);

    DateTime::SetClock([] { return DateTime::Of(1970, 1, 11, 12); });
    EXPECT_EQ(DayCount(), 10);
    EXPECT_EQ(CurrentUtcTime(), 10 * 86400 + 43200);
    DateTime::SetClock({});
}

TEST(Curves, StartAndEndAtTheGivenPoints) {
    const Vector3 a(0, 0, 0), b(0, 8, 4), c(0, 8, 8), d(2, 0, 12);
    Bezier3 quadraticCurve;
    quadraticCurve.Set(a, b, d);
    EXPECT_EQ(quadraticCurve.GetVec3(0), a);
    EXPECT_EQ(quadraticCurve.GetVec3(1), d);
    // The weights at the middle are 1/4, 1/2, 1/4, so z is 0 + 2 + 3 = 5. The cubic curve below
    // uses 1/8, 3/8, 3/8, 1/8, so its z is 0 + 1.5 + 3 + 1.5 = 6.
    EXPECT_EQ(quadraticCurve.GetVec3(0.5f), Vector3(0.5f, 4, 5));
    Bezier4 cubicCurve;
    cubicCurve.Set(a, b, c, d);
    EXPECT_EQ(cubicCurve.GetVec3(1), d);
    EXPECT_EQ(cubicCurve.GetVec3(0.5f), Vector3(0.25f, 6, 6));
    EXPECT_EQ(CatmullRomSpline::PointOnCurve(a, b, c, d, 0), b);
    EXPECT_EQ(CatmullRomSpline::PointOnCurve(a, b, c, d, 1), c);
}

TEST(RectLayout, DividesARowIntoCells) {
    const std::vector<float> rate = {1, 1, 2};
    EXPECT_EQ(CROExt::GetRate(rate, 2, 0), 0.5f);
    // Three gaps of 4 leave 212 - 12 = 200 for the cells, shared as 50, 50 and 100. The last cell
    // begins at 50 + 4 + 50 + 4 = 108.
    EXPECT_EQ(CROExt::GetRect({0, 5, 212, 50}, rate, 2, 4), (Rect{108, 5, 100, 25}));
    Rect row = {0, 0, 100, 30};
    // GetRectH cuts a cell off the row and changes the row itself, so the order of these calls
    // matters. A width of -1 takes what is left, here 72 - 2 = 70.
    EXPECT_EQ(CROExt::GetRectH(row, 30, 2), (Rect{2, 0, 28, 25}));
    EXPECT_EQ(row, (Rect{30, 0, 72, 30}));
    EXPECT_EQ(CROExt::GetRectH(row, -1, 2), (Rect{32, 0, 70, 25}));
    EXPECT_EQ(row.width, 2);
}
