// Three players play two matches together. The server restarts between them, and a connection breaks in the second one.
#include "core/flag.h"
#include "game/battle/display/panel_ingame.h"
#include "game/lobby/home/panel_battle.h"
#include "game/net/protocol/battle_messages.h"
#include "tests/game/items.h"
#include "tests/journey/served_match.h"
#include "tests/practice/direct_servers.h"
#include "ui/testing.h"

namespace {

// Friends are bare protocol clients, while the third player is the real app, reached through home.
// A friend logs in and searches with SearchForMatch, then acts only when Play is called, so
// ThreePlayers does its waiting in PlayUntil, which gives both friends a turn per poll. The tests
// differ in when the app's connection is cut: during the search, before the fight, or in the
// middle of it. What the app shows afterwards is compared with the friends' end messages and the
// server's accounts.
class Friend {  // another player's client, connected to the same servers
public:
    void SearchForMatch(Servers& servers) {
        // A result left from the last match would make Play return early and look like the end of
        // the new one.
        endInfo.reset();
        m_lobby = std::make_unique<DirectClient>(servers.lobby.peers);
        const auto login = m_lobby->Login(pid, m_accessKey);
        // Has to run before pid is assigned, because pid 0 marks the first login. Later logins
        // reuse the stored key and so return to the same account.
        if (pid == 0) m_accessKey = login.AccessKey;
        pid = login.PID;
        m_lobby->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    }
    void Play(Servers& servers) {  // joins the match; once there, each call hits the same enemy
        if (!m_battle) {
            const auto match = m_lobby->Last<CPData_MatchAck>();
            // No answer yet, or a RoomID of 0, means no match has been found; the next call tries
            // again.
            if (!match || !match->RoomID) return;
            m_battle = std::make_unique<DirectClient>(servers.battles.peers);
            m_battle->Ask<CPData_LoginAck4BS>(
                CPData_LoginReq4BS{.PID = pid, .AccessKey = m_accessKey, .BattleFieldID = match->RoomID});
            m_battle->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
        }
        // Keeps the first end message, after which no more hits are sent.
        if (!endInfo) endInfo = m_battle->Last<CPData_NotifyEndBattleFieldInfo>();
        const auto joinInfo = m_battle->Last<CPData_NotifyJoinedBattlePlayerInfo>();
        if (endInfo || !joinInfo) return;
        const std::vector<CJoinedBattlePlayerInfo>& players = joinInfo->JoinedBattlePlayerInfos;
        const ETeam ownTeam = std::ranges::find(players, pid, &CJoinedBattlePlayerInfo::PlayerPID)->Team;
        const auto enemy = std::ranges::find_if(players, [&](const auto& player) { return player.Team != ownTeam; });
        m_battle->Send(CPData_NotifyHitInfo{.WeaponID = CROSSBOW,
                                            .HitTarget = EHitTarget::Player,
                                            .VictimPID = enemy->PlayerPID,
                                            .HitPos = {0, 5, 0},
                                            .PartsID = 1});
    }
    // Play joins a room only while m_battle is null, so a friend must leave before the next match.
    // The pid, key and endInfo survive.
    void Leave() {
        m_battle.reset();
        m_lobby.reset();
    }
    int64_t pid = 0;
    std::optional<CPData_NotifyEndBattleFieldInfo> endInfo;

private:
    std::string m_accessKey = "0";
    std::unique_ptr<DirectClient> m_lobby, m_battle;
};

class ThreePlayers : public ServedMatch {
protected:
    ThreePlayers() { KeepStartButtonFree(); }
    // Friends move before isDone is checked, so the condition is tested after their turn. Waiting
    // with plain Until would leave them idle.
    bool PlayUntil(const std::function<bool()>& isDone, float seconds) {
        return Until(
            [&] {
                for (Friend& player : friends) player.Play(home.servers);
                return isDone();
            },
            seconds);
    }
    using WithOutage = Flag<struct WithOutageTag>;
    static constexpr WithOutage WITH_OUTAGE = true;
    void PlayTogether(WithOutage hasOutage = false) {
        CloseGreetings();
        for (Friend& player : friends) player.SearchForMatch(home.servers);
        ASSERT_TRUE(home.touch.Tap(PrefabManager::Get<PanelBattle>()->BtnStartKill));
        ASSERT_TRUE(PlayUntil([] { return Phase() == CommonDefine::ePhase::GAME; }, 90));
        for (const Friend& player : friends) EXPECT_TRUE(GameManager::Instance().FindPlayer(player.pid));
        if (hasOutage) {
            home.connection->StartOutage();
            // The condition is never true, so this simply lets the friends fight on for the full 6
            // seconds of the outage.
            PlayUntil([] { return false; }, 6);
            home.connection->EndOutage();
        }
        const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
        // Both end messages are needed as well as the panel, since the checks below read them
        // without testing for presence.
        ASSERT_TRUE(PlayUntil([&] { return result->IsActive() && friends[0].endInfo && friends[1].endInfo; }, 90));
        Run(5);
        const ETeam ownTeam = GameManager::Instance().Player->RealTeam;
        EXPECT_GT(friends[0].endInfo->ResultInfo->KillCnt + friends[1].endInfo->ResultInfo->KillCnt, 0);
        for (const Friend& player : friends) {
            // Looks up the app player's team, not the friend's own, so both friends must report
            // the score on the label.
            EXPECT_EQ(Read(FindByField(result, "labelMyTeamCrownCount")),
                      std::to_string(*player.endInfo->DictTeamScore.Find(ownTeam)));
            EXPECT_EQ(AccountManager::Instance().IsWin, player.endInfo->WinningTeam == ownTeam);
        }
        for (Friend& player : friends) player.Leave();
        LeaveResultScreen();
        EXPECT_EQ(AccountManager::Instance().Gold(), home.Account().gold);
    }
    std::array<Friend, 2> friends;
};

TEST_F(ThreePlayers, CanPlayAgainAfterServerRestartAndOutage) {
    OpenLobby();
    PlayTogether();
    // A failed ASSERT inside PlayTogether only leaves that function, so the test has to stop
    // itself here.
    ASSERT_FALSE(HasFatalFailure());
    home.RestartServers();
    ASSERT_TRUE(Until([] { return AccountManager::Instance().IsLoggedIn(); }, 30));
    PlayTogether(WITH_OUTAGE);
    ASSERT_FALSE(HasFatalFailure());
    for (const int64_t pid : {home.Account().PID, friends[0].pid, friends[1].pid}) {
        const Practice::Account& player = *home.servers.accounts.Find(pid);
        // Two matches are played here, and the friends' new accounts count exactly those. The app
        // player's account is expected to start with one play, giving 3.
        EXPECT_EQ(player.Totals().PlayCnt, pid == home.Account().PID ? 3 : 2);
        EXPECT_TRUE(player.stakes.empty());
    }
}

// The player loses the connection before the fight begins, and comes back during sudden death.
TEST_F(ThreePlayers, PlayerWhoReturnsDuringSuddenDeathSeesItsClock) {
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 30;
    OpenLobby();
    for (Friend& player : friends) player.SearchForMatch(home.servers);
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    // Waits only for the scene, not for the GAME phase, so the connection is cut before fighting
    // starts.
    ASSERT_TRUE(PlayUntil([&] { return home.world->SceneName() == "game"; }, 60));
    home.connection->StartOutage();
    // This check also changes the battle: it restores full health on each poll, undoing the
    // friends' hits. It must keep being called for as long as the draw has to last.
    const auto isSuddenDeath = [&] {
        for (auto& fighter : Battle().fighters) {  // nobody dies, so it's a draw
            fighter->patternID = 0;
            fighter->hp = fighter->maxHP;
        }
        return Battle().phase == Practice::Battle::EPhase::SuddenDeath;
    };
    // Up to 180 s of waiting plus 30 s of play makes 210, which leaves 30 s to spare.
    ASSERT_TRUE(PlayUntil(isSuddenDeath, 240));  // the others wait up to 180 s for the player
    home.connection->EndOutage();
    // isSuddenDeath stands first because && would otherwise skip its healing until the app reaches
    // GAME.
    ASSERT_TRUE(PlayUntil([&] { return isSuddenDeath() && Phase() == CommonDefine::ePhase::GAME; }, 25));
    Run(1);
    Look(*home.world, "late-for-sudden-death");
    GameManager& game = GameManager::Instance();
    EXPECT_TRUE(game.IsTimeOut());
    EXPECT_FALSE(game.IsRemainTime30s()) << "sudden death must not announce the last thirty seconds";
    const BattleCounters::CounterWidgets& counters = game.PanelIngameUI()->counters;
    EXPECT_TRUE(counters.m_suddenDeath->IsActive());
    EXPECT_FALSE(counters.m_gameTime->Host()->IsActive());
}

// The server has forgotten the player's session. The others still look at their results.
TEST_F(ThreePlayers, PlayerWhoReturnsAfterTheEndSeesTheResult) {
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 30;
    OpenLobby();
    for (Friend& player : friends) player.SearchForMatch(home.servers);
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(PlayUntil([] { return Phase() == CommonDefine::ePhase::GAME; }, 90));
    home.connection->StartOutage();
    ASSERT_TRUE(PlayUntil([&] { return friends[0].endInfo && friends[1].endInfo; }, 90));
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
    // The friends need no more turns, but they have not called Leave, so their connections stay
    // open while the app returns.
    ASSERT_TRUE(Until([&] { return result->IsActive(); }, 15));
    Run(5);
    EXPECT_EQ(AccountManager::Instance().IsWin,
              friends[0].endInfo->WinningTeam == GameManager::Instance().Player->RealTeam);
    LeaveResultScreen();
}

// The connection breaks during the search, and the others find a match that the player never hears of.
TEST_F(ThreePlayers, PlayerWhoMissesTheWholeMatchLosesNothing) {
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 20;
    MutableRow(DataManager::GetRefArena(101)).EntryFee = 50;
    account.gold = 100;
    // A nonzero trophy count makes a wrongly recorded defeat visible as a change from 40.
    account.Record(101).Trophy = 40;
    OpenLobby();
    for (Friend& player : friends) {
        player.SearchForMatch(home.servers);
        // Only possible after SearchForMatch, whose login supplies the pid. 100 gold covers the
        // fee of 50.
        home.servers.accounts.Find(player.pid)->gold = 100;
    }
    ASSERT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    // Gives the search time to reach the server, so that the player is matched although the
    // connection then breaks.
    Run(1);
    home.connection->StartOutage();
    ASSERT_TRUE(PlayUntil([&] { return friends[0].endInfo && friends[1].endInfo; }, 120));
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    Run(2);
    EXPECT_EQ(account.Record(101).Trophy, 40);
    // Exactly one gift means the fee was refunded once, and the ASSERT protects the index below.
    ASSERT_EQ(account.gifts.size(), 1u);
    EXPECT_EQ(account.gifts[0].GiftType, EGiftType::RefundEntryFee);
}

}  // namespace
