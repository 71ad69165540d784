// Vectors, rotations, curves. Include this instead of GLM, which needs the settings below.
// The world is left-handed: x right, y up, z forward. Angles are degrees.
#pragma once
#ifndef GLM_FORCE_CTOR_INIT
#define GLM_FORCE_CTOR_INIT
#define GLM_FORCE_LEFT_HANDED
#endif
#include <algorithm>
#include <array>
#include <cstdint>
#include <glm/ext.hpp>
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <utility>
#include <vector>

#include "core/type_fwd.h"

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;  // its constructor takes w first; texts and files have x, y, z, w
using Matrix4 = glm::mat4;

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
    FIELDS(r, g, b, a)
};
struct Rect {  // (x, y) is the corner with the smallest coordinates
    float x = 0, y = 0, width = 0, height = 0;
    bool Contains(Vector2 point) const;
    bool operator==(const Rect&) const = default;
    FIELDS(x, y, width, height)
};
struct Bounds {  // to enclose points, start with {point, {}}: the default one contains the origin
    Vector3 center, size;
    void Include(Vector3 point);
    void Include(const Bounds& other);
    bool Contains(Vector3 point) const;
    Vector3 ClosestPoint(Vector3 point) const;
    FIELDS(center, size)
};
Bounds TransformBounds(const Bounds& box, const Matrix4& matrix);  // encloses the transformed box

Vector3 Normalized(Vector3 v);  // leaves a zero vector zero
Vector2 Normalized(Vector2 v);
Quaternion FromAngles(Vector3 degrees);  // (pitch, yaw, roll); the roll is applied first
Vector3 ToAngles(Quaternion rotation);   // each angle within [0, 360)
Quaternion LookRotation(Vector3 forward, Vector3 up = {0, 1, 0});
Quaternion AxisAngle(Vector3 axis, float degrees);

inline float Clamp01(float value) { return value > 0 ? std::min(value, 1.f) : 0; }  // 0 for NaN
std::array<std::uint8_t, 4> PackColor(Color color);                                 // clamped to 0..1

float Lerp(float a, float b, float t);  // t is clamped to 0..1
Vector3 Lerp(Vector3 a, Vector3 b, float t);
Color Lerp(Color a, Color b, float t);
Quaternion Lerp(Quaternion a, Quaternion b, float t);  // takes the shortest arc

float Angle(Vector3 a, Vector3 b);
float SignedAngle(Vector3 a, Vector3 b, Vector3 axis);  // positive from +z to +x around +y
float DeltaAngle(float from, float to);                 // result within (-180, 180]
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime);
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime);
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float deltaTime);
int ToInt(float value);  // toward zero; clamped to the range of int, NaN gives 0

enum class EEase { Linear, Step, Smooth };
NAMES(EEase, Linear, Step, Smooth)

// Smooth interpolation between keys of (time, value). The slope at a key is the harmonic mean of the slopes on both
// sides, or 0 where the curve changes direction.
float SmoothSlope(Vector2 previous, Vector2 key, Vector2 next);
float SmoothBetween(Vector2 from, float slopeFrom, Vector2 to, float slopeTo, float time);

class Curve {
public:
    EEase ease = EEase::Linear;
    std::vector<Vector2> keys;  // (time, value), sorted by time
    float At(float t) const;
    FIELDS(ease, keys)
};

struct GradientKey {
    float at = 0;
    Color color;
    FIELDS(at, color)
};
class Gradient {
public:
    std::vector<GradientKey> keys;  // sorted by `at`
    Color At(float t) const;
    FIELDS(keys)
};
