// A vehicle's driving, dodges, rushes and knockbacks, calculated without a World. The caller runs each step:
//
//     CVehicle vehicle(ETeam::A);
//     vehicle.MoveLogic.Play(0.5f, 1);
//     vehicle.Position = vehicle.MoveLogic.CurrentPosition();
//     vehicle.Direction = vehicle.MoveLogic.DirectionOriginal();  // the caller keeps it up to date
//     vehicle.PlayMove();
//     vehicle.Update(remainingSeconds, delta);  // each tick
#pragma once
#include "game/battle/vehicle/model/interpolation.h"
#include "game/battle/vehicle/model/lane.h"
#include "game/battle/vehicle/model/mode.h"

namespace Quelto::Vehicle {

enum class EMoveType {
    None,
    Aiming,
    Move,
    Dodge,
    Dodge_Hit,
    Tracking,
    Dragging,
    Return,
    Knockback,
    Sync,
    MoveTo,
    Respawn,
    Shield,
    Count
};

class CVehicle : public CBounds {
public:
    CVehicleMoveLogic MoveLogic;
    CInterpolation Movement;
    EMoveType MoveType = EMoveType::None;  // the last mode; not set by PlayMove, nor by dodges while aiming
    ETeam Team;
    CVector Direction, Velocity;
    CVehicle* Target = nullptr;  // for callers; this class doesn't read it
    int32_t AvoidArea = 24, AvoidSpeed = 16;
    int32_t MovingCycle = 4900;  // milliseconds
    int32_t MovingSpeedMin = 10, MovingSpeedMax = 20, MovingArea = 30, RushSpeed = 24;
    CVector LineA, LineB;  // the line along which it drives while aiming

    explicit CVehicle(ETeam team);
    CVehicle(const CVehicle&) = delete;  // the active mode holds its address
    CVehicle& operator=(const CVehicle&) = delete;

    void Update(float secondsLeft, float deltaTime);
    void UpdateSync(float deltaTime);  // instead of Update: moves toward the position set by PlayMoveSync

    void ChangeMove(EMoveType moveType);
    void PlayAiming();
    void PlayMove();
    void PlayMoveDodge(CVector other);
    void PlayMoveDodge_Hit();
    void PlayMoveTracking(CVehicle* vehicle);  // rushes at `vehicle`, which must outlive the rush
    void PlayMoveDragging(CVehicle* vehicle);  // follows `vehicle`, which must outlive this mode
    void PlayMoveReturn(float moveTime);       // 0: at rush speed
    void PlayMoveKnockback(CVector direction, float distance);
    void PlayMoveSync(CVector newPos);
    void PlayMoveTo(CVector newPos, float moveTime, std::function<void()> callback);
    void PlayRespawn();
    void PlayMoveShield();
    void StopMove();

    float GetAngle(CVector targetPos) const { return CVector::Angle(Direction, targetPos - Position); }
    bool IsPossibleRush(CVector targetPos, float angleRange) const;
    void SetDirection(CVector targetPos) { Direction = CVector::Direction(Position, targetPos); }
    void CalaculateClampLine(CVector direction);
    CVector ClampDistance(CVector newPos) const;     // limits `newPos` to the lane's current far edge
    CVector ClampMaxDistance(CVector newPos) const;  // the same for the far edge's place 120 s before the match ends
    CVector FixedMoveX(CVector newPos) const;
    float CalculateMoveTime(CVector newPos, float speed) const {
        return float(CVector::Distance(newPos, Position)) / speed;
    }

private:
    bool NeedsNewDestination() const;
    void DriveTo(CVector to);  // at a random speed
    void TweenTo(CVector to, float seconds, std::function<void()> onDone);
    std::function<void()> BackToLaneCallback() {
        return [this] { PlayMove(); };
    }
    Mode m_onUpdate;
};

}  // namespace Quelto::Vehicle
