// Players with modified clients: they must neither get goods for nothing nor disturb other players.
#include "core/log.h"
#include "tests/game/items.h"
#include "tests/practice/direct_servers.h"

namespace {

class Cheating : public DirectServerTest {
protected:
    static int32_t CountDeaths(const Battle& battle) {
        int32_t deaths = 0;
        for (const auto& fighter : battle.fighters) deaths += fighter->deaths;
        return deaths;
    }
};

TEST_F(Cheating, AdvertsPayNoFasterThanTheyCanBeWatched) {
    const auto client = Enter();
    Account& account = *servers->accounts.Find(login.PID);
    const int64_t oldGold = account.gold;
    for (int i = 0; i < 10; ++i) client->Send(C2LSProtocol::RewardAdReq);  // ten may arrive at once after an outage
    EXPECT_EQ(client->Last<CPData_RewardAdAck>()->Result, EErrorCode::SUCCESS);
    EXPECT_EQ(account.gold, oldGold + 500);
    for (int i = 0; i < 100; ++i) client->Send(C2LSProtocol::RewardAdReq);
    EXPECT_EQ(client->Last<CPData_RewardAdAck>()->Result, EErrorCode::REWARD_EXCEED_COUNT);
    EXPECT_EQ(account.gold, oldGold + 500);
    PassTime(4);
    client->Send(C2LSProtocol::RewardAdReq);
    EXPECT_EQ(account.gold, oldGold + 550);
}

TEST_F(Cheating, ManyAdvertsAtOnceDoNotOpenAChest) {
    const auto client = Enter();
    CWinChestInfo& chest = servers->accounts.Find(login.PID)->winChests[0];
    const auto& chestRows = DataManager::DicRefChestInfo();
    const CRefChestInfo& slowestChest = *std::ranges::max_element(chestRows, {}, &CRefChestInfo::OpenTime);
    chest = {.Slot = 1, .ChestID = slowestChest.ChestID, .OpenTime = After(m_now, slowestChest.OpenTime * 60.0)};
    for (int i = 0; i < 1000; ++i) client->Send(CPData_ReduceOpenWinChestTimeReq{.Slot = 1});
    EXPECT_GT(chest.OpenTime, After(m_now, 1000));  // ten adverts shorten the time, the others don't
}

TEST_F(Cheating, MalformedSocialIDsAreRefused) {
    const auto client = Enter();
    const Account& account = *servers->accounts.Find(login.PID);
    for (const std::string& id : {std::string(), std::string("../other?x="), std::string(1000, '7')}) {
        const auto answer = client->Ask<CPData_InterlockFacebookAck>(CPData_InterlockFacebookReq{.FacebookUserID = id});
        EXPECT_NE(answer.ErrorCode, EErrorCode::SUCCESS) << id;
        client->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = {id + "001"}});
    }
    EXPECT_EQ(account.facebookID, "");
}

TEST_F(Cheating, EndlessListsOfFriendsAreNotSearched) {  // searching one would delay all players
    const auto client = Enter();
    std::vector<std::string> ids(100000, "300000000000001");
    ids.push_back("300000000000002");
    client->Send(CPData_NotifySocialFriendFacebookInfo{.FriendFacebookUserIDs = ids});
    const Account& account = *servers->accounts.Find(login.PID);
    ASSERT_EQ(account.friends.size(), 1u);
    const int64_t friendPID = account.friends[0].PID;
    CPData_SendSocialGiftReq request{.SendFriendPIDs = std::vector<int64_t>(100000)};
    request.SendFriendPIDs.push_back(friendPID);
    EXPECT_NE(client->Ask<CPData_SendSocialGiftAck>(request).ErrorCode, EErrorCode::SUCCESS);
    request.SendFriendPIDs = {friendPID};
    EXPECT_EQ(client->Ask<CPData_SendSocialGiftAck>(request).ErrorCode, EErrorCode::SUCCESS);
}

TEST_F(Cheating, UnreadableMessagesDoNotFillTheLog) {
    size_t maxEntryLength = 0;
    OnLog.Set({nullptr, [&](const LogEntry& entry) { maxEntryLength = std::max(maxEntryLength, entry.text.size()); }});
    const Bytes wrongKey(24, 1);
    for (CPeerServer* server : {&servers->lobby.peers, &servers->battles.peers}) {
        maxEntryLength = 0;
        CPeer& peer = server->AddLocalClient([](const CMessage&) {});
        const std::string text(1 << 20, 'x');
        if (server == &servers->lobby.peers)
            server->Receive(peer, CMessage(CPData_LoginReq{.AccessKey = text}, wrongKey));
        else
            server->Receive(peer, CMessage(CPData_LoginReq4BS{.AccessKey = text}, wrongKey));
        EXPECT_GT(maxEntryLength, 0u);
        EXPECT_LT(maxEntryLength, 1000u);
    }
    OnLog.Clear();
}

TEST_F(Cheating, HitsBeforeTheFightDoNoDamage) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(1);
    const Battle& battle = *servers->battles.Find(1);
    ASSERT_TRUE(battle.IsFighting());
    const auto hitAll = [&] {
        for (const auto& fighter : battle.fighters)
            for (int i = 0; i < 30; ++i)
                client->Send(CPData_NotifyHitInfo{.WeaponID = CROSSBOW,
                                                  .HitTarget = EHitTarget::Player,
                                                  .VictimPID = fighter->PID,
                                                  .HitPos = {0, 5, 0}});
    };
    hitAll();
    EXPECT_EQ(CountDeaths(battle), 0);
    PassTime(4);
    hitAll();
    EXPECT_EQ(CountDeaths(battle), 3);
}

TEST_F(Cheating, OpponentsCannotInterruptHelpForTeammates) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(5);
    const Battle& battle = *servers->battles.Find(1);
    const ETeam ownTeam = servers->battles.Find(1)->Find(login.PID)->team;
    for (const auto& fighter : battle.fighters)
        if (fighter->team != ownTeam)
            client->Send(
                CPData_NotifyChargingHelpGauge{.RequesterPID = fighter->PID, .HelpGaugeState = EHelpGaugeState::Abort});
    EXPECT_FALSE(client->Last<CPData_NotifyChargingHelpGauage4BS>());
}

TEST_F(Cheating, MatchBeginsWithoutClientThatNeverGetsReady) {
    DirectClient otherLobbyClient(servers->lobby.peers);
    const CPData_LoginAck otherLogin = otherLobbyClient.Login();
    const auto lobbyClient = Enter();
    otherLobbyClient.Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    lobbyClient->Send(CPData_MatchReq{.ArenaID = 101, .MatchMode = EMatchMode::KillMode});
    PassTime(20);
    Battle& battle = *servers->battles.Find(1);
    DirectClient silentClient(servers->battles.peers), client(servers->battles.peers);
    silentClient.Send(CPData_LoginReq4BS{.PID = otherLogin.PID, .AccessKey = otherLogin.AccessKey, .BattleFieldID = 1});
    client.Send(CPData_LoginReq4BS{.PID = login.PID, .AccessKey = login.AccessKey, .BattleFieldID = 1});
    client.Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(100);
    EXPECT_EQ(battle.phase, Battle::EPhase::Loading);
    PassTime(100);
    EXPECT_TRUE(battle.IsFighting());
}

TEST_F(Cheating, VehiclesCannotLeaveTheArena) {
    const auto lobbyClient = Enter();
    const auto client = EnterBattle(*lobbyClient);
    client->Send(CPData_NotifySyncPos{.Pos = {1000, 0, 0}});
    EXPECT_LE(servers->battles.Find(1)->Find(login.PID)->x, 200);
}

}  // namespace
