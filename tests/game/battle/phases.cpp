// A whole match, with the game's own models; the test acts as the battle server.
#include "game/battle/phase_manager.h"

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_intro.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/lobby/home/home_world.h"
#include "ui/layer.h"
#include "world/screen.h"

namespace {

using CommonDefine::eCombatType, CommonDefine::ePhase, CommonDefine::Team;

// Enters a match without a real server: EnterMatch writes the joined players straight into
// QueltoNetwork and loads the game scene. A test then calls UntilReady, which waits for the
// client's ready message, and UntilPlayAfterReady, which delivers the start message and waits for
// the GAME phase. They build on each other, so this order must be kept; UntilPlay does both. The
// managers are singletons outside the fixture, so a test that enters several matches carries their
// state from one to the next.
class Match : public testing::Test {
protected:
    // Whether the server's list of players contains the local player.
    using PlayerListed = Flag<struct PlayerListedTag>;
    static constexpr PlayerListed PLAYER_NOT_LISTED = false;
    static constexpr int64_t OWN_PID = 900007;  // lower IDs belong to bots, whose names win
    // Builds a list with odd entries on purpose, which the game has to cope with. Bot 31 stands
    // before the local player, so a test can also see that the game sorts the local player to the
    // front.
    void EnterMatch(ETeam ownTeam, PlayerListed isPlayerListed = true) {
        const ETeam otherTeam = ownTeam == ETeam::A ? ETeam::B : ETeam::A;
        std::vector<CJoinedBattlePlayerInfo> players = {Player(31, ownTeam, 1)};
        if (isPlayerListed) players.push_back(Player(OWN_PID, ownTeam, 99));  // a seat that no team has
        players.push_back(Player(32, otherTeam, 2));
        players.push_back(Player(32, otherTeam, 3));  // listed twice
        EnterMatch(ownTeam, players);
    }
    // LogIn gets the same ID that the lists use for the local player; that is how the game can
    // tell who is playing. Teams and players are filled in before LoadScene because the battle is
    // built from them.
    void EnterMatch(ETeam ownTeam, const std::vector<CJoinedBattlePlayerInfo>& players) {
        home.AddInstalledBundles();
        home.LogIn(OWN_PID);
        AccountManager::Instance().SelectedArenaID = 101;
        AccountManager::Instance().ResourceServerURI = "ws://127.0.0.1:2";
        home.Connect(EServerType::Battle);
        network.TEAM = ownTeam;
        network.ENEMY_TEAM = ownTeam == ETeam::A ? ETeam::B : ETeam::A;
        network.PlayerList = players;
        home.world->LoadScene("game");
        home.Step();
    }
    // Leaves the name unset. ListsAllSixPlayersWhileLoading adds names itself and also checks what
    // is shown without one.
    static CJoinedBattlePlayerInfo Player(int64_t pid, ETeam team, uint8_t seat) {
        return {
            .PlayerPID = pid, .Team = team, .TeamSlot = seat, .EquipInfos = QueltoNetwork::CreateDummyEquipInfos({})};
    }
    // Runs the match until `isDone` returns true or the time is over. Game time stops while models load.
    bool Until(const std::function<bool()>& isDone, float seconds = 60) {
        // Counts a sixtieth of a second per step, so 60 seconds allow about 3600 steps. The
        // condition is called once before each step and may have side effects: some conditions
        // here take messages or deliver them.
        for (float elapsed = 0; elapsed < seconds; elapsed += 1 / 60.f) {
            if (isDone()) return true;
            // Steps the world by zero seconds until all assets are there, which lets loading go on
            // without using up `seconds`. The last argument limits this wait, after which the
            // match goes on in any case.
            MainThreadQueue::RunUntil(
                [&] {
                    if (AssetManager::Instance().IsCompleted()) return true;
                    home.world->Step(0);
                    return false;
                },
                60);
            home.Step();
        }
        return false;
    }
    bool UntilReady() {
        // Take removes the messages it counts, so a further call waits for a new ready message.
        return Until([&] { return home.Take(C2BSProtocol::NotifyCompleteReadyToStartBattleField) > 0; });
    }
    bool UntilPlay() { return UntilReady() && UntilPlayAfterReady(); }
    bool UntilPlayAfterReady() {
        // The end of the match is given as a point in time, and the intro already uses up some of
        // it. RunsFromTheLoadingScreenToTheResult therefore expects about 120 seconds on the clock
        // and not 124.
        home.Deliver(CPData_NotifyStartBattleFieldInfo{.EndTime = home.now + TimeSpan::OfSeconds(124)});
        return Until([] { return PhaseManager::Instance().Phase == ePhase::GAME; });
    }
    HomeWorld home;
    QueltoNetwork& network = QueltoNetwork::Instance();
};

TEST_F(Match, PlayerTakesUpAWeaponThatLoadsAfterTheStart) {
    EnterMatch(ETeam::A);
    ASSERT_TRUE(UntilReady());
    const GameManager& battle = GameManager::Instance();
    WeaponSystem& weapons = *battle.hands.m_weaponSystem;
    // Keeps the weapon so that it can be put back after the slots have been emptied.
    const Ref<Weapon> crossbow = weapons.GetWeapon(eCombatType::WEAPON_1);
    ASSERT_TRUE(crossbow);
    // All three slots are emptied, so the fight starts with nothing to hold and no other weapon
    // can step in.
    for (const eCombatType slot : {eCombatType::WEAPON_1, eCombatType::WEAPON_2, eCombatType::WEAPON_3})
        weapons.SetWeapon(slot, {});
    ASSERT_TRUE(UntilPlayAfterReady());
    weapons.SetWeapon(eCombatType::WEAPON_1, crossbow);
    // Being the current weapon is not enough: it must also reach its idle state, in which it is
    // ready for use.
    EXPECT_TRUE(Until([&] { return battle.m_weapon == crossbow && crossbow->state() == Weapon::State::IDLE; }, 3));
}

TEST_F(Match, RunsFromTheLoadingScreenToTheResult) {
    EnterMatch(ETeam::B);
    ASSERT_TRUE(UntilPlay());
    GameManager& battle = GameManager::Instance();
    ASSERT_TRUE(battle.Player);
    // EnterMatch lists 31 and the local player on this team, which makes two. The seat 99 must not
    // cost the local player the place.
    EXPECT_EQ(battle.TeamList.size(), 2u);
    // The two entries for 32 must become a single enemy.
    EXPECT_EQ(battle.EnemyList.size(), 1u);
    EXPECT_TRUE(battle.TeamList[0] == battle.Player && battle.Player->ID == OWN_PID &&
                battle.Player->Team == Team::USER);
    // Allows 114 to 126 seconds, since the length of the intro is not fixed here.
    EXPECT_NEAR(battle.GameTime, 120, 6);
    EXPECT_TRUE(battle.hands.m_weaponSystem->CurrWeapon());
    EXPECT_TRUE(InputController::Instance().IsEnabled());

    home.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::B});
    // The result names player 7, who is not in this match. The victory must be recognised by the
    // winning team, which is the player's own.
    home.Deliver(CPData_NotifyEndBattleFieldInfo{.WinningTeam = ETeam::B,
                                                 .ResultInfo = CBattlePlayerResultInfo{.PlayerPID = 7},
                                                 .ConnectableLobbyServerURL = "http://elsewhere/",  // must be ignored
                                                 .DictTeamScore = {{ETeam::A, 1}, {ETeam::B, 2}}});
    // The phase and the input must change while the messages are handled, as nothing has run
    // since.
    EXPECT_EQ(PhaseManager::Instance().Phase, ePhase::OUTRO);
    EXPECT_FALSE(InputController::Instance().IsEnabled());
    EXPECT_FALSE(PrefabManager::Shown<PanelIngameResult>());  // not before the banner has ended
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelIngameResult>()); }));
    EXPECT_TRUE(battle.EnemyList[0]->Vehicle->IsExplosion);
    EXPECT_EQ(AccountManager::Instance().ConnectWinCnt, 1);
    // The slow motion at the end of a match must be over by the time the result is shown.
    EXPECT_FLOAT_EQ(home.world->clock.scale, 1);
    EXPECT_TRUE(AccountManager::Instance().IsWin);
    EXPECT_EQ(AccountManager::Instance().ResourceServerURI, "ws://127.0.0.1:2");

    battle.ReturnMain();
    EXPECT_EQ(network.ServerType(), EServerType::Lobby);
}

// The camera begins where a teammate waits, in the middle of the combat line.
TEST_F(Match, BeginsWithAFreeView) {
    EnterMatch(ETeam::A, {Player(OWN_PID, ETeam::A, 1), Player(31, ETeam::A, 2), Player(32, ETeam::B, 1)});
    ASSERT_TRUE(UntilReady());
    // The local player comes first in the team list, so index 1 is the teammate.
    const Ref<NetworkPlayer> me = GameManager::Instance().Player, mate = GameManager::Instance().TeamList.at(1);
    const auto isMateShown = [&] { return mate->Vehicle->allRendererList.front()->IsEnabled(); };
    const auto isMateAtCamera = [&] {
        // Both distances count: the camera must be near the teammate while it is still near the
        // local player.
        const Vector3 camera = CameraManager::Instance().CamTrans()->Position();
        return distance(camera, me->_position()) < 30 && distance(camera, mate->_position()) < 30;
    };
    home.Deliver(CPData_NotifyStartBattleFieldInfo{.EndTime = home.now + TimeSpan::OfSeconds(124)});
    // First the camera has to reach the teammate, who must be hidden at that moment. Until then
    // stops at the first step in which the teammate is visible again, and exactly there the camera
    // must have moved away.
    ASSERT_TRUE(Until(isMateAtCamera, 3));
    EXPECT_FALSE(isMateShown());
    EXPECT_TRUE(Until(isMateShown, 5));
    EXPECT_FALSE(isMateAtCamera());
}

// Upright, the interface is 640 wide instead of 1136.
TEST_F(Match, TurnsWithTheDevice) {
    EnterMatch(ETeam::A);
    Screen::Set(360, 640, 0, DeviceOrientation::Portrait);
    home.Step();
    EXPECT_EQ(Root::Current()->width, 640);
    const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
    UIPopupPanelManager::PlayPopup(result, SILENTLY);
    home.Run(1);
    for (const Ref<Object>& part : {result->BtnMenu, FindByField(result, "labelMyTeamCrownCount")}) {
        // These are pixels of the screen and not units of the interface. With 640 units on 360
        // pixels, a unit is 0.5625 pixels wide, so a part left at its place in the wide layout
        // could end up beyond the edge.
        const float x = PixelOf(part).x;
        EXPECT_TRUE(x > 0 && x < 360) << part->name << " is at " << x;
    }
    Screen::Set(1136, 640);
    home.Step();
    EXPECT_EQ(Root::Current()->width, 1136);
}

// The loading screen lists all players, the local player first, and shows who is ready.
TEST_F(Match, ListsAllSixPlayersWhileLoading) {
    const auto playerNamed = [](int64_t pid, ETeam team, uint8_t seat, const std::string& name) {
        CJoinedBattlePlayerInfo player = Player(pid, team, seat);
        player.FacebookFirstName = name;
        return player;
    };
    // The teams are mixed and the local player comes fifth with seat 3, so the expected order
    // can't result from copying the list.
    EnterMatch(ETeam::B, {playerNamed(900001, ETeam::A, 1, "Ruth"), playerNamed(31, ETeam::B, 1, ""),
                          playerNamed(900002, ETeam::B, 2, "Dora"), playerNamed(900003, ETeam::A, 2, ""),
                          playerNamed(OWN_PID, ETeam::B, 3, "Nugget"), playerNamed(32, ETeam::A, 3, "")});
    const auto botName = [](int32_t id) { return DataManager::GetRefAIProfile(id)->Name; };
    const Ref<PanelIngameIntro> list = PrefabManager::Get<PanelIngameIntro>();
    const auto namesIn = [](const std::vector<Ref<Object>>& rows) {
        std::vector<std::string> names;
        for (const Ref<Object>& row : rows)
            names.push_back(row->IsActive() ? row->Find("LabelName")->Get<Label>()->text : "nobody");
        return names;
    };
    // This is the last of the six rows, so the others should be filled as well once it is shown.
    ASSERT_TRUE(Until([&] { return list->RedTeams[2]->IsActive(); }));
    // The player's own team is blue, although it is team B here. The local player moves to the
    // front and the others keep their order. A bot gets the name from its profile.
    EXPECT_EQ(namesIn(list->BlueTeams), (std::vector<std::string>{"Nugget", botName(31), "Dora"}));
    // Player 900003 has no name and is not a bot, so the ID is shown instead.
    EXPECT_EQ(namesIn(list->RedTeams), (std::vector<std::string>{"Ruth", "900003", botName(32)}));

    home.Deliver(CPData_NotifyCompleteReadyToStartBattleField{.PlayerPID = 900003});
    std::string readyMarks;
    for (const auto* side : {&list->BlueTeams, &list->RedTeams})
        for (const Ref<Object>& row : *side) readyMarks += row->Find("Guage")->Get<Slider>()->value >= 1 ? "x" : "-";
    EXPECT_EQ(readyMarks, "x---x-");

    ASSERT_TRUE(UntilPlay());
    // Rows that are switched off count as "nobody", so three of them mean that the list is gone.
    EXPECT_EQ(namesIn(list->BlueTeams), (std::vector<std::string>(3, "nobody"))) << "the list must not hide the fight";
    EXPECT_EQ(GameManager::Instance().TeamList.size(), 3u);
    EXPECT_EQ(GameManager::Instance().EnemyList.size(), 3u);
}

TEST_F(Match, ReturnsToTheLobbyIfThePlayerIsNotListed) {
    EnterMatch(ETeam::A, PLAYER_NOT_LISTED);
    const Ref<PanelCommonPopup> notice = UIPopupPanelManager::Instance().panelCommonPopup();
    // The popup object exists before it is shown, so the test has to wait until it is active.
    ASSERT_TRUE(Until([&] { return notice->IsActive(); }));
    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(FindByField(notice, "m_CenterOkBtn")));
    home.Run(0.5f);
    // The way back to the lobby leads through the OK button of the notice.
    EXPECT_EQ(network.ServerType(), EServerType::Lobby);
}

// After an outage while the match loads, the fight may have begun without the player.
TEST_F(Match, LatePlayerSeesWhoIsDeadOrOnFoot) {
    EnterMatch(ETeam::A);
    ASSERT_TRUE(UntilReady());
    const auto tellState = [&](int64_t pid, EBattlePlayerState state, int32_t hp) {
        home.Deliver(
            CPData_NotifyBattlePlayerStateInfo{.BattlePlayerStateInfo = {.PlayerPID = pid, .State = state, .HP = hp}});
    };
    // Everyone first enters the battle with 500 health; then two die and the enemy flees. All this
    // arrives before the start message, so the game must remember it until play begins.
    for (const int64_t pid : {OWN_PID, int64_t(31), int64_t(32)}) tellState(pid, EBattlePlayerState::Battle, 500);
    for (const int64_t pid : {OWN_PID, int64_t(31)}) tellState(pid, EBattlePlayerState::Dead, 0);
    tellState(32, EBattlePlayerState::Escape, 100);
    ASSERT_TRUE(UntilPlayAfterReady());
    GameManager& battle = GameManager::Instance();
    EXPECT_FALSE(battle.hands.m_arm->Host()->IsActive()) << "a dead player must not hold a weapon";
    const NetworkPlayer& runner = *battle.FindPlayer(32);
    // A rider on foot hangs directly below the player's object; a seated one hangs below the
    // vehicle.
    EXPECT_TRUE(runner.Character->Host()->Parent() == runner.Host()) << "the enemy must run on the ground";

    // Both dead players come back, which shows that the late start has not left them in a state
    // that a rebirth can't end.
    for (const int64_t pid : {OWN_PID, int64_t(31)}) tellState(pid, EBattlePlayerState::Rebirth, 500);
    home.Run(3);
    EXPECT_TRUE(battle.hands.m_arm->Host()->IsActive() && battle.m_weapon->Host()->IsActive());
    const Ref<Renderer> helmet = battle.FindPlayer(31)->m_equipHelmet->Host()->Get<Renderer>();
    EXPECT_EQ(helmet->materials[0]->shader, "Transparent/ObjectAlpah") << "teammates in the way must fade";
}

// If the match ends at any point of the intro, the player sees only the end.
TEST_F(Match, CanEndDuringTheIntro) {
    const auto hasTeammates = [] { return !GameManager::Instance().TeamList.empty(); };
    const auto isReadySent = [&] { return home.Take(C2BSProtocol::NotifyCompleteReadyToStartBattleField) > 0; };
    const auto start = [&] {
        home.Deliver(CPData_NotifyStartBattleFieldInfo{.EndTime = home.now + TimeSpan::OfSeconds(3)});
    };
    // Delivers the start only when a ready message has come in. Since isReadySent takes that
    // message away, later calls don't start the match again.
    const auto isReadyShown = [&] {
        if (isReadySent()) start();
        return PanelIngameNotify::Instance().m_ready->Host()->IsActive();
    };
    // Goes from the earliest moment to the latest: at once, when the players exist, when the
    // client has reported ready, and when the ready banner is visible.
    const std::function<bool()> moments[] = {[] { return true; }, hasTeammates, isReadySent, isReadyShown};
    for (const auto& moment : moments) {
        home.Take(C2BSProtocol::NotifyCompleteReadyToStartBattleField);  // left over from the previous match
        EnterMatch(ETeam::A);
        // Compares addresses because two std::function objects can't be compared with each other.
        // Only the last moment needs the banner, so there isReadyShown delivers the start later.
        if (&moment != &moments[3]) start();  // the banner is left out if the fight begins before the introduction
        ASSERT_TRUE(Until(moment));
        home.Deliver(CPData_NotifyEndingBattleFieldInfo{.WinningTeam = ETeam::A});
        home.Deliver(CPData_NotifyEndBattleFieldInfo{.WinningTeam = ETeam::A, .ResultInfo = CBattlePlayerResultInfo{}});
        const PanelIngameNotify& banners = PanelIngameNotify::Instance();
        EXPECT_TRUE(banners.m_finish->Host()->IsActive());
        // The checks stand inside the condition, so they run before every step until the result
        // appears. A banner that flashes up for a single frame is caught too.
        ASSERT_TRUE(Until([&] {
            EXPECT_FALSE(banners.m_ready->Host()->IsActive() || banners.m_fight->Host()->IsActive());
            EXPECT_EQ(PhaseManager::Instance().Phase, ePhase::OUTRO);
            return bool(PrefabManager::Shown<PanelIngameResult>());
        }));
        EXPECT_TRUE(AccountManager::Instance().IsWin);
        // Each round leaves its match, because the next one logs in and loads the scene again.
        GameManager::Instance().ReturnMain();
        home.Run(1);
    }
}

}  // namespace
