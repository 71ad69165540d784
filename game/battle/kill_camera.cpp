/*
 * Leads the local player's view from the death to the killer and back. DeathUSER resets display,
 * zoom and weapon, while DeathUSER_Camera either flies the camera out of the head with
 * FirstToThird or stays put, and then starts two named routines on the battle. One wrecks the
 * vehicle, the other waits and turns the camera to the killer. StopKillCam ends both, and
 * ThirdToFirst flies back into the head. Is3rdPersonView, set by the two flights, tells DeathUSER
 * whether the wide view has to be restored.
 */
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/ui_kill_cam_info.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/survival_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/foundation/for_a_while.h"
#include "game/managers/network/quelto_network.h"

using CommonDefine::eScreenEffect, CommonDefine::Team;

static constexpr float KILL_CAM_DELAY = 2;           // how long the player's own wreck is shown before the killer
static constexpr float OUT_OF_HEAD_SECONDS = 0.25f;  // seconds until the camera has left the rider's head

static CameraManager& MainCamera() { return CameraManager::Instance(); }

// -- the local player's death

void KillCamera::DeathUSER(NetworkPlayer& player) {
    if (!player.IsMy()) return;
    MainCamera().ScreenEffects(eScreenEffect::NONE);
    MainCamera().ActiveCollider(false);
    // Once the time is up, only the screen effect and the collider are reset: the display stays as
    // it is and IsDeath isn't set.
    if (Me().GameTime <= 0) return;
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->ClearBuff();
    display->SetActiveKillLog(false);
    display->ShowMe(true, &player);
    MainCamera().InitZoom();
    display->EnableCrossHair(false);
    player.IsDeath = true;
    // Waits because the camera is still inside the head and would see the body from within. A
    // player who is alive again by then is left alone.
    Me().Start(After(OUT_OF_HEAD_SECONDS, [victim = Ref(&player)] {
        if (victim && victim->IsDeath) victim->ActiveAllRenderer(true);
    }));
    if (player.Vehicle) player.Vehicle->PlayFixed();
    if (Me().m_weapon) Me().m_weapon->Cancel();
    // The server reports the kill before the death, so FirstToThird has already widened the view. The calls above have
    // reset it.
    if (Is3rdPersonView) MainCamera().SetFov(CameraOption::Get("DeathFOV"));
}

bool KillCamera::DeathNPC(NetworkPlayer&) {
    if (Me().GameTime > 0 && Me().m_survivalManager) Me().m_survivalManager->DeathEnemy();
    return false;
}

void KillCamera::DeathUSER_Camera(NetworkPlayer& player, int64_t killerID, WithCameraFlight withCameraFlight,
                                  bool isExplosion) {
    if (Me().IsFinish()) return;
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::BattleKill);
    // Runs after the flight or at once. The victim may be gone by then, which skips the wreck but
    // not the kill camera.
    const auto showDeath = [=, this, victim = Ref(&player)](float delay) {
        if (victim) PlayDeathEffect(delay, *victim, isExplosion);
        PlayKillCam(KILL_CAM_DELAY, killerID);
    };
    if (withCameraFlight) {
        MainCamera().ResetRotation();
        return FirstToThird({}, 1, Team::USER, [showDeath] { showDeath(0); });
    }
    PutWeaponAway();
    // Both delays count from this call: the wreck comes after 1 second and the killer after 2.
    // With a flight they count from its end, as 0 and 2.
    showDeath(1);
}

void KillCamera::PutWeaponAway() {
    Me().ShowArm(false);
    const Ref<WeaponSystem> weaponSystem = Me().hands.m_weaponSystem;
    if (!weaponSystem) return;
    // Without a current weapon m_lastWeapon keeps its older value, while the index below is stored
    // in either case.
    if (weaponSystem->CurrWeapon()) m_lastWeapon = weaponSystem->CurrWeapon()->WeaponType();
    m_lastCombat = weaponSystem->CurrWeaponIndex();
}

// -- changes between first and third person

void KillCamera::FirstToThird(Ref<Object> target, float speed, Team team, OnDone onDone) {
    // For the other team the camera stays, but onDone still runs, at once, so that the caller's
    // sequence goes on.
    if (team != Team::USER) return onDone ? onDone() : void();
    Is3rdPersonView = true;
    PutWeaponAway();
    if (Me().Player) Me().Player->HideWeapons();
    MainCamera().SetFollowTarget(target);
    MainCamera().SetFov(CameraOption::Get("DeathFOV"));
    MainCamera().bezierPath->Play(speed, {&Me(), std::move(onDone)});
}

void KillCamera::ThirdToFirst(Ref<Object> target, float speed, Team team, OnDone onDone) {
    if (team != Team::USER) return onDone ? onDone() : void();
    Is3rdPersonView = false;
    // Reads the target's position, so for Team::USER the target must not be null. FirstToThird
    // does accept an empty one.
    MainCamera().SetFollowPostion(target->Position(), CameraManager::OffsetDefault());
    MainCamera().SetFollowTarget(target);
    // Clears what CoKillCam has set; otherwise the camera would keep looking at the killer.
    MainCamera().SetLookAtOffset({});
    MainCamera().SetLookAt({});
    MainCamera().SetFov(CameraOption::Get("DefaultFOV"));
    MainCamera().bezierPath->PlayInverse(speed, {&Me(), std::move(onDone)});
}

// -- death effect and kill camera

void KillCamera::PlayDeathEffect(float delaySeconds, NetworkPlayer& player, bool isExplosion) {
    Me().PanelIngameUI()->ShowMe(false);
    Me().Restart("CoDeathEffect", CoDeathEffect(delaySeconds, &player, isExplosion));
}

Routine KillCamera::CoDeathEffect(float delay, Ref<NetworkPlayer> player, bool isExplosion) {
    if (delay > 0) co_await Seconds(delay);
    if (!player || !player->Vehicle) co_return;
    if (isExplosion)
        player->Vehicle->PlayDeathEffect();
    else
        player->Vehicle->PlayDeathVehicle();
    player->Vehicle->EffectExplosion(VehicleObject::NO_COINS, isExplosion);
    if (player->Character) player->Character->PlayDeath();
}

void KillCamera::PlayKillCam(float delaySeconds, int64_t killerID, OnDone onDone) {
    Me().Restart("CoKillCam", CoKillCam(delaySeconds, std::move(onDone), killerID));
}

Routine KillCamera::CoKillCam(float delay, OnDone onDone, int64_t killerID) {
    co_await Seconds(delay);
    // Runs before the test for the end of the battle, so the caller hears of the end of the delay
    // in either case.
    if (onDone) onDone();
    if (Me().IsFinish()) co_return;
    MainCamera().SetFov(CameraOption::Get("DefaultFOV"));
    MainCamera().bezierPath->Stop();
    if (Me().Player) Me().Player->ActiveAllRenderer(false);
    const Ref<NetworkPlayer> killer = Me().FindPlayer(killerID);
    // Without a living killer the view stays on the scene of the death, with the path stopped and
    // the player's own renderers already hidden, and no card appears.
    if (!killer || killer->IsDeath) co_return;
    killer->PlayCelemony();
    const Vector3 offset = CameraManager::OffsetKillCam();
    MainCamera().SetFollowPostion(killer->_position(), offset);
    // Raises the point looked at by the camera's own height offset, so that the view is level:
    // with an offset y of 2 both lie 2 above the killer.
    MainCamera().SetLookAtOffset({0, offset.y, 0});
    MainCamera().SetLookAt(killer->Host(), AT_ONCE);
    MainCamera().SetFollowTarget(killer->Host());
    if (const Ref<UIKillCamInfo> card = PanelIngameNotify::Instance().killCamInfo) card->Play(*killer);
}

// Keeps a routine that is still waiting from turning the camera to the killer after a rebirth.
// Doesn't move the camera back.
void KillCamera::StopKillCam() {
    Me().Stop("CoDeathEffect");
    Me().Stop("CoKillCam");
    if (const Ref<UIKillCamInfo> card = PanelIngameNotify::Instance().killCamInfo) card->Stop();
}
