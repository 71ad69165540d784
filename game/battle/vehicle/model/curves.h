// Easing curves: the progress of a movement (mostly 0 to 1) for the elapsed share of its time.
#pragma once

// Modes for EInterpolationMode and MoveLerp::InterpolationMode. Both enums have a linear mode before these.
#define CURVE_MODES                                                                                             \
    InOutCubic, InOutQuintic, InOutSine, InQuintic, InQuartic, InCubic, InQuadratic, InElastic, InElasticSmall, \
        InElasticBig, InSine, InBack, OutQuintic, OutQuartic, OutCubic, OutInCubic, OutInQuartic, OutElastic,   \
        OutElasticSmall, OutElasticBig, OutSine, OutBack, OutBackCubic, OutBackQuartic, BackInCubic, BackInQuartic

namespace Quelto::Vehicle {

struct Curves {
    // These go from `start` to `start + change`.
    static float InOutCubic(float t, float start, float change), InOutQuintic(float t, float start, float change);
    static float InQuintic(float t, float start, float change), InQuartic(float t, float start, float change);
    static float InCubic(float t, float start, float change), InQuadratic(float t, float start, float change);
    static float OutQuintic(float t, float start, float change), OutQuartic(float t, float start, float change);
    static float OutCubic(float t, float start, float change), OutInCubic(float t, float start, float change);
    static float OutInQuartic(float t, float start, float change), OutBackCubic(float t, float start, float change);
    static float OutBackQuartic(float t, float start, float change), BackInCubic(float t, float start, float change);
    static float BackInQuartic(float t, float start, float change), InElasticSmall(float t, float start, float change);
    static float InElasticBig(float t, float start, float change), OutElasticSmall(float t, float start, float change);
    static float OutElasticBig(float t, float start, float change);
    // These go from `start` to `end`.
    static float InSine(float t, float start, float end), OutSine(float t, float start, float end);
    static float InOutSine(float t, float start, float end), InElastic(float t, float start, float end);
    static float OutElastic(float t, float start, float end), InBack(float t, float start, float end);
    static float OutBack(float t, float start, float end);

protected:
    // Evaluates the curve of the mode with this number at `t`. Returns 0 for unknown numbers. InElastic uses the curve
    // of OutElastic, and OutInQuartic that of OutInCubic.
    static float EvaluateCurve(int mode, float t);
    static float Linear(float t, float start, float change) { return start + change * t; }
};

}  // namespace Quelto::Vehicle
