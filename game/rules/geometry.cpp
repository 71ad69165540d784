/*
 * Stateless helpers for vectors, angles, segments and throws. The ground is the xz plane, so
 * several functions set y to 0 before they measure or normalize. The throw functions use two
 * models: GetTrajectoryPoint and GetTrajectoryVelocity count physics steps and belong together,
 * while the others use continuous time. Mixing the two gives slightly different paths.
 */
#include "game/rules/geometry.h"

#include <algorithm>
#include <cmath>

namespace Utility {
namespace {
constexpr float DEGREES_PER_RADIAN = 57.29578f;
}

Vector3 Direction(Vector3 from, Vector3 to, bool isNormalized) {
    return isNormalized ? Normalized(to - from) : to - from;
}
Vector3 DirectionXZ(Vector3 from, Vector3 to, UnitLength isNormalized) {
    const Vector3 offset = Y(to - from, 0);
    return isNormalized ? Normalized(offset) : offset;
}
float Linear(float start, float end, float value) { return start + (end - start) * value; }
Vector3 Linear(Vector3 start, Vector3 end, float value) { return start + (end - start) * value; }

Vector3 Clamp(Vector3 vec, Vector3 min, Vector3 max) { return glm::min(glm::max(vec, min), max); }
Vector3 ClampBounds(Vector3 vec, Vector3 min, Vector3 max) { return Clamp(vec, Y(min, max.y), Y(max, min.y)); }
// Compares squared lengths, which saves the root; the limit is therefore the square of the
// distance.
bool V3Approximate(Vector3 a, Vector3 b) { return dot(a - b, a - b) < 0.01f; }
bool V3Equal(Vector3 a, Vector3 b) { return dot(a - b, a - b) < 0.0001f; }

Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Vector3 angles) {
    return RotatePointAroundPivot(point, pivot, FromAngles(angles));
}
Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Quaternion rotation) {
    return pivot + rotation * (point - pivot);
}
// Subtracting half of the last index centres the row: 3 items at distance 10 are at -10, 0 and 10,
// and 4 items are at -15, -5, 5 and 15.
float SortingCenterX(int32_t index, int32_t count, int32_t distance) {
    return float(distance) * (float(index) - float(count - 1) / 2);
}
Vector3 CalcCenter(std::span<const Vector3> positions) {
    Vector3 sum;
    for (const Vector3& position : positions) sum += position;
    return positions.empty() ? sum : sum / float(positions.size());
}

float Angle(Vector3 from, Vector3 to) {
    // A vector of zero length has no direction; the check below returns 0 for it instead of
    // dividing by zero.
    const float lengthProduct = std::sqrt(dot(from, from) * dot(to, to));
    return lengthProduct < kEpsilonNormalSqrt
               ? 0
               : std::acos(std::clamp(dot(from, to) / lengthProduct, -1.0f, 1.0f)) * DEGREES_PER_RADIAN;
}
// `n` must have length 1, as its length scales only the sine part. The result is the true angle
// only if both vectors are perpendicular to `n`.
float AngleSigned(Vector3 lhs, Vector3 rhs, Vector3 n) {
    return std::atan2(dot(n, cross(lhs, rhs)), dot(lhs, rhs)) * DEGREES_PER_RADIAN;
}
float AngleDir(Vector3 fwd, Vector3 targetDir, Vector3 up) { return Signed(dot(cross(fwd, targetDir), up)); }
float CalculateAngle(Vector3 fwd, Vector3 targetDir) {
    float angle = Angle(fwd, targetDir);
    // Angle() gives at most 180, so the side decides which half of the turn is meant. With fwd =
    // (0, 0, 1), the target (1, 0, 0) gives 90 and (-1, 0, 0) gives 270.
    if (AngleDir(fwd, targetDir, {0, 1, 0}) < 0) angle = 360 - angle;
    // A tiny turn to the left would otherwise appear as almost a full turn.
    return angle > 359.9999f ? angle - 360 : angle;
}
// Corrects by a single turn: -30 becomes 330 and 400 becomes 40, but 800 only becomes 440. Both 0
// and 360 stay as they are.
float Angle(float rawAngle) { return rawAngle < 0 ? rawAngle + 360 : rawAngle > 360 ? rawAngle - 360 : rawAngle; }
float HalfAngle(float rawAngle) {
    const float angle = Angle(rawAngle);
    return angle > 180 ? angle - 360 : angle;
}

// Lets an interpolation take the short way round: from 350 to 10 returns 370, a turn of 20 instead
// of 340. On a tie with the direct turn the shifted angle wins, so from 0 to 180 returns -180.
float ClosestRot(float from, float to) {
    const float directTurn = std::abs(to - from), turnToLower = std::abs(to - 360 - from),
                turnToHigher = std::abs(to + 360 - from);
    if (directTurn < turnToLower && directTurn < turnToHigher) return to;
    return turnToLower < turnToHigher ? to - 360 : to + 360;
}
Vector3 ClosestRot(Vector3 from, Vector3 to) {
    return {ClosestRot(from.x, to.x), ClosestRot(from.y, to.y), ClosestRot(from.z, to.z)};
}
float FindSide(Vector2 begin, Vector2 end, Vector2 point) {
    const Vector2 line = end - begin, offset = point - begin;
    return Signed(line.x * offset.y - line.y * offset.x);
}
float Signed(float v) { return v > 0 ? 1.0f : v < 0 ? -1.0f : 0.0f; }

bool LineLineIntersection(Vector3& output, Vector3 firstStart, Vector3 firstEnd, Vector3 secondStart,
                          Vector3 secondEnd) {
    constexpr float epsilon = 1e-5f;
    const Vector3 firstLine = firstEnd - firstStart, secondLine = secondEnd - secondStart,
                  startOffset = firstStart - secondStart;
    // Cross products on the ground. Divided by `denominator`, `t` is the fraction along the first
    // segment and `u` the one along the second. For (0, 0, 0) to (2, 0, 0) and (1, 0, -1) to (1,
    // 0, 1), they are 2 / 4 each, so the crossing is at x = 1.
    const float denominator = firstLine.x * secondLine.z - firstLine.z * secondLine.x;
    const float t = startOffset.z * secondLine.x - startOffset.x * secondLine.z;
    const float u = firstLine.x * startOffset.z - firstLine.z * startOffset.x;
    output = {};
    // Parallel lines must be handled before the divisions below.
    if (std::abs(denominator) <= epsilon) {
        const bool areCollinear = std::abs(t) <= epsilon && std::abs(u) <= epsilon;
        if (areCollinear) output = (firstStart + firstEnd) / 2.0f;
        return areCollinear;
    }
    auto isOnSegment = [&](float numerator) { return numerator / denominator >= 0 && numerator / denominator <= 1; };
    if (!isOnSegment(u) || !isOnSegment(t)) return false;
    output = Y(firstStart + firstLine * (t / denominator), 0);
    return true;
}

// Adds up steps in which gravity changes the velocity before the position moves. After n steps
// gravity has counted n * (n + 1) / 2 times, such as 3 times after 2 steps.
Vector3 GetTrajectoryPoint(Vector3 location, Vector3 velocity, Vector3 gravity, float timeStep) {
    return location + timeStep * (FIXED_STEP * velocity) +
           0.5f * (timeStep * timeStep + timeStep) * (FIXED_STEP * FIXED_STEP * gravity);
}
Vector3 PlotTrajectoryAtTime(Vector3 start, Vector3 startVelocity, float time, Vector3 gravity) {
    return start + startVelocity * time + 0.5f * time * time * gravity;
}
// Solves GetTrajectoryPoint for the velocity, with 50 steps per second. The two formulas must
// change together, and `time` must not be 0.
Vector3 GetTrajectoryVelocity(Vector3 location, Vector3 target, float time, Vector3 gravity) {
    const float stepCount = std::ceil(1 / FIXED_STEP) * time;
    return (target - location - 0.5f * (stepCount * stepCount + stepCount) * FIXED_STEP * FIXED_STEP * gravity) /
           (stepCount * FIXED_STEP);
}
Vector3 BallisticVel(Vector3 location, Vector3 target, float angle, Vector3 gravity) {
    const float radians = angle / DEGREES_PER_RADIAN, height = target.y - location.y;
    Vector3 offset = Y(target - location, 0);
    const float distance = length(offset);
    // Raises the flat offset until it points upwards at the launch angle; only its direction is
    // used afterwards.
    offset.y = distance * std::tan(radians);
    // Exact for a target at the same height: distance 10, 45 degrees and gravity 10 give speed 10.
    // A height difference is approximated as extra distance. The angle must lie between 0 and 90,
    // exclusive.
    const float speed = std::sqrt((distance + height / std::tan(radians)) * length(gravity) / std::sin(2 * radians));
    return speed * Normalized(offset);
}
Vector3 FindInitialVelocity(Vector3 startPosition, Vector3 finalPosition, Vector3 gravity, float maxHeightOffset,
                            float rangeOffset) {
    const Vector3 offset = Y(finalPosition - startPosition, 0);
    const float range = length(offset) + rangeOffset;
    const float apex = std::min(range * 0.5f, finalPosition.y + maxHeightOffset);
    // Times to rise from the start to the apex and to fall from there to the target. `gravity.y`
    // must be negative and the apex not below either end, or the roots are NaN.
    const float riseTime = std::sqrt(-2 * (apex - startPosition.y) / gravity.y);
    const float fallTime = std::sqrt(-2 * (apex - finalPosition.y) / gravity.y);
    // The horizontal speed covers the range in the whole flight time; the vertical speed is just
    // used up at the apex.
    return Y(Normalized(offset) * (range / (riseTime + fallTime)),
             std::sqrt(-2 * gravity.y * (apex - startPosition.y)));
}

// Stores only the four corners at -z, relative to the centre. Corners() derives the others by
// negation, which works because the box is symmetric about `origin`.
Box::Box(Vector3 center, Vector3 halfExtents)
    : localFrontTopLeft(-halfExtents.x, halfExtents.y, -halfExtents.z),
      localFrontTopRight(halfExtents.x, halfExtents.y, -halfExtents.z),
      localFrontBottomLeft(-halfExtents.x, -halfExtents.y, -halfExtents.z),
      localFrontBottomRight(halfExtents.x, -halfExtents.y, -halfExtents.z),
      origin(center) {}

// Turns the corners from their current position, so repeated calls accumulate.
void Box::Rotate(Quaternion rotation) {
    for (Vector3* corner : {&localFrontTopLeft, &localFrontTopRight, &localFrontBottomLeft, &localFrontBottomRight})
        *corner = rotation * *corner;
}

std::array<Vector3, 8> Box::Corners() const {
    const Vector3 a = localFrontTopLeft, b = localFrontTopRight, c = localFrontBottomLeft, d = localFrontBottomRight;
    return {origin + a, origin + b, origin + c, origin + d, origin - a, origin - b, origin - c, origin - d};
}

}  // namespace Utility
