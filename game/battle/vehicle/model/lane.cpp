/*
 * Turns the remaining battle time into the depth of a lane's edges and lets a point wander between
 * them. Initialize must come first, since it fills the steps and mirrors them for the team; Play
 * then sets the starting point and the pace. The point is stored as fractions of the lane, so it
 * travels with the edges when Update shifts them, and the position queries convert fractions to
 * coordinates.
 */
#include "game/battle/vehicle/model/lane.h"

#include "game/rules/positions.h"

namespace Quelto::Vehicle {

void CVehicleMoveLogic::Initialize(ETeam team) {
    const float sign = m_sign = team == ETeam::A ? -1.0f : 1.0f;
    m_currPointX = 0.5f;
    m_currPointY = 1;
    m_stepTime = {3, 3};
    m_stepLength = {72, 24};
    m_near = {180, sign * 180};
    m_far = {-180, sign * 300};
    MovingCycle = 1;
    Range = {60, 30};
    m_steps = {{120, 100, -60, 60, 240},      {100, 90, -60, 60, 150, true}, {90, 70, -100, 60, 150},
               {70, 50, -100, 70, 100, true}, {50, 30, -100, 70, 100},       {30, 20, -60, 60, 70, true},
               {20, 0, -60, 40, 70}};
    // For ETeam::A the sign is -1, so the first step's 240, -60 and 60 become -240, 60 and -60.
    // That puts the edges at -180 and -300, matching m_near and m_far above.
    for (CStep& step : m_steps)
        for (float* depth : {&step.Near, &step.Far, &step.Distance}) *depth *= sign;
}

void CVehicleMoveLogic::Play(float x, float y) {
    m_currPointX = x;
    m_currPointY = y;
    m_stepDelta = m_stepTime.Y > 0 ? 1 / m_stepTime.Y : 0;
    m_cycleTimer = 0;
    m_direction = {CMath::RandomRange(0.0f, 1.0f) < 0.5f ? 1.0f : -1.0f, 1};
}

void CVehicleMoveLogic::GetZ(float secondsLeft, float& z, float& near, float& far) const {
    z = near = far = 0;
    if (m_steps.empty()) return;
    const ActiveStep<CStep> step = FindStep(m_steps, secondsLeft);
    z = step.Blend(&CStep::Distance);
    near = step.Blend(&CStep::Near);
    far = step.Blend(&CStep::Far);
}

void CVehicleMoveLogic::Update(float secondsLeft, float deltaTime) {
    float z = 0, near = 0, far = 0;
    GetZ(secondsLeft, z, near, far);
    m_near.Y = z + near;
    m_far.Y = z + far;
    m_cycleTimer += deltaTime;
    // Subtracting keeps the excess, so cycles don't drift: a timer of 5.0 with a cycle of 4.9 goes
    // on from 0.1.
    if (m_cycleTimer >= MovingCycle) {
        m_cycleTimer -= MovingCycle;
        IsCycle = true;
    }
    const float stepFraction = m_stepDelta * deltaTime;
    MoveBackAndForth(m_currPointY, m_direction.Y, m_stepLength.Y * stepFraction, Distance());
    MoveBackAndForth(m_currPointX, m_direction.X, m_stepLength.X * stepFraction, Distance());
}

CVector CVehicleMoveLogic::GetPosition(float xRate, float yRate) const {
    return {CMath::Lerp(m_far.X, m_near.X, xRate), CMath::Lerp(m_near.Y, m_far.Y, yRate)};
}
CVector CVehicleMoveLogic::GetPosition3D(float xRate, float yRate) const {
    const CVector at = GetPosition(xRate, yRate);
    return {at.X, 0, at.Y};
}

void CVehicleMoveLogic::GetRange(float xRate, float yRate, float& x0, float& x1, float& y0, float& y1) const {
    const CVector at = GetPosition(xRate, yRate);
    // Team A's far depth is below its near depth, so this relies on Clamp taking its bounds in any
    // order. The box shrinks at the edges: around x = 180 with Range.X = 60 it spans 120 to 180.
    x0 = CMath::Clamp(at.X - Range.X, m_far.X, m_near.X);
    x1 = CMath::Clamp(at.X + Range.X, m_far.X, m_near.X);
    y0 = CMath::Clamp(at.Y - Range.Y, m_far.Y, m_near.Y);
    y1 = CMath::Clamp(at.Y + Range.Y, m_far.Y, m_near.Y);
}
CVector CVehicleMoveLogic::GetRandomPosition3D() const {
    float x0 = 0, x1 = 0, y0 = 0, y1 = 0;
    GetRange(m_currPointX, m_currPointY, x0, x1, y0, y1);
    return {CMath::RandomRange(x0, x1), 0, CMath::RandomRange(y0, y1)};
}
float CVehicleMoveLogic::GetRangeX(bool isRightSide) const {
    return (isRightSide ? m_near.X > 0 : m_near.X < 0) ? m_near.X : m_far.X;
}

void CVehicleMoveLogic::Clamp(CVector& a, CVector& b) const {
    Vector3 nearPoint = Utility::ToVector3(a), farPoint = Utility::ToVector3(b);
    CutToLane(nearPoint, farPoint, {m_near.X, m_near.Y}, {m_far.X, m_far.Y});
    a = CVector(nearPoint);
    b = CVector(farPoint);
}

// Ignores the height. A position exactly on an edge counts as outside.
bool CVehicleMoveLogic::Inside(CVector position) const {
    const auto isBetween = [](float value, float a, float b) {
        return value > std::min(a, b) && value < std::max(a, b);
    };
    return isBetween(position.X, m_near.X, m_far.X) && isBetween(position.Z, m_near.Y, m_far.Y);
}

}  // namespace Quelto::Vehicle
