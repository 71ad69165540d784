/*
 * Computes where a lane lies at a given time of the battle, and answers questions about places in
 * it. Init sets the side, the corners and the time steps, and Play starts the motion. From then
 * on, OnFrame derives the depths of both edges from the remaining time and shifts the wandering
 * point. The other methods turn rates into places with the current corners, so their results
 * change as the lane moves.
 */
#include "game/battle/vehicle/vehicle_move_area.h"

#include <algorithm>

#include "core/random.h"
#include "game/battle/game_manager.h"
#include "game/refdata/data_manager.h"
#include "game/rules/lane_steps.h"

COMPONENT(VehicleMoveArea, Component)

static float ClampTo(float v, float low, float high) { return v < low ? low : v > high ? high : v; }

void VehicleMoveArea::OnWake() {
    currPointX = 0.5f;
    currPointY = 1;
}

VehicleMoveArea& VehicleMoveArea::Init(int arena, CommonDefine::Team team, ForIntro isIntro) {
    // Starts anywhere across the width, in steps of a hundredth, but within the last tenth before
    // the far edge.
    currPointX = float(Random::Int(0, 100)) / 100;
    currPointY = Random::Float(0.9f, 1);
    GetReferencSteps(arena, team, isIntro);
    return *this;
}

void VehicleMoveArea::GetReferencSteps(int arena, CommonDefine::Team team, ForIntro isIntro) {
    const auto* rows = DataManager::GetRefBattleArea(arena);
    // Without rows for the arena, the side, corners and steps stay as they were.
    if (!rows || rows->empty()) return;
    sign = team == CommonDefine::Team::ENEMY ? -1.0f : 1.0f;
    const auto setting = [](FloatSetting key) { return DataManager::GetRefCommonconfigValueToFloat(key); };
    // The side's sign is reversed to get depths: a setting of 20 becomes -20 for the local
    // player's team and 20 for the enemy.
    near = {setting("BattleArea_NearX"), -sign * setting("BattleArea_NearY")};
    far = {setting("BattleArea_FarX"), -sign * setting("BattleArea_FarY")};
    m_steps.clear();
    for (const CRefBattleArea& row : *rows) {
        m_steps.push_back({float(row.BeginTime), float(row.EndTime), -sign * float(row.Near), -sign * float(row.Far),
                           -sign * float(row.Distance), row.IsMove != 0});
        if (isIntro) break;
    }
}

void VehicleMoveArea::DefaultSteps() {
    // On the side with sign 1, the lane's z stays at -300 until 85 seconds are left, slides to
    // -160 by 70 seconds, rests until 45, and reaches -20 at 30.
    m_steps = {{120, 85, 60, -60, sign * -300, false},
               {85, 70, 60, -60, sign * -160, true},
               {70, 45, 60, -60, sign * -160, false},
               {45, 30, 60, -60, sign * -20, true},
               {30, 0, 60, -60, sign * -20, false}};
}

void VehicleMoveArea::GetZ(float secondsLeft, float& z, float& zNear, float& zFar) const {
    z = zNear = zFar = 0;
    if (m_steps.empty()) return;
    const auto step = Quelto::Vehicle::FindStep(m_steps, secondsLeft);
    z = step.Blend(&Step::zAxis);
    zNear = step.Blend(&Step::near);
    zFar = step.Blend(&Step::far);
}

// -- motion of the point

void VehicleMoveArea::Play() {
    if (!IsEnabled() || !Host()->IsActive()) return;
    // The point starts towards the far edge, and to a random side. If moveTime.y isn't positive,
    // the rate is 0: the point stays at its rates while the lane still follows the time.
    m_motion = Motion{{Random::Float(0, 1) < 0.5f ? 1.0f : -1.0f, 1}, moveTime.y > 0 ? 1 / moveTime.y : 0, 0};
}

void VehicleMoveArea::OnFrame() {
    if (!m_motion) return;
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    float z = 0, zNear = 0, zFar = 0;
    // Without a battle, the lane is placed as for 0 seconds left.
    GetZ(battle ? battle->GameTime : 0, z, zNear, zFar);
    near.y = z + zNear;
    far.y = z + zFar;
    const float seconds = WorldClock().delta;
    m_motion->cycleTime += seconds;
    if (m_motion->cycleTime >= movingCycle) {
        // Subtracting instead of resetting keeps the time beyond the cycle's end, so cycles don't
        // drift with the frame rate.
        m_motion->cycleTime -= movingCycle;
        IsCycle = true;
    }
    // With the default values, this is 72 / 3 = 24 per second across and 24 / 3 = 8 in depth.
    const Vector2 step = moveAmount * (m_motion->stepRate * seconds);
    Quelto::Vehicle::MoveBackAndForth(currPointY, m_motion->direction.y, step.y, Distance());
    Quelto::Vehicle::MoveBackAndForth(currPointX, m_motion->direction.x, step.x, Distance());
}

// -- positions in the lane

Vector2 VehicleMoveArea::GetPoint(float rateX, float rateY) const {
    return {::Lerp(far.x, near.x, rateX), ::Lerp(near.y, far.y, rateY)};
}
Vector3 VehicleMoveArea::GetPointToVec3(float rateX, float rateY) const {
    const Vector2 point = GetPoint(rateX, rateY);
    return {point.x, 0, point.y};
}

Vector4 VehicleMoveArea::GetRange(float rateX, float rateY) const {
    const Vector2 point = GetPoint(rateX, rateY);
    // The far edge has the lower z for the local player's team and the higher z for the enemy, and
    // ClampTo needs its bounds in order. For x, far.x must not be greater than near.x.
    const float lowestZ = sign > 0 ? far.y : near.y, highestZ = sign > 0 ? near.y : far.y;
    return {ClampTo(point.x - range.x, far.x, near.x), ClampTo(point.y - range.y, lowestZ, highestZ),
            ClampTo(point.x + range.x, far.x, near.x), ClampTo(point.y + range.y, lowestZ, highestZ)};
}
Vector3 VehicleMoveArea::GetPosition(bool isFar) const {
    // The box holds x between bounds.x and bounds.z, and depth between bounds.y and bounds.w.
    const Vector4 bounds = GetRange(currPointX, isFar ? 1 : currPointY);
    const float x = Random::Float(bounds.x, bounds.z);
    return {x, 0, isFar ? bounds.w : Random::Float(bounds.y, bounds.w)};
}

// The rate isn't limited: an x outside the lane puts the point outside too.
void VehicleMoveArea::SetPosX(float x) { currPointX = Rate(x, near.x, far.x); }
float VehicleMoveArea::GetRangeX(bool isRightSide) const {
    return (isRightSide ? near.x > 0 : near.x < 0) ? near.x : far.x;
}
float VehicleMoveArea::GetRangeZ(FarEdge isFar) const {
    // Compares distances from z = 0, so it works for both sides: with near.y = -40 and far.y =
    // -160, FAR_EDGE gives -160 and NEAR_EDGE gives -40.
    const float a = std::abs(near.y), b = std::abs(far.y);
    return (isFar ? a > b : a < b) ? near.y : far.y;
}
bool VehicleMoveArea::Inside(Vector3 p) const {
    // Absolute depths serve both teams, but don't tell them apart: the mirrored place on the other
    // side of z = 0 counts as inside as well.
    const float depth = std::abs(p.z) - std::abs(near.y), centerX = far.x + HalfWidth();
    return depth >= 0 && depth <= Distance() && std::abs(p.x - centerX) <= HalfWidth();
}
Vector2 VehicleMoveArea::GetLineX(float rateY) const { return {far.x + HalfWidth(), ::Lerp(near.y, far.y, rateY)}; }
Vector2 VehicleMoveArea::GetLineY(float rateX) const {
    // Half the depth, added in the direction of the other team, leads from the far edge to the
    // middle.
    return {::Lerp(far.x, near.x, rateX), far.y + HalfHeight() * sign};
}
bool VehicleMoveArea::IsForward(Vector3 p) const { return dot(DirectionOriginal(), Normalized(p - Center())) >= 0; }

void VehicleMoveArea::Clamp(Vector3& a, Vector3& b) const { Quelto::Vehicle::CutToLane(a, b, near, far); }

float VehicleMoveArea::Rate(float v, float a, float b) {
    // Equal bounds would divide by zero. A v outside the bounds gives a rate below 0 or above 1.
    return a == b ? 0.5f : (v - std::min(a, b)) / (std::max(a, b) - std::min(a, b));
}
float VehicleMoveArea::Clamp(float v, float a, float b) { return ClampTo(v, std::min(a, b), std::max(a, b)); }
float VehicleMoveArea::Lerp(float v, float a, float b) { return ::Lerp(std::min(a, b), std::max(a, b), v); }
