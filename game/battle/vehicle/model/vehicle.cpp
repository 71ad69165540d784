/*
 * Drives a vehicle through exchangeable modes. Each mode first calls StopMove, then either
 * installs a function in m_onUpdate that runs each step, or starts a timed movement in Movement.
 * Dodges, returns and knockbacks end with a callback to PlayMove, which resumes random driving in
 * the lane. Modes that steer by themselves use Movement.NewPosition merely to store their target,
 * since Movement isn't playing then.
 */
#include "game/battle/vehicle/model/vehicle.h"

namespace Quelto::Vehicle {

CVehicle::CVehicle(ETeam team) : Team(team) {
    Size = {60, 0, 50};
    MoveLogic.Initialize(team);
}

void CVehicle::Update(float secondsLeft, float deltaTime) {
    // The order matters: the lane moves first, so that modes clamp to its current edge. Movement
    // comes before the mode, so that a mode sees an arrival in the same step and can choose the
    // next destination without a pause.
    MoveLogic.Update(secondsLeft, deltaTime);
    Movement.Update(Position, deltaTime);
    m_onUpdate(deltaTime);
}

void CVehicle::UpdateSync(float deltaTime) {
    // Taking over the current height limits the smoothing to the ground plane.
    Movement.NewPosition.Y = Position.Y;
    Position =
        CVector::SmoothDamp(Position, Movement.NewPosition, Velocity, 1, std::numeric_limits<float>::max(), deltaTime);
}

void CVehicle::ChangeMove(EMoveType moveType) {
    // Set before the call because PlayMove doesn't record itself. It also means that a Dodge_Hit
    // requested here replaces Aiming, while a direct call to PlayMoveDodge_Hit keeps it.
    MoveType = moveType;
    switch (moveType) {
        case EMoveType::Aiming: return PlayAiming();
        case EMoveType::Move: return PlayMove();
        case EMoveType::Dodge_Hit: return PlayMoveDodge_Hit();
        case EMoveType::Return: return PlayMoveReturn(3);
        case EMoveType::Sync: return PlayMoveSync({});
        case EMoveType::Respawn: return PlayRespawn();
        case EMoveType::Shield: return PlayMoveShield();
        default: return;  // the other modes need arguments
    }
}

// May be called from inside a running mode, because Mode keeps the function alive until it
// returns. The movement's callback is dropped without being called, and Velocity is kept.
void CVehicle::StopMove() {
    m_onUpdate.Clear();
    Movement.Stop();
}

void CVehicle::TweenTo(CVector to, float seconds, std::function<void()> onDone) {
    // Init has to come first, as it clears the positions and the duration that the next calls set.
    Movement.Init().OldPos(Position).NewPos(to).MoveTime(seconds).Play(std::move(onDone));
}
void CVehicle::DriveTo(CVector to) {
    // Needs no callback: the modes that use it poll NeedsNewDestination, which notices the
    // arrival.
    TweenTo(to, CalculateMoveTime(to, float(CMath::RandomRange(MovingSpeedMin, MovingSpeedMax))), {});
}
bool CVehicle::NeedsNewDestination() const {
    // Besides arrival, a turn of 10 degrees or more away from the last clamp line calls for a new
    // destination.
    return !Movement.IsPlay() || CVector::Angle(CVector::Normalize(LineA - LineB), Direction) >= 10;
}

// -- normal modes

void CVehicle::PlayAiming() {
    MoveType = EMoveType::Aiming;
    StopMove();
    CalaculateClampLine(Direction);
    m_onUpdate = [this](float) {
        if (!NeedsNewDestination()) return;
        CalaculateClampLine(Direction);
        DriveTo(ClampDistance(CVector::Lerp(LineA, LineB, CMath::RandomRange(0.0f, 1.0f))));
    };
}

void CVehicle::PlayMove() {
    MoveLogic.MovingCycle = float(MovingCycle) * 0.001f;
    MoveLogic.Range = {float(MovingArea), float(MovingArea)};
    StopMove();
    m_onUpdate = [this](float) {
        if (NeedsNewDestination()) DriveTo(ClampDistance(MoveLogic.GetRandomPosition3D()));
    };
}

void CVehicle::PlayMoveDodge(CVector other) {
    // Aiming is kept because FixedMoveX checks it: an aiming vehicle dodges in depth but holds its
    // x.
    if (MoveType != EMoveType::Aiming) MoveType = EMoveType::Dodge;
    const float stepLength = float(AvoidArea);
    CVector to = Position;
    to.X += Position.X < other.X ? -stepLength : stepLength;
    to.Z += Position.Z < other.Z ? -stepLength : stepLength;
    to = ClampDistance(FixedMoveX(to));
    StopMove();
    // With the default values, a full diagonal dodge covers about 33.9 units (24 on each axis) and
    // takes about 2.1 s at speed 16.
    TweenTo(to, CalculateMoveTime(to, float(AvoidSpeed)), BackToLaneCallback());
}

void CVehicle::PlayMoveDodge_Hit() {
    if (MoveType != EMoveType::Aiming) MoveType = EMoveType::Dodge_Hit;
    const float sideAngle = CMath::RandomRange(0, 100) <= 50 ? 90.0f : -90.0f;
    // Rotate drops the height, which can shorten the vector; normalizing restores the full length
    // of the sidestep.
    const CVector to = ClampDistance(Position + Direction.Rotate(sideAngle).normalized() * float(AvoidArea));
    StopMove();
    TweenTo(to, CalculateMoveTime(to, float(AvoidSpeed)), BackToLaneCallback());
}

void CVehicle::PlayMoveReturn(float moveTime) {
    MoveType = EMoveType::Return;
    const CVector to = MoveLogic.GetRandomPosition3D();
    StopMove();
    TweenTo(to, moveTime > 0 ? moveTime : CalculateMoveTime(to, float(RushSpeed)), BackToLaneCallback());
}

void CVehicle::PlayRespawn() {
    MoveType = EMoveType::Respawn;
    Position = MoveLogic.GetFarPosition3D();
    StopMove();
    m_onUpdate = [this, timer = 0.0f](float deltaTime) mutable {
        timer += deltaTime;
        // PlayMove replaces this function while it is still running, so nothing may follow the
        // call that uses the captured values.
        if (timer > 2) PlayMove();
    };
}

void CVehicle::PlayMoveShield() {  // backs away, in a new direction each second
    MoveType = EMoveType::Shield;
    StopMove();
    // The timer starts at 1 so that the first step already picks a direction.
    m_onUpdate = [this, timer = 1.0f](float deltaTime) mutable {
        const float speed = float(RushSpeed);
        timer += deltaTime;
        if (timer >= 1) {
            timer = 0;
            const CVector direction = Direction.Rotate(float(CMath::RandomRange(-45, 45))).normalized();
            Movement.NewPosition = ClampDistance(Position - direction * speed);
        }
        Position = CVector::SmoothDamp(Position, Movement.NewPosition, Velocity, 1, speed, deltaTime);
    };
}

// -- forced modes

void CVehicle::PlayMoveTracking(CVehicle* vehicle) {
    constexpr float near = 60, distance = 50;
    if (!vehicle) return;
    MoveType = EMoveType::Tracking;
    StopMove();
    // Fixed at the start, so the vehicle stays on the side it came from, aiming for a point 50
    // units short of the target. For a target standing 120 away, the 70 units to that point are
    // planned over 120 / 24 = 5 s, and the rush halts after about 4.3 s, when the gap is down to
    // 60.
    const CVector wayToTarget = vehicle->Position - Position;
    m_onUpdate = [=, this, from = Position, moveTime = wayToTarget.magnitude() / float(RushSpeed),
                  timer = 0.0f](float deltaTime) mutable {
        const float gap = float(CVector::Distance(vehicle->Position, Position));
        if (gap <= near) {
            moveTime = 0;
            return;
        }
        // Also keeps the division below from using a duration of 0, since the gap is above 60
        // here.
        if (moveTime <= 0) {  // the target has moved away again
            from = Position;
            moveTime = gap / float(RushSpeed);
            timer = 0;
        }
        timer = CMath::Clamp01(timer + deltaTime / moveTime);
        Movement.NewPosition = vehicle->Position - wayToTarget.normalized() * distance;
        Position = CVector::Lerp(from, Movement.NewPosition, timer);
    };
}

void CVehicle::PlayMoveDragging(CVehicle* vehicle) {
    constexpr float distance = 50;
    if (!vehicle) return;
    MoveType = EMoveType::Dragging;
    StopMove();
    const CVector offset = CVector::Direction(Position, vehicle->Position) * distance;
    m_onUpdate = [=, this, from = Position, timer = 0.0f](float deltaTime) mutable {
        // Closes up within one second; from then on the vehicle keeps a fixed offset of 50 units
        // from the one it follows.
        timer = CMath::Clamp01(timer + deltaTime);
        Movement.NewPosition = vehicle->Position - offset;
        Position = CVector::Lerp(from, Movement.NewPosition, timer);
    };
}

void CVehicle::PlayMoveKnockback(CVector direction, float distance) {
    MoveType = EMoveType::Knockback;
    // May end behind the lane's current far edge, hence the wider limit.
    const CVector to = ClampMaxDistance(Position + direction.normalized() * distance);
    StopMove();
    TweenTo(to, 0.25f, BackToLaneCallback());
}

void CVehicle::PlayMoveSync(CVector newPos) {
    MoveType = EMoveType::Sync;
    StopMove();
    // Must follow StopMove. Movement isn't playing, so this target takes effect through
    // UpdateSync.
    Movement.NewPosition = newPos;
}

void CVehicle::PlayMoveTo(CVector newPos, float moveTime, std::function<void()> callback) {
    MoveType = EMoveType::MoveTo;
    StopMove();
    TweenTo(newPos, moveTime, std::move(callback));
}

// -- conditions and lane limits

bool CVehicle::IsPossibleRush(CVector targetPos, float angleRange) const {
    const CVector toTarget = targetPos - Position;
    // For a Direction of length 1, this is the distance from the target to the driving line. With
    // Size.X = 60, targets less than 45 to the side need only be ahead: facing Forward, one at an
    // offset of {40, 0, 30} passes although it is 53 degrees off.
    const float sidewaysDistance = CVector::Cross(Direction, toTarget).magnitude();
    if (sidewaysDistance < 0.75f * Size.X) return CVector::IsForward(Position, Direction, targetPos);
    return CVector::Angle(Direction, toTarget.normalized()) <= angleRange / 2;
}

void CVehicle::CalaculateClampLine(CVector direction) {
    constexpr float halfLineLength = 1000;
    LineA = Position + direction * halfLineLength;
    LineB = Position - direction * halfLineLength;
    MoveLogic.Clamp(LineA, LineB);
}

CVector CVehicle::ClampDistance(CVector newPos) const {
    const float farEdge = MoveLogic.Far().Y;
    // Absolute values serve both teams, as team A's depths are negative: -320 becomes -300 at a
    // far edge of -300. The near edge sets no limit here.
    if (CMath::Abs(newPos.Z) > CMath::Abs(farEdge)) newPos.Z = farEdge;
    return newPos;
}
CVector CVehicle::ClampMaxDistance(CVector newPos) const {
    float z = 0, near = 0, far = 0;
    MoveLogic.GetZ(120, z, near, far);
    if (CMath::Abs(newPos.Z) > CMath::Abs(z + far)) newPos.Z = z + far;
    return newPos;
}
CVector CVehicle::FixedMoveX(CVector newPos) const {
    if (MoveType == EMoveType::Aiming) newPos.X = Position.X;
    return newPos;
}

}  // namespace Quelto::Vehicle
