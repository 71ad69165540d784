// Vectors, angles, intersections and trajectories. Angles are degrees; y is up.
#pragma once
#include <array>
#include <span>

#include "core/flag.h"
#include "core/maths.h"

namespace Utility {

inline constexpr float kEpsilonNormalSqrt = 1e-15f;

// -- copies with one coordinate changed
inline Vector2 X(Vector2 v, float x) { return {x, v.y}; }
inline Vector2 Y(Vector2 v, float y) { return {v.x, y}; }
inline Vector3 X(Vector3 v, float value) { return {value, v.y, v.z}; }
inline Vector3 Y(Vector3 v, float value) { return {v.x, value, v.z}; }
inline Vector3 Z(Vector3 v, float value) { return {v.x, v.y, value}; }
inline Vector3 X_Inverse(Vector3 v) { return {-v.x, v.y, v.z}; }
inline Vector3 Y_Inverse(Vector3 v) { return {v.x, -v.y, v.z}; }
inline Vector3 Z_Inverse(Vector3 v) { return {v.x, v.y, -v.z}; }
inline Vector3 X_Add(Vector3 v, float value) { return {v.x + value, v.y, v.z}; }
inline Vector3 Y_Add(Vector3 v, float value) { return {v.x, v.y + value, v.z}; }
inline Vector3 Z_Add(Vector3 v, float value) { return {v.x, v.y, v.z + value}; }
inline Vector2 ToVector2(Vector3 v) { return {v.x, v.y}; }

// -- directions and distances
using UnitLength = Flag<struct UnitLengthTag>;
inline constexpr UnitLength KEEP_LENGTH = false;
Vector3 Direction(Vector3 from, Vector3 to, bool isNormalized = true);
Vector3 DirectionXZ(Vector3 from, Vector3 to, UnitLength isNormalized = true);  // along the ground
float Linear(float start, float end, float value);                              // not clamped
Vector3 Linear(Vector3 start, Vector3 end, float value);
Vector3 Clamp(Vector3 vec, Vector3 min, Vector3 max);
Vector3 ClampBounds(Vector3 vec, Vector3 min, Vector3 max);  // for y, `max` is the lower limit and `min` the upper one
bool V3Approximate(Vector3 a, Vector3 b);                    // closer than 0.1
bool V3Equal(Vector3 a, Vector3 b);                          // closer than 0.01
inline float Dot(Vector3 lhs, Vector3 rhs) { return dot(lhs, rhs); }
Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Vector3 angles);
Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Quaternion rotation);
float SortingCenterX(int32_t index, int32_t count, int32_t distance);  // x of an item in a row centred on 0
Vector3 CalcCenter(std::span<const Vector3> positions);                // (0, 0, 0) if empty

// -- angles
float Angle(Vector3 from, Vector3 to);
float AngleSigned(Vector3 lhs, Vector3 rhs, Vector3 n);      // about the axis n, within -180..180
float AngleDir(Vector3 fwd, Vector3 targetDir, Vector3 up);  // 1: to the right, -1: to the left, 0: neither
float CalculateAngle(Vector3 fwd, Vector3 targetDir);        // clockwise, within 0..360
float Angle(float rawAngle);                                 // adds or subtracts one turn, to reach 0..360
float HalfAngle(float rawAngle);                             // -180..180, for angles within -540..540
float ClosestRot(float from, float to);  // `to`, or one turn more or less if that is closer to `from`
Vector3 ClosestRot(Vector3 from, Vector3 to);
float FindSide(Vector2 begin, Vector2 end, Vector2 point);  // 1 if left of the line, -1 if right of it, 0 if on it
float Signed(float v);                                      // 1, -1 or 0

// Finds where two segments cross on the ground. If both are on one line, `output` is the middle of the first.
bool LineLineIntersection(Vector3& output, Vector3 firstStart, Vector3 firstEnd, Vector3 secondStart,
                          Vector3 secondEnd);

// -- throws. `gravity` is in units per second²
inline constexpr float FIXED_STEP = 0.02f;  // seconds of one physics step
Vector3 GetTrajectoryPoint(Vector3 location, Vector3 velocity, Vector3 gravity, float timeStep);  // steps, not seconds
Vector3 PlotTrajectoryAtTime(Vector3 start, Vector3 startVelocity, float time, Vector3 gravity);
// These estimate the initial velocity of a throw that hits the target: in `time` seconds, with the launch angle
// `angle`, or rising at most `maxHeightOffset` above the target.
Vector3 GetTrajectoryVelocity(Vector3 location, Vector3 target, float time, Vector3 gravity);
Vector3 BallisticVel(Vector3 location, Vector3 target, float angle, Vector3 gravity);
Vector3 FindInitialVelocity(Vector3 startPosition, Vector3 finalPosition, Vector3 gravity, float maxHeightOffset = 0.6f,
                            float rangeOffset = 0.11f);

// A box that can be rotated about its centre.
struct Box {
    Vector3 localFrontTopLeft, localFrontTopRight, localFrontBottomLeft, localFrontBottomRight, origin;
    Box(Vector3 center, Vector3 halfExtents);
    Box(Vector3 center, Vector3 halfExtents, Quaternion rotation) : Box(center, halfExtents) { Rotate(rotation); }
    void Rotate(Quaternion rotation);
    // Returns the corners in world coordinates: first those of the fields, then the diagonally opposite ones.
    std::array<Vector3, 8> Corners() const;
};

}  // namespace Utility
