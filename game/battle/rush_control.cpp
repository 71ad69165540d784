#include <algorithm>
#include <utility>

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/network_player.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/geometry.h"

using CommonDefine::eScreenEffect, CommonDefine::eState;

static constexpr float NEW_TARGET_SECONDS = 0.3f;  // a better one must stay so for as long
static constexpr float NEAR_TARGET = 75;           // within it the wind is still
static constexpr float SIGHT = 0.6f;               // share of a vehicle's width beside the line of sight

void RushControl::Rush(bool on) {
    const Ref<NetworkPlayer> player = Me().Player;
    if (!player || player->State == eState::PULL || player->IsRunning) return;
    player->State = on ? eState::RUSH : eState::IDLE;
    if (!on) player->RushTarget = {};
}

void RushControl::HoldRush(bool hold, bool isMoveStop) {
    m_isHoldRush = hold;
    if (isMoveStop && Me().Player && Me().Player->Vehicle) Me().Player->Vehicle->StopMove();
}

Ref<NetworkPlayer> RushControl::GetTargetPlayer() const {
    const Ref<Object> lens = CameraManager::Instance().CamTrans();
    if (!lens) return {};
    const Vector3 ahead = Normalized(Utility::Y(lens->Forward(), 0)), from = Utility::Y(lens->Position(), 0);
    Ref<NetworkPlayer> best;
    float nearest = 0;
    for (const Ref<NetworkPlayer>& enemy : Me().EnemyList) {
        if (!enemy || enemy->IsDeath || !enemy->Vehicle || !enemy->Host()->IsActive()) continue;
        const Vector3 way = Utility::Y(enemy->_position(), 0) - from;
        if (length(cross(ahead, way)) >= SIGHT * enemy->Vehicle->Width()) continue;
        if (best && length(way) >= nearest) continue;
        best = enemy;
        nearest = length(way);
    }
    return best;
}

void RushControl::StepRush(float seconds) {
    NetworkPlayer& player = *Me().Player;
    const bool isPressed = InputController::Instance().IsPressed();
    const bool isNewTarget = ChooseTarget(player, seconds);
    const bool isChanged = std::exchange(m_isPressed, isPressed) != isPressed || isNewTarget;

    if (isChanged) {
        StopEngine();
        if (player.RushTarget && isPressed) {
            Charge(player);
        } else if (!m_isHoldRush) {
            PlayEngine(player, false);
            ReturnToLane(player);
        }
    } else if (isPressed || m_isHoldRush) {
        if (player.RushTarget) ShowDistance(player, true);
    } else {
        StopEngine();
        Rush(false);
        PlayEngine(player, false);
        ReturnToLane(player);
    }
}

bool RushControl::ChooseTarget(NetworkPlayer& player, float seconds) {
    const Ref<NetworkPlayer> candidate = GetTargetPlayer();
    const bool isDead = player.RushTarget && player.RushTarget->IsDeath;
    const bool isOther = candidate ? candidate != player.RushTarget : bool(player.RushTarget);
    if (!isDead && !isOther) {
        m_changeTargetTime = 0;
        return false;
    }
    m_changeTargetTime += seconds;
    if (m_changeTargetTime <= NEW_TARGET_SECONDS && !isDead && player.RushTarget) return false;
    if (player.RushTarget) player.RushTarget->LockON(false);
    player.RushTarget = candidate;
    if (candidate) candidate->LockON(true);
    return true;
}

void RushControl::Charge(NetworkPlayer& player) {
    PlayEngine(player, true);
    player.Vehicle->PlayMoveRush(player.RushTarget);
    CameraManager& camera = CameraManager::Instance();
    camera.ScreenEffects(eScreenEffect::FORWARD);
    camera.ActiveRadialBlur(true);
    Me().PanelIngameUI()->SetCrossHairColor({1, 0, 0, 1});
    ShowDistance(player, false);
}

// How far the target is, and the wind on the way there.
void RushControl::ShowDistance(NetworkPlayer& player, bool withWind) {
    const float distance = length(Utility::Y(player.RushTarget->_position() - player._position(), 0));
    Me().PanelIngameUI()->PlayRushDistance(true, distance);
    if (!withWind) return;
    CameraManager& camera = CameraManager::Instance();
    const bool isWindy = camera.LastScreenEffect() != eScreenEffect::NONE;
    if (distance > NEAR_TARGET && !isWindy) camera.ScreenEffects(eScreenEffect::FORWARD);
    if (distance <= NEAR_TARGET && isWindy) camera.ScreenEffects(eScreenEffect::NONE);
}

void RushControl::ReturnToLane(NetworkPlayer& player) {
    const Ref<VehicleObject> vehicle = player.Vehicle;
    if (const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(vehicle->AreaID)) {
        const Vector3 to = lane->GetPosition(false);
        const float seconds = vehicle->CalcMoveTime(to, vehicle->RushSpeed());
        vehicle->ClearMoveLevel();
        vehicle->StopMove();
        vehicle->PlayMoveTo(seconds, to, false, [vehicle] {
            if (vehicle) vehicle->PlayMove(0);
        });
    }
    if (!player.IsShield) CameraManager::Instance().ScreenEffects(eScreenEffect::NONE);
    if (player.RushTarget) player.RushTarget->LockON(false);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->SetCrossHairColor({});
    display->PlayRushDistance(false, 0);
}

void RushControl::StopEngine() {
    if (m_combatModeClip) AudioMixerManager::Instance().StopAudioClip(m_combatModeClip, AudioType::Effect);
}

std::string RushControl::EngineBank(const NetworkPlayer& player, bool isUp) {
    static constexpr std::string_view ENGINES[] = {"ENGINE", "MOTORCYCLE", "DINO", "HELI"};
    return std::string(ENGINES[size_t(player.VcType())]) + (isUp ? "_REV_UP" : "_REV_DOWN");
}

void RushControl::PlayEngine(NetworkPlayer& player, bool isUp) {
    m_combatModeClip = AudioClipManager::Get(EngineBank(player, isUp));
    AudioMixerManager::Instance().PlayAudioClip(m_combatModeClip, AudioType::Effect, AudioMixerType::Background, false);
}
