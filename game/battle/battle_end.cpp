/*
 * Leads the battle from its last moment back to the lobby. PlayTimeOutResult stops the fight,
 * shows the finish and, once the finish notice calls back, blows up the losers; a slow-motion
 * routine then calls Result, which plays the banner and lets the surviving vehicles drive off. The
 * shared m_stage ties this to the result screen: CoWaitingResult holds the screen back while the
 * stage is Finish, and the end of the banner sets it to Result. ReturnMain is a separate step that
 * connects to the lobby server and changes the scene when the lobby's data has arrived.
 */
#include "core/flag.h"
#include "core/random.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/phase_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/survival_manager.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/connection/network_manager.h"
#include "game/content/asset_loading.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/time_helper.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/rules/geometry.h"
#include "game/screens/answers.h"
#include "game/screens/open_popup.h"
#include "ui/widget.h"

using CommonDefine::eScreenEffect, CommonDefine::eState, CommonDefine::Team;
using EPos = LandManager::EPos;

static constexpr float EXPLOSION_INTERVAL = 0.2f;  // game time between two of the losers' explosions, in seconds
static constexpr float SLOW_MOTION_SECONDS = 2, SLOW_MOTION_SPEED = 0.5f;
static constexpr float EXIT_SECONDS = 20, EXIT_X = 5000, EXIT_HEIGHT = 5;  // vehicles drive off to this x and height

static CameraManager& MainCamera() { return CameraManager::Instance(); }

// -- the finish line

void BattleEnd::PlayTimeOutResult(bool isWin) {
    // Makes a repeated call harmless, and skips the finish if EndMatchAtOnce has already ended the
    // match.
    if (IsFinish()) return;
    QueltoNetwork::Instance().NotifyClientPosInfo(EClientPos::BattleOutro);
    // IsFinish is true from here on, so BattleScore stops counting kills and deaths once the time
    // is out.
    m_stage = EStage::Finish;
    // Has to run before ShowFinishLine: it clears the camera's follow target, which ShowFinishLine
    // then sets anew.
    StopFight();
    const Vector3 finishCenter = ShowFinishLine();
    Me().EffectEvents::Clear();

    for (const auto* team : {&Me().TeamList, &Me().EnemyList})
        for (const Ref<NetworkPlayer>& player : *team) {
            if (!player || player->IsDeath) continue;
            // True for the winning side: after a loss, isWin is false and so is the comparison for
            // the enemies, which makes their result true.
            player->GameFinish(isWin == (team == &Me().TeamList));
            player->Vehicle->StopMove();
            player->Vehicle->SetBillboard(true, VehicleObject::ALL_AXES);
        }
    const auto &winners = isWin ? Me().TeamList : Me().EnemyList, &losers = isWin ? Me().EnemyList : Me().TeamList;
    PhaseManager::Instance().Outro(finishCenter, winners, losers);
    // The losers stay whole until the finish notice has ended. isWin is captured by value because
    // the callback runs after this method has returned.
    Finish([this, isWin] { BlowUpLosers(isWin); });
}

void BattleEnd::StopFight() {
    InputController::Instance().SetEnabled(false);
    const Ref<PanelIngame> display = Me().PanelIngameUI();
    display->EnableCrossHair(false);
    display->StopSupplyBox();
    Me().StopKillCam();
    if (Me().Player) Me().Player->ChangeState(eState::IDLE);
    MainCamera().ScreenEffects(eScreenEffect::NONE);
    MainCamera().WipeScreen();
    MainCamera().ActiveRadialBlur(false);
    MainCamera().ActiveInvincibilityEffect(false);
    MainCamera().ActiveUnbeatableEffect(false);
    MainCamera().StopShake();
    MainCamera().SetFollowTarget({});
    MainCamera().ZoomOut();
    MainCamera().StopInputCoroutine();
    if (Me().hands.m_arm) Me().hands.m_arm->PlayGuideLine(false);
    HideWeapon();
}

// Moves the camera to the finish and points it at the place where the enemies stop.
Vector3 BattleEnd::ShowFinishLine() {
    const LandManager& land = LandManager::Instance();
    Vector3 finishCenter;
    const int count = land.GetFinPositionCount(EPos::Enemy);
    // Builds the average by adding each position's share. With no positions the loop is skipped,
    // so nothing is divided by zero.
    for (int i = 0; i < count; ++i) finishCenter += land.GetFinPosition(EPos::Enemy, i) / float(count);
    // The camera looks at an object, not at a point, so the centre needs an object of its own.
    const Ref<Object> point = Object::Create("LookAt");
    point->SetPosition(finishCenter);

    MainCamera().m_lookAtTarget->speed = CameraOption::Get("InitLookAtSpeed");
    MainCamera().m_lookAtTarget->angleV = CameraOption::Get("InitLookAtAngleV");
    // Without a camera place, the follow target stays empty, as StopFight left it.
    if (const Ref<Object> cameraPlace = land.GetFinTransform(EPos::Camera, 0)) {
        MainCamera().SetFollowPostion(cameraPlace->Position(), CameraManager::OffsetDefault(), CameraManager::SMOOTHLY);
        MainCamera().SetFollowTarget(cameraPlace);
    }
    MainCamera().SetLookAtOffset({0, 100, 0});
    MainCamera().SetLookAt(point);
    MainCamera().SetFov(CameraOption::Get("DefaultFOV"));
    MainCamera().bezierPath->Stop();
    return finishCenter;
}

// Leaves m_stage alone; PlayTimeOutResult sets it before calling this.
void BattleEnd::Finish(std::function<void()> onDone) {
    AudioManager::Instance().PlayAudioClip(AudioClipManager::Get("VOX_FINISH"), AudioType::Effect);
    InputController::Instance().SetEnabled(false);
    Me().PanelIngameUI()->SetActive(false);
    Show(Ref<Component>(&PanelIngameProfile::Instance()), false);
    PanelIngameNotify::Instance().Finish(std::move(onDone));
}

void BattleEnd::HideWeapon() {
    // Runs in StopFight and again in CoSlowEffectResult, so it has to cope with a weapon that is
    // already hidden.
    Me().ShowArm(false);
    if (!Me().m_weapon) return;
    Me().m_weapon->Cancel();
    Me().m_weapon->SetActive(false);
}

// Explodes the losers' vehicles one after the other, in random order.
void BattleEnd::BlowUpLosers(bool isWin) {
    const auto& losers = isWin ? Me().EnemyList : Me().TeamList;
    std::vector<float> explosionDelays;
    // Gives each loser a time slot of its own: 4 losers get 0.2, 0.4, 0.6 and 0.8 seconds, which
    // the shuffle then deals out. An empty entry in the list leaves a gap.
    for (size_t i = 0; i < losers.size(); ++i) explosionDelays.push_back(float(i + 1) * EXPLOSION_INTERVAL);
    Random::Shuffle(explosionDelays);
    if (isWin) {
        if (Me().m_survivalManager) Me().m_survivalManager->DeathEnemy();
        MainCamera().SetFollowTarget({});
    }
    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    for (size_t i = 0; i < losers.size(); ++i) {
        const Ref<NetworkPlayer> player = losers[i];
        if (!player) continue;
        player->ConpulsionDeath(isWin, explosionDelays[i]);
        if (const Ref<UIIngameProfile> badge = badges.GetProfile(player->ID)) badge->Death();
        // The rest concerns the player's own team, which is the losing one only after a defeat.
        if (isWin) continue;
        badges.TeamDeath(player->ID);
        if (!player->IsMy()) continue;
        Me().PanelIngameUI()->EnableRifleUI(false);
        MainCamera().StopShake();
    }
    constexpr bool isCollisionNPC = true;  // despite its name: shows the explosions in slow motion
    Me().Restart("CoSlowEffectResult", CoSlowEffectResult(isWin, isCollisionNPC));
}

Routine BattleEnd::CoSlowEffectResult(bool isWin, bool isCollisionNPC) {
    Me().PanelIngameUI()->SetActive(false);
    HideWeapon();
    {
        // Restores the speed at the end of this block, before the winner's extra wait, and also if
        // the routine is destroyed while it is waiting.
        const ScopeExit normalSpeed([] { World::Current().clock.scale = 1; });
        if (isCollisionNPC) World::Current().clock.scale = SLOW_MOTION_SPEED;
        // Counts real time, which the slowed clock doesn't stretch: 2 real seconds at half speed
        // are 1 second of game time, enough for 5 explosions 0.2 seconds apart.
        co_await RealSeconds(SLOW_MOTION_SECONDS);
    }
    // The banner thus comes 4 seconds after the explosions start for a win, and 2 seconds after
    // for a defeat.
    if (isWin) co_await RealSeconds(SLOW_MOTION_SECONDS);
    Result(isWin);
}

void BattleEnd::Result(bool isWin) {
    Me().Restart("CoMoveEnd", CoMoveEnd());
    // Releases CoWaitingResult. Both banners need this callback, or the result screen would wait
    // forever.
    const auto onBannerEnd = [this] { m_stage = EStage::Result; };
    AudioClipManager::Key(isWin ? "VOX_WIN" : "VOX_LOSE").PlayEffect();
    if (isWin) return PanelIngameNotify::Instance().Win(onBannerEnd);
    PanelIngameProfile::Instance().StartResult();
    PanelIngameNotify::Instance().Lose(onBannerEnd);
}

static void DriveOff(NetworkPlayer& player) {
    // A dead player has nothing to drive off in and is just hidden.
    if (player.IsDeath) return player.SetActive(false);
    player.Stop();
    VehicleObject& vehicle = *player.Vehicle;
    vehicle.offsetY = EXIT_HEIGHT;
    vehicle.StopMove();
    // BattleRoster::UpdateVehicles skips a vehicle with this flag, so no dodge interrupts the
    // drive.
    vehicle.IgnoreDodge = true;
    vehicle.SetBillboard(true);
    // The player may be gone by the time the vehicle arrives, so the callback checks its reference
    // first.
    vehicle.PlayMoveTo(EXIT_SECONDS, Utility::X(vehicle._position(), EXIT_X), AT_ONCE, [leaving = Ref(&player)] {
        if (!leaving) return;
        leaving->Stop();
        leaving->SetActive(false);
    });
}

Routine BattleEnd::CoMoveEnd() {
    co_await Seconds(2);
    MainCamera().SetLookAt({});
    for (const auto* team : {&Me().EnemyList, &Me().TeamList})
        for (const Ref<NetworkPlayer>& player : *team)
            if (player) DriveOff(*player);
}

// -- the result screen

void BattleEnd::PlayResultPopup(bool isWin, const CBattlePlayerResultInfo& info, const Scores& scores) {
    Me().Restart("CoWaitingResult", CoWaitingResult(isWin, info, scores));
}

// Takes info and scores by value: the routine goes on after PlayResultPopup has returned, when
// references to the caller's data might no longer be valid.
Routine BattleEnd::CoWaitingResult(bool isWin, CBattlePlayerResultInfo info, Scores scores) {
    // Waits only during the finish. After EndMatchAtOnce the stage is already Result, and the
    // screen opens without a banner.
    co_await Until([this] { return m_stage != EStage::Finish; });
    OpenPopupSilently<PanelIngameResult>([&](PanelIngameResult& screen) { screen.SetResultInfo(isWin, info, scores); });
    Show(Ref<Component>(&PanelIngameProfile::Instance()), false);
    co_await Seconds(1);  // until the screen covers the arena, in which the player still drives off
    // Looked up after the waits, since the player may have gone in the meantime.
    const Ref<NetworkPlayer> player = Me().Player;
    if (!player) co_return;
    player->SetActive(false);
    player->Vehicle->StopEngineSound();
    player->Vehicle->StopMapMaterial();
}

// -- return to the lobby

void BattleEnd::ReturnMain() {
    // Slow motion may still be on when the player leaves, and the lobby must not inherit it.
    World::Current().clock.scale = 1;
    AudioManager::Instance().StopAllAudioClip();
    AudioMixerManager::Instance().StopAllAudioClip();
    MissionManager::Instance().Clear();
    ShopManager::Instance().ClearUnlockOffer();
    AccountManager& account = AccountManager::Instance();
    CNetworkManager::Instance().Connect(EServerType::Lobby, account.ResourceServerURI);
    account.SetNextScene("");
    // PanelLoading belongs to game/app, which depends on this folder, so it is found by name.
    if (const Type* type = Type::Find("PanelLoading"))
        if (const Ref<UIPopupPanel> loading = PrefabManager::Instance().FindOrCreate(*type, {}))
            UIPopupPanelManager::PlayPopup(loading, SILENTLY);
    Me().Restart("CoLoadLobbyServer", CoLoadLobbyServer());
}

Routine BattleEnd::CoLoadLobbyServer() {
    // Runs beside the waits below, which have no time limit of their own.
    Me().Restart("Silence", UIPopupPanelManager::LimitSilence(Waiting::SERVER_TIMEOUT));
    AccountManager& account = AccountManager::Instance();
    account.LoadLobbyServer();
    // The friend list is requested only after the login, and the scene changes only when the
    // missions have loaded too.
    co_await Until([] { return AccountManager::Instance().IsLoggedIn(); });
    account.GetFacebookFriendList();
    co_await Until([] { return MissionManager::Instance().IsAllLoad(); });
    Utility::CancelReserveIngame();
    QueltoNetwork::Instance().WithdrawServerLostNotice();  // the answer may have come late
    account.SetNextScene("main");
    World::Current().LoadScene("loading");
}
