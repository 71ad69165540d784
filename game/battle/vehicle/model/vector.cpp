/*
 * Implements the vector, random and rectangle calculations that the lane and the vehicle build on.
 * The functions keep no state between calls; SmoothDamp leaves its velocity with the caller, who
 * passes it in again for the next step.
 */
#include "game/battle/vehicle/model/vector.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "game/rules/geometry.h"
#include "game/rules/positions.h"

namespace Quelto::Vehicle {

const float CMath::Epsilon = [] {
    // The volatile read makes the multiplication happen at run time, on the processor whose
    // handling of tiny numbers is being tested.
    volatile float smallestFloat = std::numeric_limits<float>::denorm_min();  // a processor may treat it as 0
    return smallestFloat * 1.0f == 0 ? std::numeric_limits<float>::min() : smallestFloat;
}();

// -- CVector

std::string CVector::ToDebug() const { return Format("{0} {1} {2}", X, Y, Z); }

// Positive angles turn from +z toward +x: Forward rotated by 90 gives about {1, 0, 0}, which is
// Right.
CVector CVector::Rotate(float degrees) const {
    const float radians = degrees * 0.017453292f;
    const float cosine = float(std::cos(double(radians))), sine = float(std::sin(double(radians)));
    return {X * cosine + Z * sine, 0, Z * cosine - X * sine};
}

CVector CVector::Normalize(CVector value) {
    const float length = Magnitude(value);
    // Avoids dividing by 0. Vectors so short that their squared length underflows, such as {1e-30,
    // 0, 0}, also become zero.
    return length > std::numeric_limits<float>::denorm_min() ? value / length : CVector();
}
float CVector::Magnitude(CVector vector) { return std::sqrt(SqrMagnitude(vector)); }
double CVector::Distance(CVector lhs, CVector rhs) { return Magnitude(lhs - rhs); }
CVector CVector::Cross(CVector lhs, CVector rhs) {
    return {lhs.Y * rhs.Z - lhs.Z * rhs.Y, lhs.Z * rhs.X - lhs.X * rhs.Z, lhs.X * rhs.Y - lhs.Y * rhs.X};
}

float CVector::Angle(CVector from, CVector to) {
    const float lengthProduct = std::sqrt(SqrMagnitude(from) * SqrMagnitude(to));
    if (lengthProduct < kEpsilonNormalSqrt) return 0;
    // Rounding can push the quotient slightly past 1, where acos would return NaN, hence the
    // clamp.
    return std::acos(std::clamp(Dot(from, to) / lengthProduct, -1.0f, 1.0f)) * float(CMath::Rad2Deg);
}
float CVector::SignedAngle(CVector from, CVector to, CVector axis) {
    return Angle(from, to) * Utility::Signed(Dot(axis, Cross(from, to)));
}
CVector CVector::ClampMagnitude(CVector vector, float maxLength) {
    // Comparing squares saves a square root for short vectors. A huge maxLength squares to
    // infinity, so nothing is cut; UpdateSync relies on this.
    return SqrMagnitude(vector) > maxLength * maxLength ? Normalize(vector) * maxLength : vector;
}

bool CVector::LineLineIntersection(CVector& output, CVector a0, CVector a1, CVector b0, CVector b1) {
    using Utility::ToVector3;
    Vector3 intersection;
    const bool doLinesIntersect =
        Utility::LineLineIntersection(intersection, ToVector3(a0), ToVector3(a1), ToVector3(b0), ToVector3(b1));
    // Assigned even if the lines don't meet, so check the result before using the output.
    output = CVector(intersection);
    return doLinesIntersect;
}

// Moves like a critically damped spring: quick at first, then slowing down near the target. The
// decay factor approximates exp(-x): a smoothTime of 1 and a deltaTime of 0.25 give x = 0.5 and a
// decay of about 0.606.
CVector CVector::SmoothDamp(CVector current, CVector target, CVector& currentVelocity, float smoothTime, float maxSpeed,
                            float deltaTime) {
    smoothTime = std::max(smoothTime, 0.0001f);
    const float omega = 2 / smoothTime, x = omega * deltaTime;
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    // The speed limit works by pulling the target closer: with maxSpeed 24 and smoothTime 1, a
    // target 100 away is treated as one 24 away.
    const CVector change = ClampMagnitude(current - target, maxSpeed * smoothTime), clampedTarget = current - change;
    const CVector step = (currentVelocity + omega * change) * deltaTime;
    currentVelocity = (currentVelocity - omega * step) * decay;
    const CVector output = clampedTarget + (change + step) * decay;
    // A positive product means that the step went past the target. It then ends exactly there,
    // without velocity, so that it doesn't swing back.
    if (Dot(target - current, output - target) <= 0) return output;
    currentVelocity = {};
    return target;
}

// -- CMath

float CMath::Clamp(float value, float min, float max) {
    if (min > max) std::swap(min, max);
    return value < min ? min : value > max ? max : value;
}
double CMath::Range(SeededRandom& random, double minValue, double maxValue) {
    if (minValue > maxValue) std::swap(minValue, maxValue);
    return minValue + (maxValue - minValue) * (random.Next() * (1.0 / std::numeric_limits<int32_t>::max()));
}
int CMath::RandomRange(int minValue, int maxValue) {
    return Random::Int(std::min(minValue, maxValue), std::max(minValue, maxValue));
}
float CMath::RandomRange(float minValue, float maxValue) {
    if (minValue > maxValue) std::swap(minValue, maxValue);
    // A float holds whole numbers up to 2^24 exactly, so each draw becomes a fraction without
    // rounding.
    constexpr int stepCount = 1 << 24;
    return minValue + (maxValue - minValue) * (float(Random::Int(0, stepCount)) / float(stepCount));
}

// -- CBounds

bool CBounds::Intersection(const CBounds& other) const {
    const CVector offset = GetPosition() - other.GetPosition();
    return CMath::Abs(offset.X) <= (Size.X + other.Size.X) / 2 && CMath::Abs(offset.Z) <= (Size.Z + other.Size.Z) / 2;
}

bool CBounds::Intersection(CVector center, float radius) const {
    const float halfX = Size.X / 2, halfZ = Size.Z / 2;
    const float x = CMath::Abs(center.X - Position.X), z = CMath::Abs(center.Z - Position.Z);
    // Early exit: with a Size.X of 60 and a radius of 10, a centre more than 40 away along x can't
    // touch.
    if (x > halfX + radius || z > halfZ + radius) return false;
    const float edgeDistanceX = CMath::Abs(x - halfX), edgeDistanceZ = CMath::Abs(z - halfZ);
    if (edgeDistanceX <= halfX || edgeDistanceZ <= halfZ) return true;
    return (edgeDistanceX - halfX) * (edgeDistanceX - halfX) + (edgeDistanceZ - halfZ) * (edgeDistanceZ - halfZ) <=
           radius * radius;
}

}  // namespace Quelto::Vehicle
