// Curves through or towards a few points. The parameter goes from 0 to 1 and isn't clamped.
#pragma once
#include "core/maths.h"

struct Bezierfloat {
    float m_Start = 0, m_Ctrl = 0, m_End = 0, m_Result = 0;
    void Set(float start, float ctrl, float end);
    float GetResult(float fraction);
    FIELDS(m_Start, m_Ctrl, m_End, m_Result)
};

struct Bezier2 {
    Vector2 m_vStart, m_vCtrl, m_vEnd, m_vResult;
    void Set(Vector2 start, Vector2 ctrl, Vector2 end);
    Vector3 GetVec2(float fraction);  // z is 0
    FIELDS(m_vStart, m_vCtrl, m_vEnd, m_vResult)
};

struct Bezier3 {
    Vector3 m_vStart, m_vCtrl, m_vEnd, m_vResult;
    void Set(Vector3 start, Vector3 ctrl, Vector3 end);
    Vector3 GetVec3(float fraction);
    FIELDS(m_vStart, m_vCtrl, m_vEnd, m_vResult)
};

struct Bezier4 {
    Vector3 m_vStart, m_vCtrl1, m_vCtrl2, m_vEnd;
    void Set(Vector3 vStart, Vector3 vCtrl1, Vector3 vCtrl2, Vector3 vEnd);
    Vector3 GetVec3(float fraction) const;
    FIELDS(m_vStart, m_vCtrl1, m_vCtrl2, m_vEnd)
};

struct CatmullRomSpline {
    static Vector3 PointOnCurve(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t);  // between p1 and p2
};
