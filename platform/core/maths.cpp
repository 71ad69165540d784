/*
 * Does the arithmetic for boxes, rotations, colours, damped motion and keyed curves. Much of it
 * deals with inputs that would otherwise divide by zero or give an unstable result, such as zero
 * vectors, parallel directions or keys at the same time. The functions keep no state: damping
 * stores its velocity in the caller's variable, which has to be passed again at the next step.
 * Curves and gradients look up the two keys around a time and blend between them.
 */
#include "core/maths.h"

#include <algorithm>
#include <climits>

namespace {
constexpr double DEGREES_PER_RADIAN = 180 / 3.14159265358979323846;

// Adds one turn at most, so the input must not be below -360. An angle of -1e-9 becomes 360 when
// rounded to a float and is returned as 0; the test for 0 also turns -0 into 0.
float Angle360(double degrees) {  // returns an angle within [0, 360), also after rounding to a float
    const float angle = float(degrees < 0 ? degrees + 360 : degrees);
    return angle >= 360 || angle == 0 ? 0.f : angle;
}

struct Spring {  // critically damped; `decay` approximates exp(-frequency * deltaTime)
    float frequency, decay;
    Spring(float time, float deltaTime) : frequency(2 / std::max(time, 0.0001f)) {
        const float x = frequency * deltaTime;
        decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    }
};

}  // namespace

bool Rect::Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }

void Bounds::Include(Vector3 point) { Include(Bounds{point, {}}); }
void Bounds::Include(const Bounds& other) {
    const Vector3 lowCorner = min(center - size * 0.5f, other.center - other.size * 0.5f);
    const Vector3 highCorner = max(center + size * 0.5f, other.center + other.size * 0.5f);
    center = (lowCorner + highCorner) * 0.5f;
    size = highCorner - lowCorner;
}
bool Bounds::Contains(Vector3 point) const { return all(lessThanEqual(abs(point - center), size * 0.5f)); }
Vector3 Bounds::ClosestPoint(Vector3 point) const { return clamp(point, center - size * 0.5f, center + size * 0.5f); }

// The absolute matrix columns add up how far each side of the box reaches along each world axis. A
// quarter turn around z makes a size of (2, 4, 6) into (4, 2, 6). Translation moves only the
// centre.
Bounds TransformBounds(const Bounds& box, const Matrix4& matrix) {
    return {Vector3(matrix * Vector4(box.center, 1)), abs(Vector3(matrix[0])) * box.size.x +
                                                          abs(Vector3(matrix[1])) * box.size.y +
                                                          abs(Vector3(matrix[2])) * box.size.z};
}

Vector3 Normalized(Vector3 v) {
    const float size = length(v);
    return size > 0 ? v / size : Vector3();
}
Vector2 Normalized(Vector2 v) {
    const float size = length(v);
    return size > 0 ? v / size : Vector2();
}

Quaternion AxisAngle(Vector3 axis, float degrees) { return angleAxis(glm::radians(degrees), Normalized(axis)); }

Quaternion FromAngles(Vector3 degrees) {
    return AxisAngle({0, 1, 0}, degrees.y) * AxisAngle({1, 0, 0}, degrees.x) * AxisAngle({0, 0, 1}, degrees.z);
}

Vector3 ToAngles(Quaternion rotation) {
    const glm::dquat exactRotation =
        normalize(glm::dquat(rotation));  // in float precision, a roll of 0 would become 359.9999
    const glm::dvec3 f = exactRotation * glm::dvec3(0, 0, 1), u = exactRotation * glm::dvec3(0, 1, 0),
                     r = exactRotation * glm::dvec3(1, 0, 0);
    const double pitch = std::asin(std::clamp(-f.y, -1.0, 1.0)) * DEGREES_PER_RADIAN;
    // Looking almost straight up or down, yaw and roll turn around the same line and can't be told
    // apart. The roll is then reported as 0, and the yaw is read from the right vector, since f.x
    // and f.z are close to 0.
    if (std::abs(f.y) > 0.99999) return {Angle360(pitch), Angle360(std::atan2(-r.z, r.x) * DEGREES_PER_RADIAN), 0};
    return {Angle360(pitch), Angle360(std::atan2(f.x, f.z) * DEGREES_PER_RADIAN),
            Angle360(std::atan2(r.y, u.y) * DEGREES_PER_RADIAN)};
}

Quaternion LookRotation(Vector3 forward, Vector3 up) {
    const Vector3 f = Normalized(forward);
    if (f == Vector3()) return {1, 0, 0, 0};
    Vector3 right = cross(Normalized(up), f);
    // The cross product vanishes if `up` is zero or parallel to f. Another right vector is then
    // derived from the x axis, or from the y axis if f lies close to x. Looking along (0, 1, 0)
    // gives (1, 0, 0).
    if (dot(right, right) < 1e-10f) right = std::abs(f.x) < 0.9f ? Vector3(1, 0, 0) - f * f.x : cross({0, 1, 0}, f);
    right = Normalized(right);
    return normalize(quat_cast(glm::mat3(right, cross(f, right), f)));
}

std::array<std::uint8_t, 4> PackColor(Color color) {
    // Adding 0.5 makes the cast round to the nearest step: 0.5 gives 127.5 + 0.5 = 128. Clamping
    // comes first because casting a float that doesn't fit is undefined.
    const auto toByte = [](float channel) { return std::uint8_t(Clamp01(channel) * 255 + 0.5f); };
    return {toByte(color.r), toByte(color.g), toByte(color.b), toByte(color.a)};
}

float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
Vector3 Lerp(Vector3 a, Vector3 b, float t) { return a + (b - a) * Clamp01(t); }
Color Lerp(Color a, Color b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}
Quaternion Lerp(Quaternion a, Quaternion b, float t) { return slerp(a, b, Clamp01(t)); }

// Unlike acos, this stays accurate near 0 and 180 degrees and needs no unit vectors.
float Angle(Vector3 a, Vector3 b) { return glm::degrees(std::atan2(length(cross(a, b)), dot(a, b))); }
float SignedAngle(Vector3 a, Vector3 b, Vector3 axis) {
    return dot(axis, cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}
float DeltaAngle(float from, float to) {
    // From 350 to 10 the difference is -340, and the remainder gives 20.
    const float difference = std::remainder(to - from, 360.f);
    return difference == -180 ? 180 : difference;
}

// Moves a spring by one step. From 0 to 10 at rest, with smoothTime 1 and deltaTime 0.1, the
// frequency is 2 and decay about 0.819; offset -10 and step -2 give a result of 10 - 12 * 0.819,
// about 0.17, and a velocity of about 3.28. The step must be computed before the velocity is
// overwritten.
template <class T>
static T Damp(T current, T target, T& velocity, float smoothTime, float deltaTime) {
    if (deltaTime <= 0) return current;
    const Spring spring(smoothTime, deltaTime);
    const T offset = current - target, step = (velocity + spring.frequency * offset) * deltaTime;
    velocity = (velocity - spring.frequency * step) * spring.decay;
    const T result = target + (offset + step) * spring.decay;
    // A negative product means that the step went past the target, so the motion stops there
    // instead of swinging back.
    if (glm::dot(offset, result - target) >= 0) return result;
    velocity = {};
    return target;
}
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime) {
    return Damp(current, target, velocity, smoothTime, deltaTime);
}
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime) {
    return Damp(current, target, velocity, smoothTime, deltaTime);
}
// Steers to the equivalent of the target nearest to `current`: from 350 to 10 it heads for 370.
// The result isn't wrapped to 0..360.
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float deltaTime) {
    return SmoothDamp(current, current + DeltaAngle(current, target), velocity, smoothTime, deltaTime);
}

int ToInt(float value) {
    if (std::isnan(value)) return 0;
    // INT_MAX has no exact float, so the test uses 2^31, the first value that no longer fits.
    // -2^31 does fit, hence the strict comparison below.
    if (value >= 2147483648.f) return INT_MAX;
    return value < -2147483648.f ? INT_MIN : int(value);
}

static float Slope(Vector2 from, Vector2 to) { return to.x > from.x ? (to.y - from.y) / (to.x - from.x) : 0; }

float SmoothSlope(Vector2 previous, Vector2 key, Vector2 next) {
    const float a = Slope(previous, key), b = Slope(key, next);
    // Slopes of 1 and 3 give 2 * 3 / 4 = 1.5. The test for equal signs also keeps a + b from being
    // 0.
    return a * b > 0 ? 2 * a * b / (a + b) : 0;
}

// A cubic Hermite curve, which needs to.x to differ from from.x. The slopes are per unit of time,
// so they are scaled by the span.
float SmoothBetween(Vector2 from, float slopeFrom, Vector2 to, float slopeTo, float time) {
    const float span = to.x - from.x, t = (time - from.x) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.y + (3 * t2 - 2 * t3) * to.y +
           span * ((t3 - 2 * t2 + t) * slopeFrom + (t3 - t2) * slopeTo);
}

float Curve::At(float t) const {
    if (keys.empty()) return 0;
    // Finds the first key later than t, so a.x <= t < b.x below and the divisions by b.x - a.x are
    // never by zero. Of several keys at the same time, the last one applies from that time on.
    const auto nextKey =
        std::upper_bound(keys.begin(), keys.end(), t, [](float at, Vector2 key) { return at < key.x; });
    if (nextKey == keys.begin()) return keys.front().y;
    if (nextKey == keys.end()) return keys.back().y;

    const Vector2 a = nextKey[-1], b = *nextKey;
    if (ease == EEase::Step) return a.y;
    if (ease == EEase::Linear) return a.y + (b.y - a.y) * ((t - a.x) / (b.x - a.x));
    // The first and last keys get a slope of 0, so a smooth curve starts and ends flat.
    const bool hasPrevious = nextKey - 1 != keys.begin(), hasNext = nextKey + 1 != keys.end();
    return SmoothBetween(a, hasPrevious ? SmoothSlope(nextKey[-2], a, b) : 0, b,
                         hasNext ? SmoothSlope(a, b, nextKey[1]) : 0, t);
}

Color Gradient::At(float t) const {
    if (keys.empty()) return {};
    // The same search as in Curve::At(): times outside the keys take the colour of the nearest
    // end.
    const auto nextKey =
        std::upper_bound(keys.begin(), keys.end(), t, [](float at, const GradientKey& key) { return at < key.at; });
    if (nextKey == keys.begin()) return keys.front().color;
    if (nextKey == keys.end()) return keys.back().color;
    return Lerp(nextKey[-1].color, nextKey->color, (t - nextKey[-1].at) / (nextKey->at - nextKey[-1].at));
}
