/*
 * Evaluates curves at a fraction. Each Bezier struct uses the points of its last Set; the three
 * quadratic ones share QuadraticBezier and also keep the latest value in their result field, so
 * their getters aren't const. Bezier4 stores only its points, and CatmullRomSpline holds no state.
 */
#include "game/rules/curves.h"

namespace {
// The weights sum to 1 for each t, so t = 0 gives `start` and t = 1 gives `end`. The curve is only
// drawn towards `ctrl`: 0, 10, 0 at t = 0.5 gives 5.
template <class V>
V QuadraticBezier(V start, V ctrl, V end, float t) {
    const float inverse = 1 - t;
    return inverse * inverse * start + 2 * inverse * t * ctrl + t * t * end;
}
}  // namespace

void Bezierfloat::Set(float start, float ctrl, float end) {
    m_Start = start;
    m_Ctrl = ctrl;
    m_End = end;
}
float Bezierfloat::GetResult(float fraction) { return m_Result = QuadraticBezier(m_Start, m_Ctrl, m_End, fraction); }

void Bezier2::Set(Vector2 start, Vector2 ctrl, Vector2 end) {
    m_vStart = start;
    m_vCtrl = ctrl;
    m_vEnd = end;
}
Vector3 Bezier2::GetVec2(float fraction) {
    m_vResult = QuadraticBezier(m_vStart, m_vCtrl, m_vEnd, fraction);
    return {m_vResult, 0};
}

void Bezier3::Set(Vector3 start, Vector3 ctrl, Vector3 end) {
    m_vStart = start;
    m_vCtrl = ctrl;
    m_vEnd = end;
}
Vector3 Bezier3::GetVec3(float fraction) { return m_vResult = QuadraticBezier(m_vStart, m_vCtrl, m_vEnd, fraction); }

void Bezier4::Set(Vector3 vStart, Vector3 vCtrl1, Vector3 vCtrl2, Vector3 vEnd) {
    m_vStart = vStart;
    m_vCtrl1 = vCtrl1;
    m_vCtrl2 = vCtrl2;
    m_vEnd = vEnd;
}
Vector3 Bezier4::GetVec3(float fraction) const {
    const float t = fraction, rest = 1 - t;
    return rest * rest * rest * m_vStart + 3 * rest * rest * t * m_vCtrl1 + 3 * rest * t * t * m_vCtrl2 +
           t * t * t * m_vEnd;
}

// Gives p1 at t = 0 and p2 at t = 1. The slopes there are (p2 - p0) / 2 and (p3 - p1) / 2, so
// pieces that advance by one point join smoothly.
Vector3 CatmullRomSpline::PointOnCurve(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
    return 0.5f * (2.0f * p1 + (p2 - p0) * t + (2.0f * p0 - 5.0f * p1 + 4.0f * p2 - p3) * (t * t) +
                   (3.0f * p1 - p0 - 3.0f * p2 + p3) * (t * t * t));
}
