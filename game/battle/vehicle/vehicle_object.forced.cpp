// Movements caused by the fight: rushes, dodges, being dragged or knocked back. During them, the vehicle
// reports its position more often.
#include <algorithm>
#include <cmath>

#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/rules/arena.h"
#include "game/rules/geometry.h"

// Moves the vehicle by installing a step function in m_onMovement, which shifts m_currPos from its
// starting point towards m_newPos; a knockback leaves the sliding to m_moveLerp and uses its
// function only to wait. A mode first has to pass TryEnterLevel, and a refused one changes
// nothing. Progress turns elapsed time into a share from 0 to 1 and gives 1 for a duration of
// zero, so such a move arrives at its first step. Rush and tanker moves hold on to their target
// after arriving, the side step goes back to driving or aiming by itself, and drags and knockbacks
// finish through EndForcedMove.
static float Progress(float elapsed, float total) { return total > 0 ? std::clamp(elapsed / total, 0.0f, 1.0f) : 1; }
static Vector3 ClampToArena(Vector3 to) { return {std::clamp(to.x, -ARENA_HALF_WIDTH, ARENA_HALF_WIDTH), to.y, to.z}; }

float VehicleObject::ActualRushSpeed() const {
    constexpr float tutorialSpeed = 30;
    return m_gameManager && m_gameManager->IsTutorial ? tutorialSpeed : RushSpeed();
}

void VehicleObject::EndForcedMove(const OnDone& onDone) {
    SetInterval();
    ClearMoveLevel();
    StopMove();
    // Called last, so that a mode started by the callback isn't wiped out by the clean-up above.
    if (onDone) onDone();
}

// Follows the target until one of the two players dies or another mode starts.
void VehicleObject::PlayMoveRush(Ref<NetworkPlayer> target) {
    constexpr float distance = 50;
    if (!target || !TryEnterLevel(eLevel::Rush)) return;
    m_wayBackSeconds = 0;
    const Vector3 from = m_currPos, wayToTarget = Utility::DirectionXZ(from, target->_position(), Utility::KEEP_LENGTH);
    const float moveSeconds = length(wayToTarget) / ActualRushSpeed();
    m_onMovement = [=, this, elapsed = 0.0f](float seconds) mutable {
        if (!target || target->IsDeath || (Player && Player->IsDeath)) {
            // MoveLevel stays at Rush here, so lower modes remain refused until something else
            // changes the level.
            SetInterval();
            m_onMovement.Clear();
            return;
        }
        elapsed += seconds;
        // The approach direction is fixed at the start, so the vehicle stops 50 short on the side
        // it came from: from z 0 towards a target at z 250, it ends at z 200. Once Progress
        // reaches 1, it sticks to this point as the target moves.
        m_newPos = ClampToArena(target->_position() - Normalized(wayToTarget) * distance);
        m_currPos = Lerp(from, m_newPos, Progress(elapsed, moveSeconds));
    };
}

void VehicleObject::PlayMoveTanker() {
    const Ref<VehicleMoveArea> myLane = Lane();
    if (!myLane || !TryEnterLevel(eLevel::Tanker)) return;
    m_newPos = myLane->GetNearPostion3D(0.5f);
    const float moveSeconds =
        length(Utility::DirectionXZ(m_currPos, m_newPos, Utility::KEEP_LENGTH)) / ActualRushSpeed();
    m_onMovement = [=, this, from = m_currPos, elapsed = 0.0f](float seconds) mutable {
        elapsed += seconds;
        // The goal follows the lane, while the duration stays as computed at the start. If the
        // lane is gone, the last goal is kept.
        if (const Ref<VehicleMoveArea> lane = Lane()) m_newPos = lane->GetNearPostion3D(0.5f);
        m_currPos = Lerp(from, m_newPos, Progress(elapsed, moveSeconds));
    };
}

// -- the side step

float VehicleObject::PlayMoveImmediateAvoid(float stepLength, float speed, int16_t side) {
    const Ref<VehicleMoveArea> myLane = Lane();
    // Read before TryEnterLevel replaces the level.
    const bool isAiming = MoveLevel == eLevel::Aiming;
    if (!myLane || !m_camTrans || speed <= 0) return 0;
    const bool isLeft = side == 1;
    const Vector3 from = Utility::Y(m_currPos, 0);
    Vector3 to = from + m_camTrans->Right() * (isLeft ? -stepLength : stepLength);
    const float zNear = myLane->GetRangeZ(myLane->NEAR_EDGE), zFar = myLane->GetRangeZ(myLane->FAR_EDGE);
    // A lane may run towards either side, and std::clamp needs its lower bound first.
    to.x = std::clamp(to.x, std::min(myLane->near.x, myLane->far.x), std::max(myLane->near.x, myLane->far.x));
    // The near edge has the larger z. With edges at 300 and 200, a target at 320 becomes 300 and
    // one at 180 becomes 200. A start inside the lane is limited during the step instead.
    if (!myLane->Inside(from)) to.z = to.z > zNear ? zNear : to.z < zFar ? zFar : to.z;
    if (!TryEnterLevel(eLevel::ImmediateAvoid)) return 0;
    m_aimsAfterSideStep = isAiming;
    m_modeEndsByItself = true;
    PlayEngineRevUpDown(!isLeft);
    m_newPos = to;
    const float moveSeconds = CalcMoveTime(to, speed);
    const bool wasInsideNearEdge = from.z <= zNear, wasInsideFarEdge = from.z >= zFar;
    m_onMovement = [=, this, target = to, end = WorldClock().now + double(moveSeconds)](float) {
        if (Player && Player->IsDeath) {
            SetInterval();
            return StopMove();
        }
        // With 0.2 s of 0.5 s left, the rate is 0.6. A zero duration is replaced by 1 because
        // Progress would otherwise return 1 for it, keeping the rate at 0 and the step from ever
        // ending.
        const float rate = 1 - Progress(float(end - WorldClock().now), moveSeconds > 0 ? moveSeconds : 1);
        // Fast start, soft stop: at rate 0.5 the vehicle has covered 1 - 0.0625, about 94% of the
        // way.
        m_currPos = Lerp(from, target, 1 - std::pow(rate - 1, 4.0f));
        if (const Ref<VehicleMoveArea> lane = Lane()) {  // the lane has moved meanwhile
            const float nearEdge = lane->GetRangeZ(lane->NEAR_EDGE), farEdge = lane->GetRangeZ(lane->FAR_EDGE);
            if (wasInsideNearEdge && m_currPos.z > nearEdge)
                m_currPos.z = nearEdge;
            else if (wasInsideFarEdge && m_currPos.z < farEdge)
                m_currPos.z = farEdge;
        }
        if (rate < 1) return;
        // ImmediateAvoid ranks above Aiming, so PlayMoveAiming would be refused if the level
        // weren't cleared first.
        ClearMoveLevel();
        StopMove();
        if (m_aimsAfterSideStep)
            PlayMoveAiming();
        else
            DriveOn();
    };
    return moveSeconds;
}

void VehicleObject::PlayEngineRevUpDown(bool isRevvingUp) {
    using enum VehicleParts::VehicleType;
    const VehicleParts::VehicleType kind = m_vehicleParts.VcType == Heli ? Car : m_vehicleParts.VcType;
    if (Player && Player->SoundControl)
        Player->SoundControl->PlayVehicleEffect(VehicleParts::RevSoundBank(kind, isRevvingUp));
}

// -- dragging and knockback

void VehicleObject::PlayMoveDragging(Ref<NetworkPlayer> puller, float seconds, OnDone onDone) {
    const Ref<VehicleMoveArea> lane = Lane();
    if (!puller || !lane || !TryEnterLevel(eLevel::Dragging)) return;
    // The way back to the lane will take as long as the pull.
    m_wayBackSeconds = seconds;
    m_onMovement = [=, this, offset = lane->DirectionOriginal() * -CommonDefine::PULL_DISTANCE, from = m_currPos,
                    elapsed = 0.0f](float delta) mutable {
        elapsed += delta;
        const float rate = Progress(elapsed, seconds);
        const bool isPulling = puller && !puller->IsRunning && !puller->IsDeath;  // a wreck drifts off and can't pull
        if (puller) m_newPos = ClampToArena(puller->_position() + offset);
        // Half the way is covered at rate 0.1 and about 97% at 0.5.
        m_currPos = Lerp(from, m_newPos, 1 - std::exp2(-10 * rate));
        // Without a callback the drag doesn't end here, and the vehicle keeps following the puller
        // until another mode takes over.
        if (onDone && (rate >= 1 || !isPulling)) EndForcedMove(onDone);
    };
}

void VehicleObject::PlayMoveKnockback(Vector3 direction, float distance, float moveSeconds, float waitSeconds,
                                      OnDone onDone) {
    if (!TryEnterLevel(eLevel::Knockback)) return;
    m_modeEndsByItself = waitSeconds > 0;
    TweenTo(ClampToArena(ClampMaxDistance(m_currPos + Normalized(direction) * distance)), moveSeconds, 0,
            [this] { SetInterval(); });
    m_moveLerp.SetMode(MoveLerp::InterpolationMode::OutQuartic);
    m_onMovement = [=, this](float seconds) mutable {
        // The wait begins only after the slide: 0.3 s of sliding and 0.5 s of waiting end after
        // about 0.8 s. With no wait, onDone is never called and the mode must be ended from
        // outside.
        if (m_moveLerp.IsPlay() || waitSeconds <= 0) return;
        waitSeconds -= seconds;
        if (waitSeconds <= 0) EndForcedMove(onDone);
    };
}
