// Normal movement: in the lane, along the line of aim, out of another vehicle's way, and to places from the server.
#include <algorithm>

#include "core/random.h"
#include "game/battle/game_manager.h"
#include "game/battle/level_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/refdata/data_manager.h"
#include "game/rules/arena.h"
#include "game/rules/geometry.h"

using CommonDefine::eState;

// -- shared by all modes

bool VehicleObject::TryEnterLevel(eLevel level) {
    // Levels are priorities: a mode may replace one of its own or a lower level, and nothing
    // starts after the explosion. An equal level passes, so a mode can restart itself.
    if (MoveLevel > level || IsExplosion) return false;
    ForceEnterLevel(level);
    return true;
}
// Skips the checks of TryEnterLevel. StopMove clears the movement callback, the tween and
// m_modeEndsByItself, so a mode must set these after it has entered its level, not before.
void VehicleObject::ForceEnterLevel(eLevel level) {
    MoveLevel = level;
    StopMove();
    SetInterval(level >= eLevel::Rush);
}

// Leaves MoveLevel as it is; ClearMoveLevel does the opposite and leaves the movement running.
void VehicleObject::StopMove() {
    m_modeEndsByItself = false;
    m_onMovement.Clear();
    m_moveLerp.Stop();
}
void VehicleObject::ClearMoveLevel() {
    MoveLevel = eLevel::None;
    IgnoreDodge = false;
}

void VehicleObject::SetInterval(bool isAbnormalCondition) {
    constexpr int minInterval = 16;  // milliseconds; an interval of 0 would make the loop in SendPosition endless
    const int tableInterval = m_refVehicle ? m_refVehicle->CarPacketInterval : 0;
    const int milliseconds =
        isAbnormalCondition ? DataManager::GetRefCommonconfigValueToInt("AbnormalConditionInterval") : tableInterval;
    // Converts to seconds with a lower limit: 250 in the table gives 0.25 s, and 0 gives 0.016 s.
    // The timer starts with a full interval.
    m_sendInterval = m_sendTimer = float(std::max(milliseconds, minInterval)) / 1000;
    // Since ForceEnterLevel comes through here, entering a mode also makes a report due.
    m_isReportDue = true;
}

void VehicleObject::TweenTo(Vector3 to, float seconds, float waitSeconds, OnDone onDone) {
    constexpr float minSeconds = 0.001f;  // a move of 0 seconds would never arrive
    m_newPos = to;
    seconds = std::max(seconds, minSeconds);
    m_moveLerp.Init().SetMode(MoveLerp::InterpolationMode::None);  // replaces the curve of an earlier knockback
    m_moveLerp.NewPos(to).OldPos(m_currPos).MoveTime(seconds).WaitTime(waitSeconds).Play(std::move(onDone));
}

int32_t VehicleObject::StatValue(EEquipStat stat) const {
    if (!Player) return 0;
    using namespace QueltoNetworkExtension;
    return GetValue(GetStats(Player->EquipInfos, EEquipSlot::Vehicle), stat);
}
float VehicleObject::RandomSpeed() const {
    // Draws whole numbers only. Without a player both limits are 0.
    return float(Random::Int(StatValue(EEquipStat::MinMoveSpeed), StatValue(EEquipStat::MaxMoveSpeed)));
}
float VehicleObject::RushSpeed() const { return float(StatValue(EEquipStat::RushSpeed)); }

// With the height removed, the vector is shorter than 1 when the camera looks up or down, so its
// users normalize it. Without a camera it is zero.
Vector3 VehicleObject::CameraDirection() const { return m_camTrans ? Utility::Y(m_camTrans->Forward(), 0) : Vector3(); }

// -- the lane

void VehicleObject::DriveOn() {
    m_aimsAfterSideStep = false;
    // An immobile player may interrupt even a mode that ends by itself, provided its level isn't
    // above Fixed.
    const bool isImmobile = Player && Player->IsImmobile(), canBeFixed = isImmobile && MoveLevel <= eLevel::Fixed;
    // A mode that ends by itself isn't cut short here: the side step and the way back to the lane
    // call DriveOn again when they are done.
    if (IsExplosion || IsRemoteSynced() || (m_modeEndsByItself && !canBeFixed)) return;
    const bool isPulled = Player && Player->State() == eState::PULL;
    if (MoveLevel == eLevel::Dragging && isPulled) return;
    if (MoveLevel == eLevel::Rush && !isImmobile && Player && Player->IsMelee()) return;  // RushControl ends the rush
    // TryEnterLevel would refuse the next mode if the finished one had a higher level.
    ClearMoveLevel();
    if (isImmobile) return PlayFixed();
    // A pending way back comes before aiming and normal movement. Once it is completed, DriveOn
    // runs again and chooses between those two.
    if (m_wayBackSeconds)
        ReturnToLane();
    else if (m_gameManager && IsLocal() && m_gameManager->IsAiming())
        PlayMoveAiming();
    else
        PlayMove();
}

void VehicleObject::ReturnToLane() {
    const Ref<VehicleMoveArea> lane = Lane();
    const Vector3 to = lane ? lane->GetPosition() : m_currPos;
    // A positive value is the duration itself, for example 1.5 seconds; 0 or less means that the
    // duration follows from the distance and the rush speed.
    const float seconds = *m_wayBackSeconds > 0 ? *m_wayBackSeconds : CalcMoveTime(to, RushSpeed());
    PlayMoveTo(seconds, to, IF_ALLOWED, [this] {
        // Reset only on arrival. If another mode interrupts the way back, the next DriveOn that
        // gets this far starts it again from the current position.
        m_wayBackSeconds.reset();
        DriveOn();
    });
    // Both kinds of side step return at once while this is set. ClearMoveLevel resets it, at the
    // latest when the tween arrives.
    IgnoreDodge = true;
}

void VehicleObject::PlayMove(float waitSeconds) {
    if (!TryEnterLevel(eLevel::Move)) return;
    SetMoveLogicInfo(AreaID);
    m_onMovement = [this, waitSeconds](float seconds) mutable {
        const Ref<VehicleMoveArea> lane = Lane();
        const bool isTutorial = m_gameManager && m_gameManager->IsTutorial;
        // A running tween keeps its target until it ends or the lane sets IsCycle. In the
        // tutorial, the target is chosen anew on every call.
        if (!isTutorial && m_moveLerp.IsPlay() && !(lane && lane->IsCycle)) return;
        if (lane) lane->IsCycle = false;
        const Vector3 to = ClampDistance(lane ? lane->GetPosition() : m_currPos);
        // Counts down the callback's own copy. With a wait of 0.25 s and frames of 0.125 s, the
        // first call leaves 0.125 and returns; the second leaves 0 and goes on to the move.
        if (waitSeconds > 0 && (waitSeconds -= seconds) > 0) return;
        if (IsRemoteSynced()) return;
        const float moveSeconds = CalcMoveTime(to, RandomSpeed());
        m_moveLerp.Stop();
        // Driving and waiting together fill WaitTime: if that is 3 s and the move takes 2 s, 1 s
        // of waiting remains. A move longer than WaitTime gets no wait.
        TweenTo(to, moveSeconds, std::max(LevelManager::Instance().WaitTime() - moveSeconds, 0.0f), {});
    };
}

// -- the line of aim

void VehicleObject::CalaculateClampLine(Vector3 direction) {
    constexpr float halfLineLength = 1000;
    // The line passes through the vehicle at height 0 and is then cut to the lane, with m_pointA
    // on the side of the direction. Without a lane, the previous points stay.
    const Ref<VehicleMoveArea> lane = Lane();
    if (!lane) return;
    const Vector3 from = Utility::Y(m_currPos, 0), offset = Normalized(direction) * halfLineLength;
    m_pointA = from + offset;
    m_pointB = from - offset;
    lane->Clamp(m_pointA, m_pointB);
}

void VehicleObject::PlayMoveAiming() {
    if (!TryEnterLevel(eLevel::Aiming)) return;
    // The callback compares the view with m_pointA and m_pointB before it recalculates them, so
    // they must be valid from the start.
    CalaculateClampLine(CameraDirection());
    m_onMovement = [this](float) {
        const Vector3 forward = Normalized(CameraDirection());
        const float angle = Utility::Angle(m_pointA - m_pointB, forward);
        const bool isTutorial = m_gameManager && m_gameManager->IsTutorial;
        // While a tween runs, small changes of view don't disturb it: at 5 degrees the target
        // stays, at 30 a new line and target are chosen, and at 120 the target stays again.
        if (!isTutorial && (angle < 10 || angle >= 90) && m_moveLerp.IsPlay()) return;
        CalaculateClampLine(forward);
        const Vector3 to = ClampDistance(Lerp(m_pointA, m_pointB, Random::Float(0, 1)));
        if (IsRemoteSynced()) return;
        m_moveLerp.Stop();
        // There is no wait, so on arrival the next random point on the line follows directly.
        TweenTo(to, CalcMoveTime(to, RandomSpeed()), 0, {});
    };
}

// -- moving to a place, staying in place

void VehicleObject::PlayMoveTo(float seconds, Vector3 to, AtOnce immediate, OnDone onDone) {
    // IF_ALLOWED respects the priorities, whereas an immediate move overrides a higher level and
    // even the explosion.
    if (immediate)
        ForceEnterLevel(eLevel::MoveTo);
    else if (!TryEnterLevel(eLevel::MoveTo))
        return;
    m_modeEndsByItself = true;
    TweenTo(to, seconds, 0, [this, onDone = std::move(onDone)] {
        // The level is cleared and the old movement stopped before onDone runs, so that onDone can
        // start the next mode without having it wiped out afterwards.
        ClearMoveLevel();
        StopMove();
        if (onDone) onDone();
    });
}

void VehicleObject::PlayFixed() {
    if (!TryEnterLevel(eLevel::Fixed)) return;
    m_newPos = m_currPos;
    // Writes the position on each call, so changes made to m_currPos by others don't last.
    m_onMovement = [this](float) { m_currPos = m_newPos; };
}

// -- side steps

void VehicleObject::PlayMoveDodge(Vector3 other, float) {
    if (IgnoreDodge || !TryEnterLevel(eLevel::Dodge) || IsRemoteSynced()) return;
    const float stepLength = m_refVehicle ? float(m_refVehicle->AvoidArea) : 0;
    const Vector3 from = m_trans->Position();
    // Steps away from the other vehicle on both axes: from (0, 0, 0), with the other at (2, 0, -1)
    // and a step of 3, the target is (-3, 0, 3). Equal coordinates count as a step in the positive
    // direction.
    const Vector3 to = ClampDistance({from.x + (from.x < other.x ? -stepLength : stepLength), from.y,
                                      from.z + (from.z < other.z ? -stepLength : stepLength)});
    StepAside(to, {});
}

void VehicleObject::StepAside(Vector3 to, OnDone onDone) {
    // Otherwise, teammates who keep overlapping would push the vehicle out of the arena.
    to.x = std::clamp(to.x, -ARENA_HALF_WIDTH, ARENA_HALF_WIDTH);
    m_modeEndsByItself = true;
    TweenTo(to, CalcMoveTime(to, m_refVehicle ? float(m_refVehicle->AvoidSpeed) : 0), 0,
            [this, onDone = std::move(onDone)] {
                // Must be reset before DriveOn, which would otherwise take the side step for
                // unfinished and return.
                m_modeEndsByItself = false;
                if (onDone) onDone();
                DriveOn();
            });
}

bool VehicleObject::IsDodgePossible() const {
    constexpr float chancePercent = 100;  // at present always possible
    return Random::Float(0, 1) * 100 < chancePercent;
}

void VehicleObject::PlayMoveHitDeodge(OnDone onDone) {
    if (IgnoreDodge || !TryEnterLevel(eLevel::Dodge) || IsRemoteSynced()) return;
    const float stepLength = m_refVehicle ? float(m_refVehicle->AvoidArea) : 0;
    // Unlike PlayMoveDodge, this steps along x only, to a random side, because no other vehicle's
    // position is given.
    const Vector3 to =
        ClampDistance(Utility::X_Add(m_trans->Position(), Random::Float(0, 1) < 0.5f ? -stepLength : stepLength));
    StepAside(to, std::move(onDone));
}

// -- behind the raised shield

void VehicleObject::PlayMoveShield(int type, Vector3 direction) {
    // Stored before the check, so even a refused call changes the direction of a push in progress,
    // which reads this field on each call.
    m_combatDirection = Normalized(direction);
    const Ref<VehicleMoveArea> myLane = Lane();
    if (MoveLevel > eLevel::Fixed || IsExplosion || !myLane) return;
    ForceEnterLevel(eLevel::MoveTo);
    const bool isPushing = type != 0;  // if false, the vehicle doesn't move within its lane
    // The push sign is fixed on entry, but the lane is looked up on each call and may be gone by
    // then.
    m_onMovement = [this, isPushing, pushSign = -myLane->sign](float seconds) {
        const Ref<VehicleMoveArea> lane = Lane();
        if (!lane) return;
        if (!lane->Inside(m_currPos)) {  // moves back along z
            const Vector3 toCenter = Utility::DirectionXZ(m_currPos, lane->CenterArea());
            m_currPos += Utility::X(toCenter, 0) * seconds * lane->sign;
        } else if (isPushing) {
            const Vector3 pushDirection = IsEnemy() ? Utility::X_Inverse(m_combatDirection) : m_combatDirection;
            m_currPos += pushDirection * (m_combatDefSpeed * seconds * pushSign);
        }
        // Keeps the target equal to the position, so no distance is left over from an earlier
        // move.
        m_newPos = m_currPos;
    };
}

// -- positions from the server

void VehicleObject::PlayMoveNet(Vector3 to, float, int16_t state) {
    if (!IsSync) return;
    // Set directly, without comparing priorities: for a synchronized vehicle, the server's
    // position replaces whatever mode was active.
    MoveLevel = eLevel::Network;
    // Only x and z come from the server; the current height stays.
    m_newPos = Utility::Y(to, m_currPos.y);
    StopMove();
    constexpr int16_t noDodge = 0, dodgeToTheRight = 2;
    // 0 means no dodge and 2 a dodge to the right; other values show the dust for the left.
    if (state != noDodge) PlayDodgeEffect(state == dodgeToTheRight);
}
