/*
 * Easing curves for a time t from 0 to 1, and a table that selects one by number. The curves come
 * in two families that read their last argument differently: from 10 with an argument of 30, the
 * polynomial ones end at 40 and the sine, elastic and back ones at 30. EvaluateCurve starts at 0
 * with an argument of 1, where both readings agree. The curves written out here do not clamp t, so
 * callers must keep it in range.
 */
#include "game/battle/vehicle/model/curves.h"

#include <cmath>
#include <iterator>

namespace Quelto::Vehicle {
namespace {
constexpr float PI = 3.14159274f, OVERSHOOT = 1.70158f;

// Evaluates the polynomial from the inside out, without powers. There is no constant term, so t =
// 0 gives 0. At t = 1 the result is the sum of the coefficients, which must be 1 for a curve to
// end at b + c.
float Polynomial(float t, float c1, float c2, float c3 = 0, float c4 = 0, float c5 = 0) {
    return t * (c1 + t * (c2 + t * (c3 + t * (c4 + t * c5))));
}
// A sine with a period of 0.3, shifted by a quarter of it so that Wave(0) is -1. OutElastic relies
// on this to start at 1 - 1 = 0.
float Wave(float t) { return std::sin((t - 0.075f) * 2 * PI / 0.3f); }
}  // namespace

// b: start, c: change
float Curves::InOutCubic(float t, float b, float c) { return b + c * Polynomial(t, 0, 3, -2); }
// At half time the terms are 1.25 - 0.9375 + 0.1875 = 0.5, so the curve is halfway there.
float Curves::InOutQuintic(float t, float b, float c) { return b + c * Polynomial(t, 0, 0, 10, -15, 6); }
float Curves::InQuintic(float t, float b, float c) { return b + c * Polynomial(t, 0, 0, 0, 0, 1); }
float Curves::InQuartic(float t, float b, float c) { return b + c * Polynomial(t, 0, 0, 0, 1); }
float Curves::InCubic(float t, float b, float c) { return b + c * Polynomial(t, 0, 0, 1); }
float Curves::InQuadratic(float t, float b, float c) { return b + c * Polynomial(t, 0, 1); }
float Curves::OutQuintic(float t, float b, float c) { return b + c * Polynomial(t, 5, -10, 10, -5, 1); }
float Curves::OutQuartic(float t, float b, float c) { return b + c * Polynomial(t, 4, -6, 4, -1); }
float Curves::OutCubic(float t, float b, float c) { return b + c * Polynomial(t, 3, -3, 1); }
// Fast at both ends and flat in the middle, where t = 0.5 gives 1.5 - 1.5 + 0.5 = 0.5.
float Curves::OutInCubic(float t, float b, float c) { return b + c * Polynomial(t, 3, -6, 4); }
float Curves::OutInQuartic(float t, float b, float c) { return b + c * Polynomial(t, 4, -9, 6); }
// Runs past its target and comes back: t = 0.5 gives 3 - 2.25 + 0.5 = 1.25.
float Curves::OutBackCubic(float t, float b, float c) { return b + c * Polynomial(t, 6, -9, 4); }
float Curves::OutBackQuartic(float t, float b, float c) { return b + c * Polynomial(t, 8, -15, 10, -2); }
// Moves away from the target first: t = 0.5 gives -0.75 + 0.5 = -0.25, so users must cope with
// values outside the range from start to end.
float Curves::BackInCubic(float t, float b, float c) { return b + c * Polynomial(t, 0, -3, 4); }
float Curves::BackInQuartic(float t, float b, float c) { return b + c * Polynomial(t, 0, -3, 2, 2); }
float Curves::InElasticSmall(float t, float b, float c) { return b + c * Polynomial(t, 0, -5, 32, -59, 33); }
float Curves::InElasticBig(float t, float b, float c) { return b + c * Polynomial(t, 0, -10, 60, -105, 56); }
float Curves::OutElasticSmall(float t, float b, float c) { return b + c * Polynomial(t, 15, -67, 126, -106, 33); }
float Curves::OutElasticBig(float t, float b, float c) { return b + c * Polynomial(t, 20, -100, 200, -175, 56); }

// b: start, c: end
float Curves::InSine(float t, float b, float c) { return b + (c - b) * (1 - std::cos(t * PI / 2)); }
float Curves::OutSine(float t, float b, float c) { return b + (c - b) * std::sin(t * PI / 2); }
float Curves::InOutSine(float t, float b, float c) { return b + (c - b) * -0.5f * (std::cos(PI * t) - 1); }
float Curves::InElastic(float t, float b, float c) {
    // The ends are returned directly because the formula misses the start slightly: at t = 0 it
    // gives about -0.0005 of the distance.
    return t == 0 ? b : t == 1 ? c : b + (c - b) * -std::exp2(10 * (t - 1)) * Wave(t - 1);
}
float Curves::OutElastic(float t, float b, float c) {
    // Here it is the end that the formula misses, by about 0.0005 of the distance at t = 1.
    return t == 0 ? b : t == 1 ? c : b + (c - b) * (1 + std::exp2(-10 * t) * Wave(t));
}
// OVERSHOOT makes the curve swing back by about a tenth of the distance, near t = 0.42, before it
// goes forward.
float Curves::InBack(float t, float b, float c) { return b + (c - b) * t * t * ((OVERSHOOT + 1) * t - OVERSHOOT); }
float Curves::OutBack(float t, float b, float c) {
    // Time counted from the end, from -1 to 0. This mirrors InBack, so the swing of about a tenth
    // lies beyond the target.
    const float u = t - 1;
    return b + (c - b) * (u * u * ((OVERSHOOT + 1) * u + OVERSHOOT) + 1);
}

float Curves::EvaluateCurve(int mode, float t) {
    using Curve = float (*)(float, float, float);
    // The position in this table is the mode: 0 is Linear, 3 is InOutSine, 26 is BackInQuartic.
    // Inserting or moving an entry changes the curve behind existing mode numbers.
    static constexpr Curve curvesByMode[] = {
        Linear,      InOutCubic, InOutQuintic,   InOutSine,      InQuintic,   InQuartic,       InCubic,
        InQuadratic, OutElastic, InElasticSmall, InElasticBig,   InSine,      InBack,          OutQuintic,
        OutQuartic,  OutCubic,   OutInCubic,     OutInCubic,     OutElastic,  OutElasticSmall, OutElasticBig,
        OutSine,     OutBack,    OutBackCubic,   OutBackQuartic, BackInCubic, BackInQuartic};
    // A mode outside the table gives 0 for every t, so the value stays at its start and does not
    // reach 1.
    return mode < 0 || mode >= int(std::size(curvesByMode)) ? 0 : curvesByMode[mode](t, 0, 1);
}

}  // namespace Quelto::Vehicle
