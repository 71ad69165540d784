/*
 * Runs a practice server and its clients within one test process, over real connections.
 * PracticeWorld fills the download folder, starts the server and applies its client settings.
 * Enter then gives a test a logged-in client and can change the saved account first. TestClient
 * records messages and connection events for the tests to examine, and its Run must be called for
 * the connection to be updated while a test waits.
 */
#include "tests/practice/practice_world.h"

#include "io/settings.h"
#include "tests/game/game_tables.h"

// -- test client

TestClient::TestClient(int port, const std::string& path) {
    static const ProtocolModule s_module = GameProtocols();
    std::string reason;
    EXPECT_TRUE(CProtocolMethodManager::Initialize(&s_module, reason)) << reason;
    net.JoinServerHandler = [this] { netEvents += "join "; };
    net.LeaveServerHandler = [this] { netEvents += "leave "; };
    net.RejectServerHandler = [this] { netEvents += "reject "; };
    net.OnlineServerHandler = [this] { netEvents += "online "; };
    net.RecvMessageHandler = [this](const CMessage& message) { messages.push_back(message); };
    const Address address = *Address::Parse("wss://127.0.0.1:" + std::to_string(port) + path);
    net.Connect(address);
    EXPECT_TRUE(Run([&] {
        if (net.State() == CNetClient::EState::Closed) net.Connect(address);  // the server was too busy to answer
        return net.State() == CNetClient::EState::Connected;
    }));
}

bool TestClient::Run(const std::function<bool()>& isDone, float seconds) {
    return MainThreadQueue::RunUntil(
        [&] {
            net.Update();
            // The clock of Match reads this flag to decide whether time must be slow. The clients
            // share it, so it describes the one that ran last.
            isConnecting = net.State() != CNetClient::EState::Connected;
            return isDone();
        },
        seconds);
}

CPData_LoginAck TestClient::Login(int64_t pid, const std::string& key) {
    return Ask<CPData_LoginAck>(CPData_LoginReq{.PID = pid, .AccessKey = key});
}

// -- practice server

PracticeWorld::PracticeWorld() {
    Settings::Use("settings/practice.json");
    static const Bytes s_tables = GameTables();
    EXPECT_TRUE(Files::Replace(content / "download/7.refs", s_tables));
    EXPECT_TRUE(Files::Replace(content / "download/8.av", AsBytes("assets")));
    EXPECT_TRUE(Files::Replace(content / "download/9.zip", AsBytes("texts")));
    Restart();
}

void PracticeWorld::Restart() {
    // The old server must be gone before the new one opens the same data folder.
    server.reset();
    server = std::make_unique<PracticeServer>(data, content);
    Settings::Override(server->ClientSettings());
}

HttpResponse PracticeWorld::Get(const std::string& path) {
    return Http::Call({.address = "https://127.0.0.1:" + std::to_string(server->Port()) + path, .timeoutSeconds = 60});
}

TestClient& PracticeWorld::Enter(const std::function<void(Practice::Account&)>& prepare) {
    // Without a current client, a temporary one logs in to create an account. Otherwise the
    // account of the last login is entered again.
    if (!client) login = TestClient(server->Port()).Login();
    client.reset();
    if (prepare) {
        // The server is stopped while the accounts are edited, since it could overwrite the change
        // with its own data. The inner block closes the file before the restarted server reads it.
        server.reset();
        {
            Practice::Accounts accounts(data / "accounts.db");
            prepare(*accounts.Find(login.PID));
        }
        Restart();
    }
    client = std::make_unique<TestClient>(server->Port());
    EXPECT_EQ(client->Login(login.PID, login.AccessKey).ErrorCode, EErrorCode::SUCCESS);
    EXPECT_TRUE(client->Take<CPData_NotifyPuInfo>());  // arrives after the account's other records
    return *client;
}
