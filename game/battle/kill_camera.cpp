#include <algorithm>
#include <cmath>

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/ui_kill_cam_info.h"
#include "game/battle/effects/fade_between_anb.h"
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
#include "game/rules/geometry.h"

using CommonDefine::eScreenEffect, CommonDefine::Team;

static constexpr float KILL_CAM_SECONDS = 2;         // from the death to the killer's turn
static constexpr float OUT_OF_HEAD_SECONDS = 0.15f;  // that the lens takes to leave the rider's

static CameraManager& Lens() { return CameraManager::Instance(); }

// -- somebody has died

void KillCamera::DeathUSER(NetworkPlayer& one) {
    if (!one.IsMy()) return;
    Lens().ScreenEffects(eScreenEffect::NONE);
    Lens().ActiveCollider(false);
    if (Me().GameTime <= 0) return;
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->ClearBuff();
    display->SetActiveKillLog(false);
    display->ShowMe(true, &one);
    Lens().InitZoom();
    display->EnableCrossHair(false);
    one.IsDeath = true;
    Me().Start(After(OUT_OF_HEAD_SECONDS, [who = Ref(&one)] {
        if (who && who->IsDeath) who->ActiveAllRenderer(true);
    }));
    if (one.Vehicle) one.Vehicle->PlayFixed();
    if (Me().m_weapon) Me().m_weapon->Cancel();
}

bool KillCamera::DeathNPC(NetworkPlayer&) {
    if (Me().GameTime > 0 && Me().m_survivalManager) Me().m_survivalManager->DeathEnemy();
    return false;
}

void KillCamera::DeathUSER_Camera(NetworkPlayer& one, int64_t killer, IsCamera isCamera, bool isExplosion) {
    if (Me().IsFinish()) return;
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::BattleKill);
    const auto show = [=, this, who = Ref(&one)](float delay) {
        if (who) PlayDeathEffect(delay, *who, isExplosion);
        PlayKillCam(KILL_CAM_SECONDS, killer);
    };
    if (isCamera) {
        Lens().ResetRotation();
        return FirstToThird({}, 1, Team::USER, [show] { show(0); });
    }
    PutWeaponAway();
    show(1);
}

void KillCamera::PutWeaponAway() {
    Me().ShowArm(false);
    const Ref<WeaponSystem> system = Me().hands.m_weaponSystem;
    if (!system) return;
    if (system->CurrWeapon()) m_lastWeapon = system->CurrWeapon()->WeaponType();
    m_lastCombat = system->CurrWeaponIndex();
}

// -- the camera's way out and in

void KillCamera::FirstToThird(Ref<Object> target, float speed, Team team, Done done) {
    if (team != Team::USER) return done ? done() : void();
    Is3rdPersonView = true;
    PutWeaponAway();
    if (Me().Player) Me().Player->HideWeapons();
    Lens().SetFollowTarget(target);
    Lens().SetFov(CameraOption::Get("DeathFOV"));
    Lens().bezierPath->Play(speed, {&Me(), std::move(done)});
}

void KillCamera::ThirdToFirst(Ref<Object> target, float speed, Team team, Done done) {
    if (team != Team::USER) return done ? done() : void();
    Is3rdPersonView = false;
    Lens().SetFollowPostion(target->Position(), CameraManager::OffsetDefault());
    Lens().SetFollowTarget(target);
    Lens().SetLookAtOffset({});
    Lens().SetLookAt({});
    Lens().SetFov(CameraOption::Get("DefaultFOV"));
    Lens().bezierPath->PlayInverse(speed, {&Me(), std::move(done)});
}

// -- the death, then the killer

void KillCamera::PlayDeathEffect(float delaySeconds, NetworkPlayer& one, bool isExplosion) {
    Me().PanelIngameUI()->ShowMe(false);
    Me().Restart("CoDeathEffect", CoDeathEffect(delaySeconds, &one, isExplosion));
}

Routine KillCamera::CoDeathEffect(float delay, Ref<NetworkPlayer> one, bool isExplosion) {
    if (delay > 0) co_await Seconds(delay);
    if (!one || !one->Vehicle) co_return;
    if (isExplosion)
        one->Vehicle->PlayDeathEffect();
    else
        one->Vehicle->PlayDeathVehicle();
    one->Vehicle->EffectExplosion(VehicleObject::NO_COINS, isExplosion);
    if (one->Character) one->Character->PlayDeath();
}

// True if a participant would hide the killer, or fill the picture from nearby. `margin` keeps it from flickering.
static bool IsInTheWay(const NetworkPlayer& one, const NetworkPlayer& killer, float margin) {
    constexpr float HALF_WIDTH = 32, NEAR = 80, BEHIND = -70;  // of the largest vehicle; depths before the camera
    const Ref<Object> lens = Lens().CamTrans();
    const Vector3 ahead = normalize(Utility::Y(lens->Forward(), 0)), aside{ahead.z, 0, -ahead.x};
    const auto place = [&](const NetworkPlayer& of) {
        const Vector3 way = of._position() - lens->Position();
        return Vector2(dot(way, aside), dot(way, ahead));
    };
    const Vector2 at = place(one), behind = place(killer);
    if (at.y < BEHIND || at.y > behind.y - HALF_WIDTH / 2 + margin) return false;
    if (at.y < NEAR + margin) return true;
    const float gap = std::abs(at.x / at.y - behind.x / behind.y) * behind.y;  // at the killer's distance
    return gap < HALF_WIDTH * (1 + behind.y / at.y) + margin;
}

// Hides vehicles that drive between the camera and the killer.
static Routine KeepViewClear(Ref<NetworkPlayer> killer) {
    std::vector<Ref<NetworkPlayer>> hidden;
    const auto reveal = [](const Ref<NetworkPlayer>& one) {
        if (!one) return;
        one->Alpha = 1;
        if (const Ref<FadeBetweenAnB> fade = one->Host()->Get<FadeBetweenAnB>()) fade->Reset();
    };
    const AtEnd end([&] { std::ranges::for_each(hidden, reveal); });
    for (; killer && Lens().CamTrans(); co_await NextFrame())
        for (const auto* side : {&GameManager::Instance().TeamList, &GameManager::Instance().EnemyList})
            for (const Ref<NetworkPlayer>& one : *side) {
                if (!one || one == killer || one->IsMy()) continue;
                const bool isHidden = std::ranges::count(hidden, one) > 0;
                if (IsInTheWay(*one, *killer, isHidden ? 8.f : 0.f)) {
                    one->Alpha = 0;
                    if (one->IsDeath || one->IsRunning) one->UpdateAlpha();  // an explosion shows all parts again
                    if (!isHidden) hidden.push_back(one);
                } else if (isHidden) {
                    std::erase(hidden, one);
                    reveal(one);
                }
            }
}

void KillCamera::PlayKillCam(float delaySeconds, int64_t killer, Done done) {
    Me().Restart("CoKillCam", CoKillCam(delaySeconds, std::move(done), killer));
}

Routine KillCamera::CoKillCam(float delay, Done done, int64_t killerID) {
    co_await Seconds(delay);
    if (done) done();
    if (Me().IsFinish()) co_return;
    Lens().SetFov(CameraOption::Get("DefaultFOV"));
    Lens().bezierPath->Stop();
    if (Me().Player) Me().Player->ActiveAllRenderer(false);
    const Ref<NetworkPlayer> killer = Me().FindPlayer(killerID);
    if (!killer) co_return;
    // Also of somebody who has fallen meanwhile, though there is nothing of him to be seen.
    if (const Ref<UIKillCamInfo> card = PanelIngameNotify::Instance().killCamInfo) card->Play(*killer, m_deadlyWeapon);
    if (killer->IsDeath) co_return;
    killer->PlayCelemony();
    const Vector3 offset = CameraManager::OffsetKillCam();
    Lens().SetFollowPostion(killer->_position(), offset);
    Lens().SetLookAtOffset({0, offset.y, 0});
    Lens().SetLookAt(killer->Host(), AT_ONCE);
    Lens().SetFollowTarget(killer->Host());
    co_await KeepViewClear(killer);
}

void KillCamera::StopKillCam() {
    Me().Stop("CoDeathEffect");
    Me().Stop("CoKillCam");
    if (const Ref<UIKillCamInfo> banner = PanelIngameNotify::Instance().killCamInfo) banner->Stop();
}
