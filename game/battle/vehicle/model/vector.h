// Vectors, rectangles and numbers of the driving model, which works without a World. y is up, the ground is x and z,
// angles are degrees.
#pragma once
#include <limits>
#include <string>

#include "core/maths.h"
#include "core/random.h"
#include "game/net/protocol/shared_records.h"

namespace Quelto::Vehicle {

class CVector : public CPosition {
public:
    static constexpr float kEpsilon = 1e-5f, kEpsilonNormalSqrt = 1e-15f;
    static const CVector Forward, Right, Left, Back;

    constexpr CVector(float x = 0, float y = 0, float z = 0) : CPosition{x, y, z} {}
    explicit CVector(Vector3 v) : CVector(v.x, v.y, v.z) {}

    friend CVector operator+(CVector a, CVector b) { return {a.X + b.X, a.Y + b.Y, a.Z + b.Z}; }
    friend CVector operator-(CVector a, CVector b) { return {a.X - b.X, a.Y - b.Y, a.Z - b.Z}; }
    friend CVector operator*(CVector a, CVector b) { return {a.X * b.X, a.Y * b.Y, a.Z * b.Z}; }
    friend CVector operator*(CVector v, float by) { return {v.X * by, v.Y * by, v.Z * by}; }
    friend CVector operator*(float by, CVector v) { return v * by; }
    friend CVector operator/(CVector v, float by) { return {v.X / by, v.Y / by, v.Z / by}; }
    CVector operator-() const { return {-X, -Y, -Z}; }

    // -- functions that change this vector
    CVector& Normalize() { return *this = Normalize(*this); }
    CVector& One() { return *this = {1, 1, 1}; }
    CVector& Zero() { return *this = {}; }

    CVector Copy() const { return *this; }
    CVector normalized() const { return Normalize(*this); }
    float magnitude() const { return Magnitude(*this); }
    float sqrMagnitude() const { return SqrMagnitude(*this); }
    CVector Rotate(float degrees) const;  // around the vertical axis; sets Y to 0
    std::string ToDebug() const;

    static CVector Normalize(CVector value);  // leaves a zero vector zero
    static float Magnitude(CVector vector);
    static float SqrMagnitude(CVector vector) { return Dot(vector, vector); }
    static CVector Lerp(CVector from, CVector to, float delta) { return from + (to - from) * delta; }  // not clamped
    static float Dot(CVector lhs, CVector rhs) { return lhs.X * rhs.X + lhs.Y * rhs.Y + lhs.Z * rhs.Z; }
    static CVector Cross(CVector lhs, CVector rhs);
    static double Distance(CVector lhs, CVector rhs);
    static float Angle(CVector from, CVector to);  // 0 to 180; 0 if a vector has no length
    static float SignedAngle(CVector from, CVector to, CVector axis);
    static CVector ClampMagnitude(CVector vector, float maxLength);
    static bool LineLineIntersection(CVector& output, CVector a0, CVector a1, CVector b0, CVector b1);
    static CVector SmoothDamp(CVector current, CVector target, CVector& currentVelocity, float smoothTime,
                              float maxSpeed, float deltaTime);
    static CVector Direction(CVector from, CVector to) { return Normalize(to - from); }
    static CVector DirectionAndLength(CVector from, CVector to) { return to - from; }
    static bool IsForward(CVector pos, CVector dir, CVector targetPos) {
        return Dot(dir, Direction(pos, targetPos)) >= 0;
    }
};
inline constexpr CVector CVector::Forward{0, 0, 1}, CVector::Right{1, 0, 0}, CVector::Left{-1, 0, 0},
    CVector::Back{0, 0, -1};

struct CMath {
    static constexpr double PI = 3.141592653589793, PI05 = PI / 2, PI2 = PI * 2;
    static constexpr double Deg2Rad = PI / 180, Rad2Deg = 180 / PI;
    static constexpr float Infinity = std::numeric_limits<float>::infinity();
    static const float Epsilon;  // the smallest number that this processor distinguishes from 0

    static float Lerp(float b, float c, float t) { return (c - b) * t + b; }  // from b to c, not clamped
    static int IsEdge(float v) { return v <= 0 ? -1 : v >= 1 ? 1 : 0; }       // -1: at 0 or below; 1: at 1 or above
    static float Abs(float value) { return value < 0 ? -value : value; }
    static float Clamp(float value, float min, float max);  // the bounds may come in any order
    static float Clamp01(float value) { return Clamp(value, 0, 1); }
    template <class T>
    static void Swap(T& rhs, T& lhs) {
        std::swap(rhs, lhs);
    }
    static double Range(SeededRandom& random, double minValue, double maxValue);
    static int RandomRange(int minValue, int maxValue);  // excludes the greater bound
    static float RandomRange(float minValue, float maxValue);
};

// A rectangle that lies flat, parallel to the x and z axes. Touching rectangles count as overlapping.
class CBounds {
public:
    CVector Position, Pivot, Size;  // Pivot: from Position to the centre; corners and the circle test ignore it

    CVector A() const { return Corner(-1, 1); }
    CVector B() const { return Corner(1, 1); }
    CVector C() const { return Corner(1, -1); }
    CVector D() const { return Corner(-1, -1); }
    void SetSize(CVector size) { Size = size; }
    CVector GetPosition() const { return Position + Pivot; }
    bool Intersection(const CBounds& other) const;
    bool Intersection(CVector center, float radius) const;

private:
    CVector Corner(float x, float z) const { return {Position.X + x * Size.X / 2, 0, Position.Z + z * Size.Z / 2}; }
};

}  // namespace Quelto::Vehicle
