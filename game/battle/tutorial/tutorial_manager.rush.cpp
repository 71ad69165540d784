// The rush at the target of a melee weapon. Choosing a target and returning to the lane work as in other battles, but
// the rush ends with the death of the only opponent.
#include "game/battle/tutorial/tutorial_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/presentation/sound/audio_clip_manager.h"

using CommonDefine::eScreenEffect, CommonDefine::eState;

static GameManager& Battle() { return GameManager::Instance(); }
static CameraManager& MainCamera() { return CameraManager::Instance(); }

void TutorialManager::StepRush(float seconds) {
    if (player->State() != eState::RUSH || m_isTutorialEnd) return;
    const bool isPressed = InputController::Instance().IsPressed();
    const bool isNewTarget = Battle().ChooseTarget(*player, seconds);
    const bool hasTouchOrTargetChanged = std::exchange(m_isPressed, isPressed) != isPressed || isNewTarget;
    if (hasTouchOrTargetChanged) {
        if (m_combatModeClip) AudioClipManager::StopAudio(m_combatModeClip);
        if (isPressed && player->RushTarget) ChargeAtTarget();
    } else if (!isPressed) {
        EndRush();
    } else if (player->RushTarget) {
        UpdateRushEffects();
    }
}

void TutorialManager::PlayEngineSound(VehicleParts::RevUp isRevvingUp) {
    m_combatModeClip = AudioClipManager::Key(VehicleParts::RevSoundBank(player->VcType(), isRevvingUp)).PlayEffect();
}

void TutorialManager::ChargeAtTarget() {
    PlayEngineSound(VehicleParts::REV_UP);
    const bool isOpponentDead = m_isTutorialMeleeStep1Succee;
    if (!isOpponentDead) player->Vehicle->PlayMoveRush(player->RushTarget);
    BattleDisplay()->PlayRushDistance(!isOpponentDead, isOpponentDead ? 0 : RushControl::DistanceToTarget(*player));
    Battle().ShowRushEffects();
}

// Shows the distance to the target, and the wind effect, which flickers when the target is near.
void TutorialManager::UpdateRushEffects() {
    constexpr float NEAR_TARGET_DISTANCE = 75;
    if (m_isTutorialMeleeStep1Succee) return BattleDisplay()->PlayRushDistance(false);
    const float distance = RushControl::DistanceToTarget(*player);
    BattleDisplay()->PlayRushDistance(true, distance);
    const bool hasWindEffect = MainCamera().LastScreenEffect() != eScreenEffect::NONE;
    if (distance <= NEAR_TARGET_DISTANCE)
        MainCamera().ScreenEffects(hasWindEffect ? eScreenEffect::NONE : eScreenEffect::FORWARD);
    else if (!hasWindEffect)
        MainCamera().ScreenEffects(eScreenEffect::FORWARD);
}

void TutorialManager::EndRush() {
    Battle().Rush(false);
    PlayEngineSound(VehicleParts::REV_DOWN);
    Battle().ReturnToLane(*player);
}
