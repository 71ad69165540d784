// The server connection: changes between servers, logins and errors.
#include "game/connection/network_manager.h"
#include "core/flag.h"

#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "tests/game/lobby_world.h"

namespace {

// Drives the connection manager through server changes and failures, with a simulated lobby in
// place of real servers. Messages enter through world.Deliver, the manager reacts by sending
// requests or changing its server type, and world.Take collects what was sent. Exceptions end up
// in the fixture's error list, which the tests compare afterwards. The manager is a process-wide
// instance, so whatever a test sets on it has to be valid for as long as it can still be called.
class ServerConnection : public testing::Test {
protected:
    ServerConnection() {
        manager.ExceptionHandler = [this](const std::exception& failure) { errors.push_back(failure.what()); };
    }
    // The manager outlives the fixture and its handler captures this, so a failure reported after
    // the test would otherwise write to a destroyed vector.
    ~ServerConnection() override { manager.ExceptionHandler = {}; }
    // A real connection calls JoinServerHandler itself.
    void Connect(EServerType server) {
        world.Connect(server);
        world.line->JoinServerHandler();
    }

    LobbyWorld world;
    CNetworkManager& manager = CNetworkManager::Instance();
    std::vector<std::string> errors;
};

TEST_F(ServerConnection, ChangesToTheBattleServerAndBack) {
    Connect(EServerType::Lobby);
    EXPECT_EQ(world.Take<CPData_LoginReq>().size(), 1u);
    // Room and address are filled in here to prove that a failed match is ignored as a whole: the
    // server type and the battle field ID must both stay as they were.
    world.Deliver(CPData_MatchAck{.Result = EErrorCode::DATABASE_ERROR, .RoomID = 5, .BattleServerUrl = "wss://a"});
    EXPECT_EQ(manager.ConnectedServerType(), EServerType::Lobby);
    EXPECT_EQ(manager.BattleFieldID(), 0);

    world.Deliver(CPData_MatchAck{.RoomID = 77, .BattleServerUrl = "wss://127.0.0.1:2/battle"});
    EXPECT_EQ(manager.ConnectedServerType(), EServerType::Battle);
    // The manager itself has opened the battle connection, so only the join is simulated here. It
    // triggers the battle login, which carries room 77 from the match answer.
    world.line->JoinServerHandler();
    const auto loginRequests = world.Take<CPData_LoginReq4BS>();
    ASSERT_EQ(loginRequests.size(), 1u);
    EXPECT_EQ(loginRequests[0].BattleFieldID, 77);

    Connect(EServerType::Lobby);
    EXPECT_EQ(world.Take<CPData_LoginReq>().size(), 1u);
    // Going back to the lobby must also forget room 77.
    EXPECT_EQ(manager.BattleFieldID(), 0);
    EXPECT_TRUE(errors.empty());
}

TEST_F(ServerConnection, StaysInTheLobbyWhenTheBattleAddressIsInvalid) {
    Connect(EServerType::Lobby);
    world.Deliver(CPData_MatchAck{.RoomID = 77, .BattleServerUrl = "nowhere"});
    EXPECT_EQ(world.line->state, INetClient::EState::Connected);
    EXPECT_EQ(manager.ConnectedServerType(), EServerType::Lobby);
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(errors[0].starts_with("An occurred exception: ")) << errors[0];
}

TEST_F(ServerConnection, DeliversMessagesAfterAHandlerFailed) {
    Connect(EServerType::Lobby);
    int receivedCount = 0;
    manager.NotifyPuInfoEvent = {nullptr, [&](const CPData_NotifyPuInfo&) {
                                     // Only the first delivery throws. A count of 2 therefore
                                     // shows that the handler stays registered after its failure.
                                     if (++receivedCount == 1) throw std::runtime_error("no room");
                                 }};
    manager.LoginAckEvent = {nullptr, [](const CPData_LoginAck&) { throw std::runtime_error("no player"); }};
    world.Deliver(CPData_NotifyPuInfo{});
    world.Deliver(CPData_NotifyPuInfo{});
    EXPECT_EQ(receivedCount, 2);
    world.Deliver(CPData_LoginAck{.DicRegionLatencyURL = {{"EU", "https://127.0.0.1:1/"}}});
    EXPECT_TRUE(manager.DicRegionLatencyMs().empty());
    // The two failures arrive in different forms: the first is wrapped in a prefix and a line
    // break, whereas the one from the login answer is passed on unchanged.
    EXPECT_EQ(errors, (std::vector<std::string>{"An occurred exception: no room\r\n", "no player"}));
}

TEST_F(ServerConnection, NeedsAValidAddressAndStoreType) {
    const struct {
        const char* address;
        EStoreType store;
        const char* error;  // empty on success
    } cases[] = {{"HTTPS://127.0.0.1/check", EStoreType::AOS, ""},
                 {"", EStoreType::AOS, "Invalid resourceServerURL"},
                 {"ftp://127.0.0.1", EStoreType::AOS, "Invalid resourceServerURL - ftp://127.0.0.1"},
                 {"https://127.0.0.1", EStoreType::None, "Not Exist VersionClass : None"}};
    for (const auto& test : cases) {
        errors.clear();
        // An empty error text begins with the terminating zero, so !*test.error is true exactly
        // for the cases that should succeed.
        EXPECT_EQ(manager.Initialize(test.address, test.store), !*test.error) << test.address;
        EXPECT_EQ(errors, *test.error ? std::vector<std::string>{test.error} : std::vector<std::string>());
    }
}

TEST_F(ServerConnection, AcceptsCallsAfterDispose) {
    Connect(EServerType::Lobby);
    manager.Dispose();
    manager.Dispose();
    manager.Update();
    manager.Close(AT_ONCE);
    EXPECT_FALSE(manager.SendProtocol(C2LSProtocol::NonPurchaseReq));
    EXPECT_EQ(manager.LastLatencyMs() + manager.AvgLatencyMs(), 0);
    // Exact equality works only if the clock stands still between the two calls.
    EXPECT_EQ(manager.ServerTime(), DateTime::UtcNow());
    EXPECT_THROW(manager.Connect("wss://127.0.0.1:1"), std::runtime_error);
}

}  // namespace
