/*
 * Runs the player's rush: picks the enemy nearest to the camera along its line of sight, charges
 * at it while the touch lasts, and sends the vehicle back to its lane afterwards. Rush only
 * requests or ends the player's state; StepRush does the work, comparing touch and target with the
 * previous step and acting on the difference. It needs a valid Me().Player. The chosen enemy lives
 * in the player's RushTarget, which the sound, distance and camera helpers build on.
 */
#include <algorithm>
#include <utility>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/geometry.h"

using CommonDefine::eScreenEffect, CommonDefine::eState;

static constexpr float NEW_TARGET_SECONDS = 0.3f;  // delay before the rush turns away from a living target
static constexpr float NEAR_TARGET_DISTANCE = 75;  // no wind effect below this distance
static constexpr float SIGHT_WIDTH = 0.6f;  // enemies this close to the line of sight are targets, in vehicle widths

void RushControl::Rush(bool on) {
    if (!Me().Player) return;
    if (on)
        Me().Player->ChangeState(eState::RUSH);
    else
        Me().Player->EndState(eState::RUSH);
}

// While the hold is on, releasing the touch neither sends the vehicle back nor ends the rush.
void RushControl::HoldRush(bool isHeld, StopsVehicle stopsVehicle) {
    m_isHoldRush = isHeld;
    if (stopsVehicle && Me().Player && Me().Player->Vehicle) Me().Player->Vehicle->StopMove();
}

Ref<NetworkPlayer> RushControl::GetTargetPlayer() const {
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    if (!camera) return {};
    // Everything is flattened to height 0, so slopes and the camera's tilt don't affect the
    // choice.
    const Vector3 forward = Normalized(Utility::Y(camera->Forward(), 0)), from = Utility::Y(camera->Position(), 0);
    Ref<NetworkPlayer> target;
    float nearestDistance = 0;
    for (const Ref<NetworkPlayer>& enemy : Me().EnemyList) {
        if (!enemy || enemy->IsDeath || !enemy->Vehicle || !enemy->Host()->IsActive()) continue;
        const Vector3 offset = Utility::Y(enemy->_position(), 0) - from;
        // With a unit vector, the length of the cross product is the sideways distance from the
        // line of sight. For forward (0, 0, 1) and offset (1, 0, 20) it is 1, which is within the
        // limit of 1.2 for a vehicle 2 wide.
        if (length(cross(forward, offset)) >= SIGHT_WIDTH * enemy->Vehicle->Width()) continue;
        if (target && length(offset) >= nearestDistance) continue;
        target = enemy;
        nearestDistance = length(offset);
    }
    return target;
}

void RushControl::StepRush(float seconds) {
    NetworkPlayer& player = *Me().Player;
    const bool isImmobile = player.IsImmobile();
    if (player.State() != eState::RUSH || isImmobile) {  // something else may have ended the rush
        // The exchange makes this happen once per rush, so later steps don't wipe screen effects
        // that others have started.
        if (std::exchange(m_isRushShown, false)) HideRushEffects(player);
        if (isImmobile) m_isPressed = false;  // after a stun or fetter, a continuing touch starts the charge again
        return;
    }
    m_isRushShown = true;
    const bool isPressed = InputController::Instance().IsPressed();
    // Called on a line of its own so that its timer advances in each step of the rush, even when
    // the touch has changed too.
    const bool isNewTarget = ChooseTarget(player, seconds);
    const bool hasTouchOrTargetChanged = std::exchange(m_isPressed, isPressed) != isPressed || isNewTarget;

    if (hasTouchOrTargetChanged) {
        StopEngineSound();
        if (player.RushTarget && isPressed)
            ChargeAtTarget(player);
        else if (!m_isHoldRush)
            Return(player);
    } else if (isPressed || m_isHoldRush) {
        const bool isInterrupted = player.Vehicle->MoveLevel < VehicleObject::eLevel::Rush;  // by a dodge or knockback
        // The charge is ordered again without sound or effects, since neither touch nor target has
        // changed.
        if (player.RushTarget && isPressed && isInterrupted) player.Vehicle->PlayMoveRush(player.RushTarget);
        if (player.RushTarget) ShowDistance(player, true);
    } else {
        // Releasing the touch normally takes two steps: the first notices the change and sends the
        // vehicle back, the second finds nothing changed and ends the state here.
        StopEngineSound();
        Rush(false);
        Return(player);
    }
}

bool RushControl::ChooseTarget(NetworkPlayer& player, float seconds) {
    const Ref<NetworkPlayer> candidate = GetTargetPlayer();
    const bool isTargetDead = player.RushTarget && player.RushTarget->IsDeath;
    // Having no candidate also counts as a difference if there is a target, so looking away
    // eventually drops it.
    const bool isOtherTarget = candidate ? candidate != player.RushTarget : bool(player.RushTarget);
    if (!isTargetDead && !isOtherTarget) {
        // Looking back at the current target restarts the delay.
        m_changeTargetTime = 0;
        return false;
    }
    m_changeTargetTime += seconds;
    // With steps of 0.25 seconds, the first keeps a living target (0.25 is within 0.3) and the
    // second replaces it (0.5). A dead or absent target is replaced without delay.
    if (m_changeTargetTime <= NEW_TARGET_SECONDS && !isTargetDead && player.RushTarget) return false;
    if (player.RushTarget) player.RushTarget->LockON(false);
    player.RushTarget = candidate;
    if (candidate) candidate->LockON(true);
    return true;
}

void RushControl::ChargeAtTarget(NetworkPlayer& player) {
    PlayEngineSound(player, VehicleParts::REV_UP);
    player.Vehicle->PlayMoveRush(player.RushTarget);
    ShowRushEffects();
    // ShowRushEffects has just started the wind effect, so only the number is needed; later steps
    // adjust the wind by distance.
    ShowDistance(player, false);
}

void RushControl::ShowRushEffects() {
    CameraManager& camera = CameraManager::Instance();
    camera.ScreenEffects(eScreenEffect::FORWARD);
    camera.ActiveRadialBlur(true);
    Me().PanelIngameUI()->SetCrossHairColor({1, 0, 0, 1});
}

// Horizontal distance; RushTarget must be set.
float RushControl::DistanceToTarget(const NetworkPlayer& player) {
    return length(Utility::Y(player.RushTarget->_position() - player._position(), 0));
}

// Shows the distance to the target, and the wind effect until the target is near.
void RushControl::ShowDistance(NetworkPlayer& player, bool withWind) {
    const float distance = DistanceToTarget(player);
    Me().PanelIngameUI()->PlayRushDistance(true, distance);
    if (!withWind) return;
    CameraManager& camera = CameraManager::Instance();
    // Any screen effect counts as wind, so a request goes out only when something has to change:
    // at 80 an effect is started if none is running, at 75 a running one is ended.
    const bool hasWindEffect = camera.LastScreenEffect() != eScreenEffect::NONE;
    if (distance > NEAR_TARGET_DISTANCE && !hasWindEffect) camera.ScreenEffects(eScreenEffect::FORWARD);
    if (distance <= NEAR_TARGET_DISTANCE && hasWindEffect) camera.ScreenEffects(eScreenEffect::NONE);
}

void RushControl::Return(NetworkPlayer& player) {
    PlayEngineSound(player, VehicleParts::REV_DOWN);
    ReturnToLane(player);
}

void RushControl::ReturnToLane(NetworkPlayer& player) {
    player.Vehicle->DriveOn();
    HideRushEffects(player);
}

void RushControl::HideRushEffects(NetworkPlayer& player) {
    // During a shield the screen effect is left alone.
    if (!player.IsShield) CameraManager::Instance().ScreenEffects(eScreenEffect::NONE);
    // Only the marking goes; RushTarget stays set, so a new touch can charge at the same enemy.
    if (player.RushTarget) player.RushTarget->LockON(false);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->SetCrossHairColor({});
    display->PlayRushDistance(false);
}

void RushControl::StopEngineSound() {
    if (m_combatModeClip) AudioMixerManager::Instance().StopAudioClip(m_combatModeClip, AudioType::Effect);
}

void RushControl::PlayEngineSound(NetworkPlayer& player, VehicleParts::RevUp isRevvingUp) {
    // The clip is remembered so that StopEngineSound can stop it. Stop the old sound before this
    // line replaces it, as StepRush does.
    m_combatModeClip = AudioClipManager::Get(VehicleParts::RevSoundBank(player.VcType(), isRevvingUp));
    AudioMixerManager::Instance().PlayAudioClip(m_combatModeClip, AudioType::Effect, AudioMixerType::Background);
}
