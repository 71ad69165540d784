// The lane of one vehicle: a band across the arena that moves closer to the other team during the battle, and a point
// that wanders in it. The vehicle drives to random places around this point.
#pragma once
#include <algorithm>
#include <vector>

#include "game/battle/vehicle/model/vector.h"
#include "game/net/protocol/enums.h"
#include "game/rules/lane_steps.h"

namespace Quelto::Vehicle {

struct CStep {  // applies while FinishTime <= remaining seconds < StartTime
    float StartTime = 0, FinishTime = 0;
    float Near = 0, Far = 0, Distance = 0;  // Distance: the lane's z; Near and Far: its edges, relative to Distance
    bool IsMove = false;                    // the lane changes gradually from the previous step's values to these
    float BeginSeconds() const { return StartTime; }
    float EndSeconds() const { return FinishTime; }
    bool IsGradual() const { return IsMove; }
};

class CVehicleMoveLogic {
public:
    CVector Range;          // half the size of the box around the wandering point
    float MovingCycle = 0;  // seconds
    bool IsCycle = false;   // set once per cycle; this class never resets it

    void Initialize(ETeam team);
    void Play(float x, float y);
    void Update(float secondsLeft, float deltaTime);  // secondsLeft: until the battle ends

    void GetZ(float secondsLeft, float& z, float& near, float& far) const;
    CVector GetPosition(float xRate, float yRate) const;  // the result's Y is the depth, not the height
    CVector GetPosition3D(float xRate, float yRate) const;
    CVector CurrentPosition() const { return GetPosition3D(m_currPointX, m_currPointY); }
    CVector Center() const { return GetPosition3D(0.5f, 0.5f); }
    CVector GetFarPosition3D(float xRate) const { return GetPosition3D(xRate, 1); }
    CVector GetFarPosition3D() const { return GetFarPosition3D(m_currPointX); }
    void GetRange(float xRate, float yRate, float& x0, float& x1, float& y0, float& y1) const;
    CVector GetRandomPosition3D() const;
    float GetRangeX(bool isRightSide) const;   // x of the lane's right or left side
    void Clamp(CVector& a, CVector& b) const;  // cuts the line to the lane: a moves to the near edge, b to the far edge
    bool Inside(CVector position) const;

    float Width() const { return CMath::Abs(m_near.X - m_far.X); }
    float HalfWidth() const { return Width() / 2; }
    float Distance() const { return CMath::Abs(m_near.Y - m_far.Y); }
    CVector Size() const { return {Width(), 0, Distance()}; }
    CVector DirectionOriginal() const { return {0, 0, -m_sign}; }
    CVector Near() const { return m_near; }  // X: one side, Y: the near edge's depth
    CVector Far() const { return m_far; }
    const std::vector<CStep>& Step() const { return m_steps; }
    float CurrentX() const { return m_currPointX; }
    float CurrentY() const { return m_currPointY; }

private:
    std::vector<CStep> m_steps;
    CVector m_stepTime, m_stepLength, m_near, m_far, m_direction;
    float m_currPointX = 0, m_currPointY = 0;  // 0 to 1: from m_far.X to m_near.X, from m_near.Y to m_far.Y
    float m_sign = 0, m_stepDelta = 0, m_cycleTimer = 0;
};

}  // namespace Quelto::Vehicle
