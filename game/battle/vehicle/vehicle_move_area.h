// A lane for vehicles: a rectangle on the ground that moves closer to the other team during the battle, and a
// point that wanders in it. The vehicle drives to random places around this point.
//
// Depths (z) are seen from the local player's team: negative for this team, positive for the enemy. Sides (x) are never
// mirrored.
#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "core/flag.h"
#include "core/maths.h"
#include "game/refdata/common_enums.h"
#include "world/component.h"

class VehicleMoveArea : public Component {
public:
    struct Step {  // applies while fTime <= remaining seconds < sTime
        float sTime = 0, fTime = 0;
        float near = 0, far = 0, zAxis = 0;  // zAxis: the lane's z; near and far: its edges, relative to zAxis
        bool isMove = false;                 // the lane changes gradually from the previous step's values to these
        FIELDS(sTime, fTime, near, far, zAxis, isMove)
        float BeginSeconds() const { return sTime; }
        float EndSeconds() const { return fTime; }
        bool IsGradual() const { return isMove; }
    };
    float currPointX = 0, currPointY = 0;  // the wandering point: 0 at far.x and near.y, 1 at near.x and far.y
    float movingCycle = 1;                 // seconds
    Vector2 moveTime{3, 3};                // only y is used: the greater it is, the slower the wandering point moves
    Vector2 moveAmount{72, 24};            // the greater it is, the faster the wandering point moves
    Vector2 near, far;                     // opposite corners of the lane (x and z)
    Vector2 range;                         // half the size of the box around the wandering point
    float sign = 0;                        // 1: the local player's team; -1: the enemy
    bool IsCycle = false;                  // set once per cycle; the vehicle resets it

    // -- setup
    using ForIntro = Flag<struct ForIntroTag>;
    static constexpr ForIntro FOR_INTRO = true;
    VehicleMoveArea& Init(int arena, CommonDefine::Team team, ForIntro isIntro);
    // Sets the side, the lane's corners and the arena's steps; if `isIntro`, only the first step.
    void GetReferencSteps(int arena, CommonDefine::Team team, ForIntro isIntro);
    void DefaultSteps();  // sets the initial steps for the side `sign`, in the order that FindStep needs
    void Play();          // starts moving the lane and the point in it
    void GetZ(float secondsLeft, float& z, float& zNear, float& zFar) const;  // secondsLeft: until the battle ends

    // -- places: rates run from 0 to 1 as currPointX and currPointY do
    Vector2 GetPoint(float rateX, float rateY) const;
    Vector3 GetPointToVec3(float rateX, float rateY) const;
    Vector3 Center() const { return GetPointToVec3(0.5f, 0.5f); }
    Vector3 CenterArea() const { return GetPointToVec3(currPointX, currPointY); }
    Vector3 GetNearPostion3D(float rateX) const { return GetPointToVec3(rateX, 0); }
    Vector3 GetFarPosition3D(float rateX) const { return GetPointToVec3(rateX, 1); }
    Vector3 GetFarPosition3D() const { return GetFarPosition3D(currPointX); }
    // Returns a random place in the box around the wandering point; with `isFar`, near the lane's far edge.
    Vector3 GetPosition(bool isFar = false) const;
    Vector4 GetRange(float rateX, float rateY) const;  // the box around a point: lowest x and z, highest x and z
    void SetPosX(float x);                             // moves the wandering point to this x
    float GetRangeX(bool isRightSide) const;
    using FarEdge = Flag<struct FarEdgeTag>;
    static constexpr FarEdge FAR_EDGE = true, NEAR_EDGE = false;
    float GetRangeZ(FarEdge isFar) const;
    bool Inside(Vector3 p) const;
    Vector2 GetLineX(float rateY) const;
    Vector2 GetLineY(float rateX) const;
    bool IsForward(Vector3 p) const;
    void Clamp(Vector3& a, Vector3& b) const;  // cuts the line to the lane: a moves to the near edge, b to the far edge

    float Width() const { return std::abs(near.x - far.x); }
    float Height() const { return std::abs(near.y - far.y); }
    float Distance() const { return Height(); }
    float HalfWidth() const { return Width() / 2; }
    float HalfHeight() const { return Height() / 2; }
    Vector3 DirectionOriginal() const { return {0, 0, sign}; }

    // -- numbers between two bounds in any order
    static float Rate(float v, float a, float b);  // position of v between the bounds, 0 to 1; 0.5 if they are equal
    static int IsEdge(float v) { return v <= 0 ? -1 : v >= 1 ? 1 : 0; }
    static float Clamp(float v, float a, float b);
    static float Lerp(float v, float a, float b);

    FIELDS(currPointX, currPointY, movingCycle, moveTime, moveAmount, near, far, range, sign, m_steps)

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    struct Motion {
        Vector2 direction;
        float stepRate = 0, cycleTime = 0;
    };
    std::vector<Step> m_steps{{30, 0, 60, -60, -20, false},
                              {45, 30, 60, -60, -20, true},
                              {70, 45, 60, -60, -160, false},
                              {85, 70, 60, -60, -160, true},
                              {120, 85, 60, -60, -300, false}};
    std::optional<Motion> m_motion;  // empty before Play
};
