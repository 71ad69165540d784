// The way from matchmaking into a battle and back to the lobby, over real connections that may be cut.
#include "core/flag.h"
#include "core/text.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "tests/game/items.h"
#include "tests/game/net/engine/cutting_proxy.h"
#include "tests/practice/practice_world.h"

namespace {

// The simulated time advances much faster than real time: by 0.1 s in each MainThreadQueue::Run. It is never faster
// than real time while a connection is being made or an answer must arrive in time, since that depends on the machine.
class Match : public PracticeWorld {
protected:
    // The static initializer runs once per process although a fixture is constructed for each
    // test, so the time step is registered a single time.
    Match() {
        [[maybe_unused]] static const bool s_isClockRegistered = [] {
            MainThreadQueue::OnRun([] { s_now += TimeSpan::OfSeconds(NextStep()).ticks; });
            return true;
        }();
        s_now = DateTime::UtcNow().ticks;
        s_pauseEnd = 0;
        s_isTimeSlow = false;
        DateTime::SetClock([] { return DateTime{s_now}; });
    }
    // Returns the simulated seconds for one run of the queue. The slow step is the real time since
    // the previous call, with a limit of 0.01 s: after 3 ms the clock advances by 0.003 s, after
    // 50 ms by 0.01 s. The limit also covers the first call, when s_lastStep is still the epoch.
    static double NextStep() {
        using Clock = std::chrono::steady_clock;
        static Clock::time_point s_lastStep;
        const Clock::time_point now = Clock::now();
        // The exchange stores the time on fast steps too. Otherwise the first slow step would
        // count the whole fast period before it.
        const std::chrono::duration<double> elapsed = now - std::exchange(s_lastStep, now);
        // A pause has priority over both reasons for slow time. At 0.1 s per step, the 4 s of
        // SkipPause take 40 runs.
        const bool isSlow = (TestClient::isConnecting || s_isTimeSlow) && s_now >= s_pauseEnd;
        return isSlow ? std::min(elapsed.count(), 0.01) : 0.1;
    }
    // After an interruption, a client waits for 2 s before it connects again. These pass quickly.
    static void SkipPause() { s_pauseEnd = s_now + TimeSpan::OfSeconds(4).ticks; }
    static inline std::atomic<int64_t> s_now, s_pauseEnd;
    static inline std::atomic<bool> s_isTimeSlow = false;
};

// Follows one account through the lobby, a battle and the lobby again, and compares the records
// that the lobby finally sends with the result that the battle reported.
TEST_F(Match, LeadsFromTheLobbyThroughABattleAndBack) {
    Enter([](Practice::Account& account) { account.FindEquip(CROSSBOW)->Level = 10; });
    client->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    const auto match = client->Take<CPData_MatchAck>();
    ASSERT_TRUE(match && match->Result == EErrorCode::SUCCESS);
    EXPECT_EQ(client->Last<CPData_NotifyMatchInfo>()->PlayerCount, 6);
    client.reset();

    const std::string path = "/battle";
    ASSERT_TRUE(match->BattleServerUrl.ends_with(path));
    TestClient battle(server->Port(), path);
    battle.net.OfflineServerHandler = SkipPause;
    const CPData_LoginReq4BS wrongLogin{.PID = login.PID, .AccessKey = "0", .BattleFieldID = match->RoomID};
    EXPECT_EQ(battle.Ask<CPData_LoginAck4BS>(wrongLogin).ErrorCode, EErrorCode::NOT_EXIST_PLAYER_INFO);
    battle.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = match->RoomID});
    EXPECT_EQ(battle.Take<CPData_LoginAck4BS>()->ErrorCode, EErrorCode::SUCCESS);
    // The player is at index 0 and the other five follow, which the choice of targets below relies
    // on.
    const auto joinedPlayers = battle.Take<CPData_NotifyJoinedBattlePlayerInfo>()->JoinedBattlePlayerInfos;
    ASSERT_EQ(joinedPlayers.size(), 6u);
    EXPECT_EQ(joinedPlayers[0].PlayerPID, login.PID);
    ASSERT_TRUE(battle.Run([&] {
        return std::ranges::count(battle.messages, BS2CProtocol::NotifyReadyToStartBattleField, &CMessage::ProtocolID);
    }));
    battle.Send(CPData_NotifyClientPosInfo4BS{.Pos = EClientPos::BattleIntro});
    battle.Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    const auto startInfo = battle.Take<CPData_NotifyStartBattleFieldInfo>();
    ASSERT_TRUE(startInfo);
    EXPECT_EQ(startInfo->AIPlayerPIDs.size(), 5u);

    // The player hits enemies up to four times per second.
    std::optional<CPData_NotifyEndBattleFieldInfo> endInfo;
    int64_t nextHitTime = s_now;
    // Up to 1500 rounds of 0.25 s give the match 375 s of simulated time to end. The connections
    // are cut in rounds 100, 400, 700, 1000 and 1300, as far as the match lasts that long.
    for (size_t i = 0; i < 1500 && !endInfo; ++i) {
        if (i % 300 == 100) server->CutConnections();
        // Aims at each of the other players for 8 rounds: rounds 0 to 7 give index 1, 8 to 15
        // index 2, 32 to 39 index 5, and round 40 starts again at 1. On a teammate's turn, no hit
        // is sent.
        const CJoinedBattlePlayerInfo& target = joinedPlayers[1 + i / 8 % 5];
        if (target.Team != joinedPlayers[0].Team)
            battle.Send(CPData_NotifyHitInfo{.WeaponID = CROSSBOW,
                                             .HitTarget = EHitTarget::Player,
                                             .VictimPID = target.PlayerPID,
                                             .HitPos = {0, 5, 0},
                                             .PartsID = 1});
        // Adding to the previous deadline, not to the current time, keeps the average at four
        // rounds per second despite steps of 0.1 s: deadlines at 0.25, 0.5, 0.75 and 1 s are
        // noticed at about 0.3, 0.5, 0.8 and 1 s.
        nextHitTime += TimeSpan::OfSeconds(0.25).ticks;
        if (i % 8 == 0) {  // waits until the server has handled the hits: the simulated time could outrun it
            s_isTimeSlow = true;
            // This request serves as a marker: its answer shows that the server has got as far as
            // this message, which was sent after the hits.
            battle.Send(CPData_UseConsumableReq{});
            ASSERT_TRUE(battle.Take<CPData_UseConsumableAck>());
            s_isTimeSlow = false;
        }
        ASSERT_TRUE(battle.Run([&] { return s_now >= nextHitTime; }));
        endInfo = battle.Take<CPData_NotifyEndBattleFieldInfo>(0);
    }
    ASSERT_TRUE(endInfo);
    EXPECT_EQ(endInfo->WinningTeam, joinedPlayers[0].Team);
    EXPECT_GT(endInfo->ResultInfo->KillCnt, 3);
    EXPECT_TRUE(battle.Take<CPData_NotifyEndingBattleFieldInfo>(0));
    EXPECT_TRUE(battle.Take<CPData_NotifyMoveInfo4BS>(0));
    EXPECT_TRUE(battle.Take<CPData_NotifyFireInfo4BS>(0));

    // The battle's result names the lobby to return to, so the test uses that address instead of
    // the one it already knows.
    const auto address = Address::Parse(endInfo->ConnectableLobbyServerURL);
    TestClient lobby(address->port, address->path);
    EXPECT_EQ(lobby.Login(login.PID, login.AccessKey).ErrorCode, EErrorCode::SUCCESS);
    const auto arenaRecords = lobby.Take<CPData_NotifyArenaRecordInfo>();
    EXPECT_EQ(arenaRecords->ArenaRecordInfos[0].WinCnt, 1);
    EXPECT_EQ(arenaRecords->ArenaRecordInfos[0].KillCnt, endInfo->ResultInfo->KillCnt);
    EXPECT_EQ(arenaRecords->ArenaRecordInfos[0].DeadCnt, endInfo->ResultInfo->DeadCnt);
    EXPECT_EQ(lobby.Take<CPData_NotifyWinChestInfo>(0)->WinChestInfos[0].ChestID, 5);
}

TEST_F(Match, PlayersWhoSearchAtTheSameTimeJoinTheSameBattle) {
    TestClient ann(server->Port()), ben(server->Port());
    const auto firstLogin = ann.Login(), secondLogin = ben.Login();
    // The searches must overlap, so time stays slow until both players are known to be searching.
    // Otherwise the first search could end before the second request arrives.
    s_isTimeSlow = true;
    ann.Send(CPData_MatchReq{.ArenaID = 101});
    EXPECT_TRUE(ann.Take<CPData_NotifyMatchInfo>());
    ben.Send(CPData_MatchReq{.ArenaID = 101});
    EXPECT_TRUE(ben.Take<CPData_NotifyMatchInfo>());
    s_isTimeSlow = false;
    const auto match = ben.Take<CPData_MatchAck>();
    EXPECT_EQ(ann.Take<CPData_MatchAck>()->RoomID, match->RoomID);
    TestClient sender(server->Port(), "/battle"), receiver(server->Port(), "/battle");
    sender.Send(
        CPData_LoginReq4BS{.PID = firstLogin.PID, .AccessKey = firstLogin.AccessKey, .BattleFieldID = match->RoomID});
    receiver.Send(
        CPData_LoginReq4BS{.PID = secondLogin.PID, .AccessKey = secondLogin.AccessKey, .BattleFieldID = match->RoomID});
    EXPECT_TRUE(sender.Take<CPData_LoginAck4BS>() && receiver.Take<CPData_LoginAck4BS>());
    sender.Send(CPData_NotifySyncPos{.Pos = {12, 0, -150}});
    sender.Send(CPData_NotifyUseDodge{.State = 7});  // no side: the server ignores it
    sender.Send(CPData_NotifyUseDodge{.State = 2});
    // The predicate is never true, so this runs the sender's connection for the given time. Run
    // updates only its own client, and the calls that follow are made on the receiver.
    sender.Run([] { return false; }, 0.02f);
    const auto moveInfo = receiver.Take<CPData_NotifyMoveInfo4BS>();
    EXPECT_EQ(moveInfo->PlayerPID, firstLogin.PID);
    EXPECT_EQ(moveInfo->PosX, 12);
    EXPECT_EQ(moveInfo->PosZ, -15000);
    // The next movement must already be the valid dodge. Had the server passed on state 7, it
    // would arrive here first.
    const auto dodgeInfo = receiver.Take<CPData_NotifyMoveInfo4BS>();
    ASSERT_TRUE(dodgeInfo);
    EXPECT_EQ(dodgeInfo->State, 2) << "the answer must report a dodge to the right";
}

TEST_F(Match, EnteringASecondBattleLeavesTheFirst) {
    Enter();
    // Both logins use this one connection, so the second has to replace the first battle with the
    // new one.
    TestClient battle(server->Port(), "/battle");
    for (int i = 0; i < 2; ++i) {
        client->Send(CPData_MatchReq{.ArenaID = 101});
        const auto match = client->Take<CPData_MatchAck>();
        ASSERT_TRUE(match && match->Result == EErrorCode::SUCCESS);
        battle.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = match->RoomID});
        EXPECT_EQ(battle.Take<CPData_LoginAck4BS>()->ErrorCode, EErrorCode::SUCCESS);
    }
    battle.net.Close(AT_ONCE);
    for (int i = 0; i < 50; ++i) client->Run([] { return false; }, 0.01f);  // lets both battles run without clients
    client->Send(C2LSProtocol::NotifyMatchCancel);                          // too late: the match has begun
    // A cancellation that takes effect is answered with a CPData_MatchAck of its own. The next
    // answer must belong to this unknown arena instead, which shows that the late cancellation was
    // ignored.
    client->Send(CPData_MatchReq{.ArenaID = 999});
    EXPECT_EQ(client->Take<CPData_MatchAck>()->Result, EErrorCode::MATCH_NOT_EXIST_ARENA);
}

// The saved account has no gold, yet the player must have at least the fee after the login and
// nothing after paying it. Both hold only if the server adds just enough for the fee.
TEST_F(Match, IsOpenToPlayersWhoHaveLostAllTheirCoins) {
    Enter([](Practice::Account& account) { account.gold = 0; });
    EXPECT_GE(Gold(), DataManager::GetRefArena(101)->EntryFee) << "the start button would offer coins for money";
    EXPECT_EQ(client->Ask<CPData_MatchAck>(CPData_MatchReq{.ArenaID = 101}).Result, EErrorCode::SUCCESS);
    EXPECT_EQ(Gold(), 0) << "the fee must not come back before the match has ended";
}

// The gold is exactly the fee, so the level-up during the search leaves too little. Time is slow
// until the level-up is confirmed, or the search could end and take the fee first.
TEST_F(Match, TheEntryFeeMustStillBeAffordableAfterTheSearch) {
    Enter([](Practice::Account& account) {
        account.maxArena = 102;
        account.gold = DataManager::GetRefArena(102)->EntryFee;
        account.FindEquip(CROSSBOW)->Count = 5;
    });
    s_isTimeSlow = true;
    client->Send(CPData_MatchReq{.ArenaID = 102});
    EXPECT_TRUE(client->Take<CPData_NotifyMatchInfo>());
    client->Send(CPData_LevelUpEquipReq{.EquipID = CROSSBOW});
    EXPECT_EQ(client->Take<CPData_LevelUpEquipAck>()->ErrorCode, EErrorCode::SUCCESS);
    s_isTimeSlow = false;
    EXPECT_EQ(client->Take<CPData_MatchAck>()->Result, EErrorCode::NOT_ENOUGH_GOLD);
    EXPECT_GE(Gold(), 0);
}

// Cuts the connection after different numbers of bytes: during the handshakes, the authentication, and requests with
// their answers. The handshakes take about 2,000 bytes, or 4,000 with newer TLS libraries.
using Purchases = Match;
TEST_F(Purchases, AreGrantedOnceWhereverTheConnectionIsCut) {
    // With 300 purchases, for example, the cash must fall to 97,000 and the gold rise to 61,000.
    // The cash pays for 10,000 purchases; with more requests, the totals at the end would not
    // match.
    constexpr int START_CASH = 100000, START_GOLD = 1000, PRICE = 10, GOLD_PER_PURCHASE = 200;
    constexpr int LONG = 15000;  // long enough to resume the session, which would expire otherwise
    Enter([](Practice::Account& account) {
        account.cash = START_CASH;
        account.gold = START_GOLD;
    });
    client.reset();
    CuttingProxy proxy(server->Port());
    TestClient buyer(proxy.Port());
    buyer.Login(login.PID, login.AccessKey);
    buyer.net.OfflineServerHandler = SkipPause;
    s_isTimeSlow = true;
    const auto countAnswers = [&] {
        return int(std::ranges::count(buyer.messages, LS2CProtocol::BuyProductAck, &CMessage::ProtocolID));
    };
    int requestCount = 0;
    for (int bytes : {0,    5,    LONG, 100,  300,  LONG, 700,  1100, LONG, 1600, 2000, LONG, 2200, 2400,
                      LONG, 2600, 2900, LONG, 3300, 3800, LONG, 4200, 4500, LONG, 4900, 5400, LONG, 6000}) {
        const int oldCutCount = proxy.CutCount();
        proxy.CutAfter(bytes);
        ASSERT_TRUE(buyer.Run([&] {
            // Sends one request per round as long as fewer than 50 are unanswered. This produces
            // the traffic that leads to the next cut, and leaves requests under way when it comes.
            if (requestCount < countAnswers() + 50) buyer.Send(CPData_BuyProductReq{.ProductID = 2001}), ++requestCount;
            return proxy.CutCount() > oldCutCount;
        })) << bytes;
        SkipPause();
    }
    EXPECT_TRUE(buyer.Run([&] { return countAnswers() >= requestCount; })) << countAnswers() << " of " << requestCount;
    // Waits a little longer for surplus answers, which would come from requests that were carried
    // out again after a cut.
    buyer.Run([] { return false; }, 0.3f);
    EXPECT_EQ(countAnswers(), requestCount);
    const auto money = buyer.Last<CPData_NotifyMoneyInfo>();
    EXPECT_EQ(money->Cash, START_CASH - requestCount * PRICE);
    EXPECT_EQ(money->Gold, START_GOLD + requestCount * GOLD_PER_PURCHASE);
    // The client must have resumed its session after the cuts. If the session had ended, the
    // handler of TestClient would have recorded a leave event.
    EXPECT_EQ(buyer.netEvents.find("leave"), std::string::npos) << buyer.netEvents;
}

// The fee of 50 leaves 10 of the 60 gold, too little for a second match. After the skipped time,
// the fee must come back as a gift.
TEST_F(Match, TheFeeIsRefundedIfTheBattleNeverBegins) {
    Enter([](Practice::Account& account) {
        account.gold = 60;
        account.maxArena = 102;
        account.Record(102);
    });
    client->Send(CPData_MatchReq{.ArenaID = 102});
    const auto match = client->Take<CPData_MatchAck>();
    EXPECT_EQ(Gold(), 10);
    client->Send(CPData_MatchReq{.ArenaID = 102});
    EXPECT_EQ(client->Take<CPData_MatchAck>()->Result, EErrorCode::NOT_ENOUGH_GOLD);
    s_now += TimeSpan::OfSeconds(170).ticks;  // the player never enters the battle
    // Begins with the latest list that has arrived and waits for others until one has an entry. If
    // none comes, gifts becomes empty and the assertion fails.
    std::optional<CPData_NotifyGiftInfo> gifts = client->Last<CPData_NotifyGiftInfo>();
    while (gifts && gifts->GiftInfos.empty()) gifts = client->Take<CPData_NotifyGiftInfo>();  // the first list is empty
    ASSERT_TRUE(gifts);
    EXPECT_EQ(gifts->GiftInfos[0].GiftType, EGiftType::RefundEntryFee);
    EXPECT_EQ(gifts->GiftInfos[0].ItemValue, 50);
}

TEST_F(Match, AnArenaMustBeUnlockedAndASearchCanBeCancelled) {
    Enter();
    client->Send(CPData_MatchReq{.ArenaID = 103});
    EXPECT_EQ(client->Take<CPData_MatchAck>()->Result, EErrorCode::MATCH_NOT_UNLOCK_ARENA);
    client->Send(CPData_MatchReq{.ArenaID = 101});
    // Sent without waiting for an answer, so that the cancellation reaches the server while the
    // search is still going on.
    client->Send(C2LSProtocol::NotifyMatchCancel);
    EXPECT_EQ(client->Take<CPData_MatchAck>()->Result, EErrorCode::MATCH_CANCEL);
}

}  // namespace
