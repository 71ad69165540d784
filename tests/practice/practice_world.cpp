#include "tests/practice/practice_world.h"

#include "io/settings.h"

PracticeFolders::PracticeFolders() {
    Settings::Use("settings/practice.json");
    top = std::filesystem::temp_directory_path() / ("practice-" + std::to_string(getpid()));
    content = top / "content";
    data = top / "data";
    std::vector<TableProblem> problems;
    const Bytes tables = PackTables(ReadTableSources("assets/tables", "https://127.0.0.1", problems));
    EXPECT_TRUE(Files::Replace(content / "download/7.refs", tables));
    EXPECT_TRUE(Files::Replace(content / "download/8.av", AsBytes("assets")));
    EXPECT_TRUE(Files::Replace(content / "download/9.zip", AsBytes("texts")));
}

TestClient::TestClient(int port, const char* path) {
    static const ProtocolModule s_module = GameProtocols();
    std::string reason;
    EXPECT_TRUE(CProtocolMethodManager::Initialize(&s_module, reason)) << reason;
    m_client.JoinServerHandler = [this] { events += "join "; };
    m_client.LeaveServerHandler = [this] { events += "leave "; };
    m_client.RejectServerHandler = [this] { events += "reject "; };
    m_client.OnlineServerHandler = [this] { events += "online "; };
    m_client.RecvMessageHandler = [this](const CMessage& message) { arrived.push_back(message); };
    m_client.Connect(*Address::Parse("wss://127.0.0.1:" + std::to_string(port) + path));
    EXPECT_TRUE(Run([&] { return m_client.State() == CNetClient::EState::Connected; }));
}

bool TestClient::Run(const std::function<bool()>& done, float seconds) {
    return Intake::RunUntil(
        [&] {
            m_client.Update();
            return done();
        },
        seconds);
}

CPData_LoginAck TestClient::Login(int64_t pid, const std::string& key) {
    return Ask<CPData_LoginAck>(CPData_LoginReq{.PID = pid, .AccessKey = key});
}
