/*
 * Builds a full battle with models for tests and plays the server's part in it. The constructors
 * fill the network's player list, `CreateBattle` creates the scene and the participants from that
 * list, and `BeginPlay` brings them into the fighting phase, so the three steps must keep this
 * order. Afterwards a test touches the aim pad, delivers single messages or replays a recording,
 * and `Run` moves time forward in between. Much of the state lives in singletons such as
 * QueltoNetwork, which is why connecting sets both teams and empties the player list first.
 */
#include "tests/game/battle/battle_world.h"

#include "core/flag.h"
#include "core/text.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/input_controller.h"
#include "game/battle/phase_manager.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/asset_manager.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/positions.h"
#include "game/screens/prefab_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "io/files.h"
#include "practice/battle/fighter.h"
#include "practice/recording.h"
#include "tests/game/look.h"
#include "tests/game/models.h"
#include "ui/interface.h"
#include "world/template.h"

using CommonDefine::eCombatType;

static constexpr int64_t ME = 7;

// `ConnectToBattle` must come first, because it sets the ENEMY_TEAM that the second player joins.
// The PIDs are 7 and 8, so `AddPlayer` continues with 9.
BattleWorld::BattleWorld(const Gear& ownGear, const Gear& enemyGear, ETeam side) {
    ConnectToBattle(ME, side);
    AddToPlayerList(ME, side, ownGear);
    AddToPlayerList(ME + 1, QueltoNetwork::Instance().ENEMY_TEAM, enemyGear);
    m_lastPID = ME + 1;
    CreateBattle();
    BeginPlay();
}

BattleWorld::BattleWorld(int32_t arena, const std::vector<Gear>& ownTeam, const std::vector<Gear>& enemyTeam) {
    ConnectToBattle(ME, ETeam::A, arena);
    // Starts one below ME because the loops increment before use. The first of `ownTeam` thus gets
    // 7, the PID that is logged in; with two own players and one enemy, the PIDs are 7, 8 and 9.
    m_lastPID = ME - 1;
    for (const Gear& gear : ownTeam) AddToPlayerList(++m_lastPID, ETeam::A, gear);
    for (const Gear& gear : enemyTeam) AddToPlayerList(++m_lastPID, ETeam::B, gear);
    CreateBattle();
    BeginPlay();
}

BattleWorld::BattleWorld(const std::string& recordingName)
    : m_recordingText(ToText(Files::Read("tests/game/battle/streams/" + recordingName).value())) {
    const Practice::Recording recording = Practice::ReadRecording(m_recordingText, now, line->key);
    // Uses the first join message and ignores later ones. The recorded player must be in its list,
    // because the side is read from that entry without a check.
    for (const auto& entry : recording.entries) {
        const auto joinMessage = entry.message.ToProtocolData<CPData_NotifyJoinedBattlePlayerInfo>(line->key);
        if (!joinMessage) continue;
        const auto& players = joinMessage->JoinedBattlePlayerInfos;
        ConnectToBattle(recording.playerPID,
                        std::ranges::find(players, recording.playerPID, &CJoinedBattlePlayerInfo::PlayerPID)->Team);
        // Has to follow `ConnectToBattle`, which clears the list.
        QueltoNetwork::Instance().PlayerList = players;
        break;
    }
    CreateBattle();
    BeginPlay();
}

void BattleWorld::ConnectToBattle(int64_t pid, ETeam side, int32_t arena) {
    Interface::Attach(*world);
    AddInstalledBundles(Folder(), device.folder);
    AddDownloadableBundles(Folder());
    LogIn(pid);
    Connect(EServerType::Battle);
    AccountManager::Instance().SelectedArenaID = arena;
    QueltoNetwork& network = QueltoNetwork::Instance();
    network.TEAM = side;
    network.ENEMY_TEAM = side == ETeam::A ? ETeam::B : ETeam::A;
    network.PlayerList.clear();
}

// Adds a player to the server's list. The player has the starting items, except where `gear` replaces them.
void BattleWorld::AddToPlayerList(int64_t pid, ETeam side, const Gear& gear) {
    std::vector<CBattleEquipInfo> standardItems = QueltoNetwork::CreateDummyEquipInfos({});
    std::vector<CEquipInfo> equips;
    for (const CBattleEquipInfo& info : standardItems)
        equips.push_back({.ID = info.ID, .Type = info.Type, .Slot = info.Slot, .Level = 1, .Count = 20});
    // A weapon that isn't in the reference data counts as a main weapon and goes to the first
    // weapon slot.
    const CRefWeapon* weapon = DataManager::GetRefWeapon(gear.weapon);
    const EWeaponType weaponType = weapon ? EWeaponType(weapon->WeaponType) : EWeaponType::Main;
    const EEquipSlot slot = weaponType == EWeaponType::Throw        ? EEquipSlot::ThrowWeapon
                            : weaponType == EWeaponType::Consumable ? EEquipSlot::Consumable
                                                                    : EEquipSlot::Weapon1;
    for (CEquipInfo& equip : equips) {
        // The level applies to the weapon alone; the vehicle keeps level 1.
        if (equip.Slot == slot) equip.ID = gear.weapon, equip.Level = gear.level;
        if (equip.Slot == EEquipSlot::Vehicle) equip.ID = gear.vehicle;
    }
    std::vector<CJoinedBattlePlayerInfo>& players = QueltoNetwork::Instance().PlayerList;
    // Seats count from 1 within a team. The player isn't in the list yet, so the first of a side
    // gets 1 and the second gets 2.
    const auto seat = 1 + std::ranges::count(players, side, &CJoinedBattlePlayerInfo::Team);
    players.push_back(
        {.PlayerPID = pid, .Team = side, .TeamSlot = uint8_t(seat), .EquipInfos = Practice::BattleEquips(equips)});
}

void BattleWorld::CreateBattle() {
    // Replaces both managers, because they were created before there was a scene.
    PrefabManager::Instance().Host()->Destroy();
    UIPopupPanelManager::Instance().Host()->Destroy();
    Step();
    const Ref<Object> screen = FindTemplate("Kit/Screen")->Copy();
    screen->Find("camera")->SetActive(false);  // the arena has its own camera
    Step();
    // A disabled PhaseManager plays no intro, but still handles the server's messages.
    const Ref<Object> phases = Object::Create("phases");
    // The object stays inactive until its PhaseManager is disabled, so that activating it doesn't
    // start the component.
    phases->SetActive(false);
    phases->Add<PhaseManager>()->SetEnabled(false);
    phases->SetActive(true);
    const Ref<Object> root = PrefabManager::Instance().m_tfParent;
    FindTemplate("UI/PanelIngameProfile")->Copy(root);
    FindTemplate("UI/PanelIngameNotify")->Copy(root);
    UIPopupPanelManager::Play(PrefabManager::Get<PanelIngame>());
    FindTemplate("Battle/Arena")->Copy();
    CameraManager::Instance().m_uiCamera = screen->Find("interface")->Get<Camera>();
    Step();
    GameManager& battle = Battle();
    // The three parts run one after another: the ground, the local player's team, then the
    // enemies.
    const RoutineHandle creation = battle.Start([&]() -> Routine {
        co_await BackGroundManager::Instance().CreateGround(AccountManager::Instance().SelectedArenaID);
        const std::vector<int32_t> weapons;  // empty, because the server's list of players contains their equipment
        co_await battle.CreateTeam(ASYNC, weapons);
        co_await battle.CreateEnemy(ASYNC, GameManager::FOR_MATCH, weapons);
    });
    // Gives up after 1200 frames. If the player or the enemy is still absent by then, the check
    // below throws, so a test never starts with either of them null.
    for (int i = 0; i < 1200 && creation.IsRunning(); ++i) Run(FRAME);
    me = battle.Player;
    enemy = battle.EnemyList.empty() ? Ref<NetworkPlayer>() : battle.EnemyList[0];
    if (!me || !enemy) throw std::runtime_error("The battle lacks the player or the enemy");
    Run(0.1f);  // waits for the local player's weapons, which load separately
}

// Goes from the created scene to a running fight. The phase is set by hand, because the disabled
// PhaseManager doesn't advance it. The match ends 120 seconds after this call, which limits how
// long a test can fight unless it delivers another end time.
void BattleWorld::BeginPlay() {
    PhaseManager& phases = *PhaseManager::Instance_noneCreate();
    Deliver(CPData_NotifyStartBattleFieldInfo{.EndTime = now + TimeSpan::OfSeconds(120)});
    phases.MoveToCombatLine();
    Run(1);
    Battle().ChangeCombat(eCombatType::WEAPON_1, {.immediate = true, .isMute = true});
    Battle().GameStart();
    phases.Phase = CommonDefine::ePhase::GAME;
    Run(1);
    // Drops what the client sent while starting, so that `Take` returns messages caused by the
    // test itself.
    line->sentMessages.clear();
}

// The player must be in the server's list before the routine starts, since the routine creates
// participants from it. Those who join late miss `BeginPlay`, so the steps after the loop give the
// vehicle its move area and start the player individually.
NetworkPlayer& BattleWorld::AddPlayer(ETeam side, const Gear& gear) {
    AddToPlayerList(++m_lastPID, side, gear);
    GameManager& battle = Battle();
    const bool isMate = side == QueltoNetwork::Instance().TEAM;
    const RoutineHandle creation =
        battle.Start(isMate ? battle.CreateTeam(ASYNC) : battle.CreateEnemy(ASYNC, GameManager::FOR_MATCH));
    for (int i = 0; i < 1200 && creation.IsRunning(); ++i) Run(FRAME);
    const Ref<NetworkPlayer> player = battle.FindPlayer(m_lastPID);
    VehicleObject& vehicle = *player->Vehicle;
    const LandManager& land = LandManager::Instance();
    vehicle.SetMoveLogic(vehicle.AreaName, land.GetMoveAreaID(vehicle.AreaName));
    if (isMate) vehicle.SetPos(land.GetMoveArea(vehicle.AreaName)->GetFarPosition3D(0.5f));  // away from other players
    player->Ready();
    player->Play();
    vehicle.IsSync = true;
    return *player;
}

void BattleWorld::PlaceEnemy(float distance) {
    me->Vehicle->PlayFixed();
    Run(0.5f);
    const Vector3 camera = CameraManager::Instance().CamTrans()->Position();
    // Network positions are in team A's coordinates, so the point is converted if the local player
    // is on team B. It has the camera's x and differs in z, which puts the enemy straight ahead
    // along the z axis.
    Vector3 at = Utility::ConvertNetPos(Vector3(camera.x, 0, camera.z + distance), me->RealTeam == ETeam::B);
    // Z travels in hundredths as a 16-bit integer: 90.5 becomes 9050. Values must stay within
    // about 327 on either side of zero.
    Deliver(CPData_NotifyMoveInfo4BS{.PlayerPID = enemy->ID, .PosX = at.x, .PosZ = int16_t(at.z * 100)});
    Run(2);
}

void BattleWorld::Run(float seconds) {
    // The condition is never true, so this runs for the whole time given.
    UntilWithModels(
        *this, [] { return false; }, seconds);
}

// -- touches on the aim pad

void BattleWorld::AimAt(Vector3 point) {
    CameraManager& camera = CameraManager::Instance();
    camera.StopInputCoroutine();  // otherwise the coroutine would turn the view back
    camera.LookAtPos(point);
    m_aimedPoint = point;
}

// Continues a touch that is already down instead of pressing again, so several calls in a row make
// one long touch. The aim is renewed before each frame and once more after the last, so that a
// release right afterwards fires at the point. With 0 seconds it presses without running a frame.
void BattleWorld::Hold(float seconds) {
    InputController& input = InputController::Instance();
    AimAt(m_aimedPoint);
    if (!input.IsPressed()) input.Pressed(true);
    for (float elapsed = 0; elapsed < seconds; elapsed += FRAME) {
        AimAt(m_aimedPoint);
        Run(FRAME);
    }
    AimAt(m_aimedPoint);
}

void BattleWorld::Release() { InputController::Instance().Pressed(false); }

Vector3 BattleWorld::ShootAt(Vector3 point, float holdSeconds) {
    AimAt(point);
    Hold(holdSeconds);
    // Read before the release, so it is the direction at the moment of firing and not one changed
    // by the shot.
    const Vector3 direction = CameraManager::Instance().CamTrans()->Forward();
    Release();
    return direction;
}

// Doesn't ask for a change if the slot's weapon is already held. Returns false if the battle
// refuses the change, or if no weapon becomes idle within 300 frames. At least one frame runs
// before the first check, and the weapon may be null in the meantime.
bool BattleWorld::SelectWeapon(eCombatType slot) {
    const Ref<Weapon> heldWeapon = Battle().m_weapon;
    if ((!heldWeapon || heldWeapon->CombatType() != slot) && !Battle().ChangeCombat(slot)) return false;
    for (int i = 0; i < 300; ++i) {
        Run(FRAME);
        if (Battle().m_weapon && Battle().m_weapon->state() == Weapon::State::IDLE) return true;
    }
    return false;
}

// -- the server

void BattleWorld::DeliverFire(const NetworkPlayer& player, int32_t weaponID, Vector3 direction) {
    Deliver(CPData_NotifyFireInfo4BS{
        .PlayerPID = player.ID, .WeaponID = weaponID, .Pos = {direction.x, direction.y, direction.z}});
}

void BattleWorld::DeliverHP(const NetworkPlayer& player, int32_t hp, EBattlePlayerState state) {
    Deliver(CPData_NotifyBattlePlayerStateInfo{
        .BattlePlayerStateInfo = {.PlayerPID = player.ID, .State = state, .HP = hp}});
}

// Moves the battle's own camera and leaves it there, so aim again before shooting after a picture.
void BattleWorld::TakePicture(const NetworkPlayer& player, const std::string& name) {
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    camera->SetPosition(player._position() + Vector3(-25, 32, -95));
    camera->LookAt(player._position() + Vector3(0, 20, 0));
    Look(*world, name);
}

void BattleWorld::Replay(float seconds) {
    // Parses the text again instead of keeping the constructor's recording, because reading
    // depends on the current `now`, which has advanced since then.
    const Practice::Recording recording = Practice::ReadRecording(m_recordingText, now, line->key);
    double startSeconds = -1, replayedSeconds = 0;
    for (const auto& entry : recording.entries) {
        const bool isStart = entry.message.ProtocolID() == BS2CProtocol::NotifyStartBattleFieldInfo;
        if (isStart && startSeconds < 0) startSeconds = entry.seconds;  // a later one begins the sudden death
        // Skips everything before the fight's first start message, as well as entries later than
        // the limit. An entry exactly at the limit is still delivered.
        if (startSeconds < 0 || entry.seconds - startSeconds > seconds) continue;
        // Runs just the gap since the last delivered time. If the fight starts at 12 s and
        // messages follow at 12.5 s and 14 s, this runs 0.5 and then 1.5 seconds. Messages with
        // the same time are delivered together, without a frame between them.
        if (entry.seconds - startSeconds > replayedSeconds) Run(float(entry.seconds - startSeconds - replayedSeconds));
        replayedSeconds = std::max(replayedSeconds, entry.seconds - startSeconds);
        Deliver(entry.message);
    }
}

std::string BattleWorld::Describe() const {
    GameManager& battle = GameManager::Instance();
    std::string text;
    for (const Ref<NetworkPlayer>& player : battle.m_playerList) {
        if (!player) continue;
        text += Format("{0} {1} hp {2}/{3} shield {4}{5}{6}{7}", player->ID, NameOf(player->RealTeam),
                       player->CharHP.HP, player->MaxHP(), player->ShieldHP.HP, player->IsShield ? " up" : "",
                       player->IsRunning ? " on foot" : "", player->IsDeath ? " dead" : "");
        for (const CBattleEquipInfo& item : player->EquipInfos)
            for (const CEquipStatInfo& stat : item.Stats)
                if (stat.Type == EEquipStat::Durability) text += Format(" {0}:{1}", item.ID, stat.Value);
        text += '\n';
    }
    // The `::` is needed, because inside the class the plain name finds this method, which takes
    // no argument.
    if (const Ref<PanelIngame> display = PrefabManager::Shown<PanelIngame>()) text += ::Describe(display->Host());
    return text;
}
