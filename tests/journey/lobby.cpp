// Tests the game's managers, without a screen, against the practice server.
#include "tests/journey/journey.h"

namespace {

// Checks login, server check, purchases, matchmaking and reconnecting through the managers alone.
// The tests send a request or disturb the server and then poll with Until, since answers arrive
// only while the world runs. Handlers are set before the request that they answer, and they write
// into the test's own variables.
TEST_F(Journey, NewPlayerReachesLobby) {
    ASSERT_TRUE(ConnectToLobby());
    const AccountManager& account = AccountManager::Instance();
    EXPECT_GE(account.PID(), Practice::FIRST_PLAYER_PID);
    EXPECT_EQ(account.Gold(), 300);
    EXPECT_EQ(EquipmentManager::Instance().GetListMyEquipment().size(), 7u);
    EXPECT_TRUE(Until([] { return MissionManager::Instance().IsAllLoad(); }));

    QueltoNetwork::Instance().SearchRankingRecord(ERankingType::GoldRush);
    QueltoNetwork::Instance().NonPurchase();
    EXPECT_TRUE(
        Until([] { return RankManager::Instance().IsOnNotifyLeague() && ShopManager::Instance().IsOnNonPurchase(); }));
    EXPECT_TRUE(Until([] {
        const auto latencies = CNetworkManager::Instance().DicRegionLatencyMs();
        // The one region must have been measured: Unknown is what a latency has to be below.
        return latencies.size() == 1 && latencies.begin()->Value < CRegionLatencyInfo::Unknown;
    }));
}

TEST_F(Journey, ServerCheckReportsUpdatesMaintenanceAndFailures) {
    EXPECT_EQ(CheckResourceServer().ErrorCode, EResourceErrorCode::SUCCESS);
    EXPECT_GT(CheckResourceServer().ResourceVersion, 0);
    // Overrides replace single fields of the server's answer and stay for the later checks, which
    // is why the delayed one still expects maintenance.
    server->resourceCheckOverrides["ErrorCode"] = "101";
    server->resourceCheckOverrides["RemainMaintenanceSec"] = "600";
    EXPECT_EQ(CheckResourceServer().ErrorCode, EResourceErrorCode::MAINTENANCE_TIME);
    EXPECT_EQ(CheckResourceServer().RemainMaintenanceSec, 600);
    server->resourceCheckOverrides["MarketURL"] = "https://127.0.0.1/store";
    EXPECT_EQ(CheckResourceServer().MarketURL, "https://127.0.0.1/store");
    server->resourceCheckDelaySeconds = 6;  // as on a slow network
    // The client has to wait out the six seconds. Giving up early would give INVALID, as with the
    // stopped server below.
    EXPECT_EQ(CheckResourceServer().ErrorCode, EResourceErrorCode::MAINTENANCE_TIME);
    server.reset();
    EXPECT_EQ(CheckResourceServer().ErrorCode, EResourceErrorCode::INVALID);
}

TEST_F(Journey, PurchaseReachesStoreAndServer) {
    // The store's outcomes must be set before InAppInit, which already calls the store.
    services->On("store.Initialise").otherwise = Outcome::Success;
    services->On("store.Buy").otherwise = Outcome::Success;
    ASSERT_TRUE(ConnectToLobby());
    ShopManager::Instance().InAppInit();
    // Counts over the whole test, so the purchase has to raise it from 1 to 2.
    const auto countConsumed = [&] { return std::ranges::count(services->calls, "store.Consume cash_500"); };
    ASSERT_TRUE(Until([&] { return countConsumed() == 1; }));  // InAppInit consumes all products, bought or not
    ShopManager::Instance().Buy(1002, EShopType::Cash);
    EXPECT_TRUE(Until([] { return AccountManager::Instance().Cash() == 530; }));
    EXPECT_TRUE(Until([&] { return countConsumed() == 2; }));
}

TEST_F(Journey, MatchLeadsToBattleServerAndBack) {
    ASSERT_TRUE(ConnectToLobby());
    QueltoNetwork& network = QueltoNetwork::Instance();
    size_t playerCount = 0;
    bool isMatchReady = false, hasMatchBegun = false;
    // Set before MatchReq, so that no notification can arrive unheard.
    network.OnNotifyJoinedBattlePlayerInfo.Set({nullptr, [&](const CPData_NotifyJoinedBattlePlayerInfo& data) {
                                                    playerCount = data.JoinedBattlePlayerInfos.size();
                                                }});
    network.OnNotifyReadyToStartBattleField.Set({nullptr, [&] { isMatchReady = true; }});
    network.OnNotifyStartBattleFieldInfo.Set(
        {nullptr, [&](const CPData_NotifyStartBattleFieldInfo&) { hasMatchBegun = true; }});
    network.MatchReq(101);
    ASSERT_TRUE(Until([&] { return isMatchReady; }));
    EXPECT_EQ(playerCount, 6u);
    EXPECT_EQ(network.ServerType(), EServerType::Battle);
    network.NotifyClientPosInfo(EClientPos::BattleIntro);
    network.CompleteReadyToStartReq();
    EXPECT_TRUE(Until([&] { return hasMatchBegun; }));

    // The same steps as in BattleEnd::ReturnMain.
    ShopManager::Instance().ClearUnlockOffer();
    AccountManager::Instance().LoadLobbyServer();
    EXPECT_TRUE(ConnectToLobby());
}

TEST_F(Journey, OutagesBetweenTwoServersOnlyDelayTheChange) {
    ASSERT_TRUE(ConnectToLobby());
    QueltoNetwork& network = QueltoNetwork::Instance();
    bool isMatchReady = false;
    network.OnNotifyReadyToStartBattleField.Set({nullptr, [&] { isMatchReady = true; }});
    const auto loseConnection = [&] {
        return Until([&] {
            // Cuts again at each poll until the client notices. A single cut could fall between
            // the old connection and the new one and hit nothing.
            server->CutConnections();
            return !network.IsOnline();
        });
    };
    network.MatchReq(101);
    // The server type changes before the match is ready, so the cut falls in the middle of the
    // move to the battle server.
    ASSERT_TRUE(Until([&] { return network.ServerType() == EServerType::Battle; }));
    ASSERT_TRUE(loseConnection());
    EXPECT_TRUE(Until([&] { return isMatchReady; }));

    AccountManager::Instance().LoadLobbyServer();
    CNetworkManager::Instance().Connect(EServerType::Lobby, CheckResourceServer().ServerURI);
    ASSERT_TRUE(loseConnection());
    EXPECT_TRUE(Until([] { return AccountManager::Instance().IsLoggedIn(); }));
    // Neither outage may have raised the popup that a lost battle server leads to.
    EXPECT_FALSE(network.IsLeaverPopUp());
}

TEST_F(Journey, BattleServerThatIsDownLeadsToANotice) {
    ASSERT_TRUE(ConnectToLobby());
    QueltoNetwork& network = QueltoNetwork::Instance();
    network.MatchReq(101);
    ASSERT_TRUE(Until([&] { return network.ServerType() == EServerType::Battle; }));
    server.reset();
    std::atomic<double> passedSeconds = 0;  // faster than real time
    // The clock starts at the present time and then moves only with passedSeconds. Each poll adds
    // 0.1 seconds, so 40 seconds take about 400 polls.
    DateTime::SetClock([&, begin = DateTime::SteadyNow()] { return begin + TimeSpan::OfSeconds(passedSeconds); });
    EXPECT_TRUE(Until([&] {
        passedSeconds += 0.1;
        return network.IsLeaverPopUp();
    }));
    // The clock refers to a local variable, so it must be put back before the test ends.
    DateTime::SetClock({});
    // Anything from 30 to 50 seconds passes.
    EXPECT_NEAR(passedSeconds, 40, 10) << "the client must neither give up early nor wait for ever";
}

TEST_F(Journey, ClientReconnectsToRestartedServer) {
    ASSERT_TRUE(ConnectToLobby());
    server.reset();
    ASSERT_TRUE(Until([] { return !QueltoNetwork::Instance().IsOnline(); }));
    StartServer();
    ASSERT_TRUE(Until([] { return QueltoNetwork::Instance().IsOnline(); }));

    bool isConfigSaved = false;
    QueltoNetwork& network = QueltoNetwork::Instance();
    network.OnUpdateConfigAck.Add(
        nullptr, [&](const CPData_UpdateConfigAck& data) { isConfigSaved = data.Result == EErrorCode::SUCCESS; });
    // Being online isn't proof enough, so a request must also get its answer over the new
    // connection.
    network.UpdateConfig(EPlayerConfig::OnPush, true);
    EXPECT_TRUE(Until([&] { return isConfigSaved; }));
}

TEST_F(Journey, ClientReconnectsAfterACutConnection) {
    ASSERT_TRUE(ConnectToLobby());
    server->CutConnections();
    // The loss has to be seen first. Otherwise the next check could pass on the old connection.
    EXPECT_TRUE(Until([] { return !QueltoNetwork::Instance().IsOnline(); }));
    EXPECT_TRUE(Until([] { return QueltoNetwork::Instance().IsOnline(); }));
}

}  // namespace
