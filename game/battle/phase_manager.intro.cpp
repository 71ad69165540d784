// The intro: creates ground and team, shows the team, creates the enemies, and moves all vehicles to the combat line.
#include <algorithm>

#include "core/flag.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/camera/camera_option.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/level_manager.h"
#include "game/battle/phase_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/content/asset_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/player_look.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/geometry.h"
#include "game/screens/prefab_manager.h"
#include "ui/texts.h"
#include "ui/widget.h"
#include "world/screen.h"

using CommonDefine::eCombatType, CommonDefine::ePhase;

static constexpr float ENEMY_DELAY = 6;              // seconds until the enemies are created
static constexpr float MOVE_TO_LINE_SECONDS = 0.4f;  // duration of the move to the combat line
static constexpr float APPROACH_SPEED = 16;          // how fast the camera approaches its position; higher is faster

static QueltoNetwork& Network() { return QueltoNetwork::Instance(); }
static GameManager& Battle() { return GameManager::Instance(); }
static CameraManager& MainCamera() { return CameraManager::Instance(); }
static Ref<PanelIngameIntro> IntroScreen() { return PrefabManager::Get<PanelIngameIntro>(); }

void PhaseManager::OnStart() { Start("CoStart", CoStart()); }

static const CJoinedBattlePlayerInfo* OwnRecord() {
    const auto ownRecord =
        std::ranges::find(Network().PlayerList, AccountManager::Instance().PID(), &CJoinedBattlePlayerInfo::PlayerPID);
    return ownRecord == Network().PlayerList.end() ? nullptr : &*ownRecord;
}

// Loads flags and the pictures of weapons and of the local player's shield in advance.
static void FetchPictures(PhaseManager& phases) {
    const delegateImageLoading ignoreImage(&phases, [](bool, const std::string&, Ref<Texture>) {});
    const auto fetchImage = [&](const std::string& name, const QueltoAssetEnum& assetType) {
        if (!name.empty()) AssetManager::Instance().GetImage(name, ignoreImage, SaveFlag::Global, assetType);
    };
    fetchImage(FlagImage(AccountManager::Instance().CountryCode(), OWN_COUNTRY), QueltoAssetEnum::IconFlag);
    for (const CJoinedBattlePlayerInfo& player : Network().PlayerList) {
        fetchImage(FlagImage(player.CountryCode), QueltoAssetEnum::IconFlag);
        for (const CBattleEquipInfo& item : player.EquipInfos)
            if (const CRefWeapon* row = DataManager::GetRefWeapon(item.ID))
                fetchImage("IconWeapon^" + row->WeaponAssetID, QueltoAssetEnum::IconWeapon);
    }
    const auto shield = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::Shield);  // needed by the shield button
    if (const CRefShield* row = shield ? DataManager::GetRefShield(shield->ID) : nullptr)
        fetchImage("IconShield^" + row->ShieldAssetID, QueltoAssetEnum::IconShield);
}

Routine PhaseManager::CoStart() {
    Network().NotifyClientPosInfo(EClientPos::BattleIntro);
    InputController::Instance().SetEnabled(false);
    BackGroundManager& background = BackGroundManager::Instance();
    co_await background.CreateGround(AccountManager::Instance().SelectedArenaID);
    background.CreateBGM();
    AudioMixerManager::Instance().SetMixerData(background.GetMixerData());
    if (!IntroScreen()) co_return;
    if (!OwnRecord() && Network().IsInit()) co_return LeaveWithError(Texts::Translate("CommonMsgError"));
    ShowPlayerNames();
    FetchPictures(*this);
    PrefabManager::Get<PanelIngameResult>();  // created now, to save time at the end of the match
    const std::vector<int32_t> weaponIDs;     // stays empty, because the server's player list contains the equipment
    co_await Battle().CreateTeam(ASYNC, weaponIDs);
    if (!Battle().Player) co_return LeaveWithError(Texts::Translate("CommonMsgError"));
    BeginCameraFlight();
    co_await CoIntro();
}

// -- list of loading players

void PhaseManager::ShowPlayerNames() {
    const std::vector<CJoinedBattlePlayerInfo>& players = Network().PlayerList;
    const CJoinedBattlePlayerInfo* ownRecord = OwnRecord();
    if (!ownRecord) return;  // a battle without a server
    const Ref<PanelIngameIntro> screen = IntroScreen();
    screen->SetMyTeamIndex(int32_t(players.size()) / 2);
    screen->SetPlayer(PanelIngameIntro::MY_TEAM, ownRecord->PlayerPID, PlayerName(*ownRecord));
    for (const bool isOwnTeam : {true, false})
        for (const CJoinedBattlePlayerInfo& player : players)
            if (&player != ownRecord && (player.Team == ownRecord->Team) == isOwnTeam)
                screen->SetPlayer(isOwnTeam, player.PlayerPID, PlayerName(player));
    screen->LoadingComplete(ownRecord->PlayerPID);
}

// -- camera flight over the local player's team

void PhaseManager::BeginCameraFlight() {
    constexpr float MIN_ASPECT = 1.7f;  // on narrower screens, the camera stays further away, so that the team fits
    const float narrowness = MIN_ASPECT * float(Screen::Height()) / float(std::max(Screen::Width(), 1));
    IntroOffsetStart *= std::max(narrowness, 1.f);
    IntroOffsetFinish *= std::max(narrowness, 1.f);
    AudioMixerManager& mixer = AudioMixerManager::Instance();
    mixer.SetTarget(Battle().Player->Host());
    IntroScreen()->PlayCinemaOn();
    mixer.PlayAudioClip(AudioClipManager::Get("VOX_INTRO"), AudioType::Voice, AudioMixerType::Background);
    mixer.PlayAudioClip(m_audioIntro, AudioType::Effect, AudioMixerType::Background);
    m_cameraFlight = {.offset = IntroOffsetStart};
    MainCamera().SetFollowTarget({});
    MainCamera().followObject->_position(Battle().Player->_position() + m_cameraFlight.offset);
    Restart("flight", FlyCamera());
    PanelIngameProfile::Instance().CreateTeam();
    PanelIngameProfile::Instance().ActiveTeam(true);
}

Routine PhaseManager::FlyCamera() {
    while (Battle().Player) {
        co_await EndOfFrame();
        const float seconds = WorldClock().delta, speed = IntroDuration > 0 ? std::max(1 / IntroDuration, 0.1f) : 1;
        m_cameraFlight.progress = std::min(m_cameraFlight.progress + speed * seconds, 1.f);
        m_cameraFlight.offset = Lerp(IntroOffsetStart, IntroOffsetFinish, IntroCurve.At(m_cameraFlight.progress));
        FollowObject& cameraCarrier = *MainCamera().followObject;
        const Vector3 toGoal = Battle().Player->_position() + m_cameraFlight.offset - cameraCarrier._position();
        cameraCarrier._position(cameraCarrier._position() + toGoal * std::min(seconds * APPROACH_SPEED, 1.f));
    }
}

Routine PhaseManager::CoIntro() {
    for (const Ref<NetworkPlayer>& player : Battle().TeamList) player->GameIntro();
    // If the fight is already running, as after a restart of the game, the player joins it at once.
    const double introEnd = WorldClock().now + ENEMY_DELAY;
    co_await Until([=, this] { return m_isGameStarted || WorldClock().now >= introEnd; });
    m_isJoiningFight = m_isGameStarted;
    const std::vector<int32_t> weaponIDs;
    co_await Battle().CreateEnemy(ASYNC, GameManager::FOR_MATCH, weaponIDs);
    LookAtEnemy();
    PanelIngameProfile::Instance().CreateEnemy();
    PanelIngameProfile::Instance().ActiveEnemy(true);
    if (Network().IsInit()) {
        Network().CompleteReadyToStartReq();
        co_await Until([this] { return m_isGameStarted; });
    }
    IntroScreen()->PlayCinema(PanelIngameIntro::HIDE_BARS);
    IntroScreen()->HideList();
    co_await Seconds(0.2f);
    Stop("flight");
    MainCamera().m_lookAtTarget->target = Battle().Player->Host();
    MoveToCombatLine();
    PanelIngameProfile::Instance().EndIntro();
    Show(Ref<Component>(&PanelIngameProfile::Instance()));
    co_await Seconds(1);
    GameStart();
}

void PhaseManager::LookAtEnemy() {
    if (Battle().EnemyList.empty()) return;
    LookAtTarget& lookAtTarget = *MainCamera().m_lookAtTarget;
    lookAtTarget.speed = CameraOption::Get("InitLookAtSpeed");
    lookAtTarget.angleV = CameraOption::Get("InitLookAtAngleV");
    lookAtTarget.target = Battle().EnemyList[0]->Host();
}

// -- combat line

// Returns a participant's place on the combat line. `teamSlot` comes from the server and may be out of range.
static Vector3 PositionOnLine(const VehicleMoveArea& lane, int32_t teamSlot) {
    static constexpr float X_FRACTIONS[] = {0.25f, 0.5f, 0.75f, 0.25f, 0.5f, 0.75f};
    return lane.GetFarPosition3D(X_FRACTIONS[std::clamp(teamSlot - 1, 0, 5)]);
}

// Hides the local player when the camera is close, so that it doesn't show the inside of the head.
static Routine HideNearCamera(Ref<NetworkPlayer> player) {
    constexpr float MIN_GAP = 50;  // between player and camera
    const Ref<Object> camera = MainCamera().CamTrans();
    co_await Until([&] { return !player || !camera || distance(player->_position(), camera->Position()) < MIN_GAP; });
    if (player) player->ActiveAllRenderer(false);
}

// The camera can land in a teammate's vehicle on the combat line. Hides the teammate until it is beside the view, or
// until the fight begins.
static Routine HideNearPlayer(Ref<NetworkPlayer> mate, Ref<NetworkPlayer> player) {
    constexpr float MIN_GAP = 60;  // at 45, a part of the vehicle would still appear in the view
    const auto isNear = [&] {
        return mate && player && !mate->IsDeath && PhaseManager::Instance().Phase == ePhase::INTRO &&
               distance(mate->_position(), player->_position()) < MIN_GAP;
    };
    if (!isNear()) co_return;
    mate->ActiveAllRenderer(false);
    co_await Until([&] { return !isNear(); });
    if (mate && !mate->IsDeath) mate->ActiveAllRenderer(true);
}

static Vector3 PositionBehindCamera() {
    const Ref<Object> camera = MainCamera().CamTrans();
    return camera ? Utility::Y(camera->Position(), 0) - camera->Forward() : Vector3();
}

// Places the local vehicle in its lane and attaches the camera to it.
static void StartDriving(NetworkPlayer& player, const VehicleMoveArea& lane) {
    VehicleObject& vehicle = *player.Vehicle;
    vehicle.SetPos(Utility::Z(player._position(), lane.GetFarPosition3D().z));
    vehicle.PlayMove();
    MainCamera().SetFollowTarget(player.Host());
}

void PhaseManager::MoveToCombatLine() {
    MainCamera().SetLookAt({});
    for (const auto* vehicles : {&Battle().m_teamVehicles, &Battle().m_enemyVehicles})
        for (const Ref<VehicleObject>& vehicle : *vehicles)
            if (vehicle && vehicle->Player) MoveVehicleToLine(*vehicle);
}

void PhaseManager::MoveVehicleToLine(VehicleObject& vehicle) {
    LandManager& land = LandManager::Instance();
    const Ref<VehicleMoveArea> lane = land.GetMoveArea(vehicle.AreaName);
    if (!lane) return;
    const Ref<NetworkPlayer> player = vehicle.Player;
    const bool isLocalPlayer = player->IsMy();
    vehicle.SetMoveLogic(vehicle.AreaName, land.GetMoveAreaID(vehicle.AreaName));
    if (player->Team != CommonDefine::Team::ENEMY) player->Character->SetDirection(lane->DirectionOriginal());
    const Vector3 to = isLocalPlayer ? PositionBehindCamera() : PositionOnLine(*lane, player->TeamSlot);
    if (isLocalPlayer) Restart("HideNearCamera", HideNearCamera(player));
    vehicle.IgnoreDodge = true;
    vehicle.StopMove();
    vehicle.PlayMoveTo(MOVE_TO_LINE_SECONDS, to, AT_ONCE, [=, this, arrivedVehicle = Ref(&vehicle)] {
        if (!arrivedVehicle || !player) return;
        arrivedVehicle->IgnoreDodge = false;
        player->Ready();
        if (!isLocalPlayer || !lane) return;
        StartDriving(*player, *lane);
        for (const Ref<NetworkPlayer>& mate : Battle().TeamList)
            if (mate != player) Start(HideNearPlayer(mate, player));
    });
}

void PhaseManager::GameStart() {
    if (Phase == ePhase::OUTRO) return;  // the match had ended before the introduction began
    // If the first weapon is still loading, the player gets another one, or the one that loads first.
    if (!Battle().ChangeCombat(eCombatType::WEAPON_1, {.isMute = true})) Battle().ReplaceWeapon();
    const auto begin = [] {
        PanelIngameProfile::Instance().Fight();
        Battle().GameStart();
        MainCamera().SetFov(CameraOption::Get("DefaultFOV"));
        PhaseManager::Instance().Phase = ePhase::GAME;
    };
    if (m_isJoiningFight) return begin();
    Start("GameStart", After(1.3f, [begin] {
              PanelIngameNotify::Instance().StageStart(LevelManager::Instance().StageLevel(), begin);
          }));
}
