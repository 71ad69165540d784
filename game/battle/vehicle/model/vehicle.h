// A vehicle that drives, dodges, rushes and is thrown back on plain numbers, stepped by its caller:
//
//     CVehicle one(ETeam::A);
//     one.MoveLogic.Play(0.5f, 1);
//     one.Position = one.MoveLogic.CurrentPosition();
//     one.Direction = one.MoveLogic.DirectionOriginal();  // the caller's to keep up to date
//     one.PlayMove();
//     one.Update(remainingSeconds, delta);  // each tick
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
    EMoveType MoveType = EMoveType::None;  // modes that hand over to the lane keep theirs
    ETeam Team;
    CVector Direction, Velocity;
    CVehicle* Target = nullptr;  // whom the caller has chosen to rush at
    int32_t AvoidArea = 24, AvoidSpeed = 16;
    int32_t MovingCycle = 4900;  // milliseconds
    int32_t MovingSpeedMin = 10, MovingSpeedMax = 20, MovingArea = 30, RushSpeed = 24;
    CVector LineA, LineB;  // along which it drives while aiming

    explicit CVehicle(ETeam team);
    CVehicle(const CVehicle&) = delete;  // the mode at work knows where it is
    CVehicle& operator=(const CVehicle&) = delete;

    void Update(float totalTime, float deltaTime);
    void UpdateSync(float deltaTime);  // instead, for one whose places are reported

    void ChangeMove(EMoveType moveType);
    void PlayAiming();
    void PlayMove();
    void PlayMoveDodge(CVector other);
    void PlayMoveDodge_Hit();
    void PlayMoveTracking(CVehicle* vehicle);  // the rush; the other one must outlive the mode, as in the next line
    void PlayMoveDragging(CVehicle* vehicle);
    void PlayMoveReturn(float moveTime);  // 0: as fast as a rush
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
    CVector ClampDistance(CVector newPos) const;     // to the far edge as it is now
    CVector ClampMaxDistance(CVector newPos) const;  // to that of the battle's beginning
    CVector FixedMoveX(CVector newPos) const;
    float CalculateMoveTime(CVector newPos, float speed) const {
        return float(CVector::Distance(newPos, Position)) / speed;
    }

private:
    bool IsToRetarget() const;
    void Drive(CVector to);  // at a speed of its own choice
    void Tween(CVector to, float seconds, std::function<void()> then);
    std::function<void()> BackToLane() {
        return [this] { PlayMove(); };
    }
    Mode m_onUpdate;
};

}  // namespace Quelto::Vehicle
