/*
 * Sets up a battle scene, steps it in each frame and starts the play. OnAwake loads what the scene
 * needs, and OnStart hides the display and turns input off. Both stay that way until GameStart
 * shows the display, sets the players going and turns input on. A tutorial skips the clock, the
 * offers of help and the rush in OnFrame.
 */
#include "game/battle/game_manager.h"

#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/input_controller.h"
#include "game/battle/level_manager.h"
#include "game/battle/phase_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/survival_manager.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/vehicle_coin.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/asset_loading.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/data_manager.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "render/render.h"
#include "ui/widget.h"
#include "world/template.h"

COMPONENT(GameManager, Component)

static constexpr float TUTORIAL_YAW = 30;  // how far the view can turn to either side, in degrees

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }

Ref<PanelIngame> GameManager::PanelIngameUI() {
    // Fetched at first use, so callers don't depend on OnStart having run.
    if (!m_display) m_display = PrefabManager::Get<PanelIngame>();
    return m_display;
}

void GameManager::OnAwake() {
    m_armTexture = FindAsset(TypeOf<Texture>(), "Texture/arm").As<Texture>();
    m_characterObject = FindTemplate("Prefab/Character01");
    if (DataManager::GetRefCommonconfigValueToInt("GameSceneNetworkPopupChk") == 1 && Network().IsLeaverPopUp())
        Network().ShowServerLostNotice();
}

void GameManager::OnStart() {
    PanelIngameUI()->SetActive(false);
    InputController& input = InputController::Instance();
    input.onPress = {this, &GameManager::RotationVelocity};
    input.SetEnabled(false);
    CameraManager& cameraManager = CameraManager::Instance();
    cameraManager.onZoom.Add(this, [this](bool isOver) { ZoomFinish = isOver; });
    if (IsTutorial) cameraManager.SetYawLimit(TUTORIAL_YAW);
    InitSupplyBoxes();
    SetActiveVehicleCoin(false);
    Subscribe();
}

// The tutorial has no server, so it marks the network as not initialised.
void GameManager::OnEnable() {
    if (!IsTutorial) return;
    // Remembered because OnDisable has to put the old value back. IsTutorial must therefore not
    // change between the two calls.
    m_networkInit = Network().IsInit();
    Network().IsInit(false);
}
void GameManager::OnDisable() {
    if (IsTutorial) Network().IsInit(m_networkInit);
    Network().ResetBattleNotices();
    Utility::CancelReserveIngame();
}

void GameManager::OnFrame() {
    StepHeldWeapon();
    if (IsTutorial) return;
    // There may be no PhaseManager, hence the test. The clock and the offers of help wait for the
    // GAME phase, but StepRush below doesn't.
    const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
    if (phases && phases->Phase == CommonDefine::ePhase::GAME) {
        StepClock(WorldClock().delta);
        OfferHelp();
    }
    if (Player) StepRush(WorldClock().delta);
}

// The local player must be alive and not have IsRunning set, while the teammate must be alive and
// have it set. If several teammates qualify, SetHelper is called for each in list order.
void GameManager::OfferHelp() {
    if (IsFinish() || !Player || Player->IsRunning || Player->IsDeath) return;
    for (const Ref<NetworkPlayer>& mate : TeamList)
        if (mate && mate != Player && !mate->IsDeath && mate->IsRunning)
            PanelIngameProfile::Instance().SetHelper(*mate);
}

// -- start of play

void GameManager::GameStart() {
    // A late start must not bring back the display and input of a battle that is already over.
    if (IsFinish()) return;
    Network().NotifyClientPosInfo(EClientPos::BattleInGame);
    CameraManager::Instance().SetLookAt({});
    LandManager::Instance().Play();
    ShowDisplay();
    GameKillCount = ComboKillCount = 0;
    IsMeKillLeader = false;
    MeKillLeaderCount = 0;
    for (const Ref<NetworkPlayer>& player : m_playerList) {
        if (!player) continue;
        player->Play();
        if (player->Vehicle) player->Vehicle->IsSync = true;
    }
    ShowArm(!Player || !Player->IsDeath);  // a late player may be dead; the respawn then shows the arm
    // Ends the block set in OnStart, after the display and the players have been started.
    InputController::Instance().SetEnabled(true);
    // The clock is synchronised first, so that the display doesn't begin with an old time.
    SyncGameTime();
    PanelIngameUI()->SetGameTime(BattleClock::GameTime);
}

void GameManager::ShowDisplay() {
    Show(Ref<Component>(&PanelIngameProfile::Instance()));
    if (const Ref<PanelIngameIntro> intro = PrefabManager::Shown<PanelIngameIntro>()) intro->Out();
    const Ref<PanelIngame> display = PanelIngameUI();
    display->In();
    display->SetWeaponIcons();
    display->Reload(0.001f);
    display->SetConsumableMagazine(-1);
    display->SetWeaponMagazine();
    display->SetThrowWeaponMagazine();
    display->EnableRifleUI(true);
    // Battles without a survival manager leave this part of the display alone.
    if (m_survivalManager) display->SetSurvival(m_survivalManager->SurvivalPlayer());
    display->SetStage(LevelManager::Instance().StageLevel());
}
