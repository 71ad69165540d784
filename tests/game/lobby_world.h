// Runs the game on a simulated device, without window or network. Game time passes when the test steps the world. The
// test plays the server: it delivers messages and takes requests. Physics, effects and sounds run as usual.
//
//     LobbyWorld world;
//     world.LogIn();
//     world.Deliver(CPData_NotifyMoneyInfo{.Gold = 100});
//     QueltoNetwork::Instance().MatchReq(101);
//     EXPECT_EQ(world.Take<CPData_MatchReq>().size(), 1u);
//
// The messages are in game/net/protocol/lobby_messages.h and battle_messages.h: include what your test uses.
#pragma once
#include <gtest/gtest.h>

#include <deque>

#include "game/net/engine/net_client.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/settings.h"
#include "services/local.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

// A connection without a network. Keeps the sent messages for the test.
class TestConnection : public INetClient {
public:
    explicit TestConnection(const DateTime& clock) : now(clock) {}
    std::deque<CMessage> sentMessages;
    const DateTime& now;
    EState state = EState::None;
    Bytes key = Bytes(32, 7);  // LocalConnection replaces it with its peer's key

    EPeerID PeerID() const override { return {}; }
    const std::string& SessionID() const override { return m_emptySessionID; }
    std::string RemoteIP() const override { return {}; }
    int32_t RemotePort() const override { return 0; }
    EState State() const override { return state; }
    int32_t LastLatencyMs() const override { return 0; }
    int32_t AvgLatencyMs() override { return 0; }
    int32_t LatencyStddevMs() const override { return 0; }
    int32_t PingIntervalSec() const override { return 0; }
    bool EnablePingTimer() const override { return false; }
    DateTime LastSendPingTime() const override { return {}; }
    DateTime ServerTime() override { return now; }
    bool EnableBulkSend() const override { return false; }
    int32_t MaxProtocolLength() const override { return 8192; }
    const Bytes& CryptoSharedKey() const override { return key; }
    void Connect(const Address&) override { state = EState::Connected; }
    void Update() override {}
    void ForcedReConnect() override {}
    void Close(AtOnce) override { state = EState::Closed; }
    void SendPing() override {}
    void SendProtocol(IProtocolData record) override { sentMessages.emplace_back(record, key); }
    void SendProtocol(EProtocolID id) override { sentMessages.emplace_back(id); }

private:
    std::string m_emptySessionID;
};

class LobbyWorld {
public:
    LobbyWorld();
    ~LobbyWorld();
    LobbyWorld(const LobbyWorld&) = delete;

    void Restart();  // ends the program and starts it again on the same device

    // Steps the world for this long. Each step also advances `now` and runs the main-thread queue.
    void Run(float seconds);
    void Step() { world->Step(FRAME); }

    // -- the server's side
    template <class Record>
    void Deliver(const Record& record) {
        Deliver(CMessage(record, line->key));
    }
    void Deliver(EProtocolID id) { Deliver(CMessage(id)); }  // delivers a message without a record
    void Deliver(const CMessage& message) { line->RecvMessageHandler(message); }
    template <class Record>
    std::vector<Record> Take() {  // returns and removes the sent requests of this type
        std::vector<Record> requests;
        std::erase_if(line->sentMessages, [&](const CMessage& message) {
            if (message.ProtocolID() != Record::DeclaredID) return false;
            requests.push_back(message.ToProtocolData<Record>(line->key).value_or(Record{}));
            return true;
        });
        return requests;
    }
    int Take(EProtocolID id);  // removes the sent messages with this ID and returns their number

    void Connect(EServerType server);
    void LoseSession();  // simulates an outage after which the server has forgotten the player
    void DeliverLogin(int64_t pid = 7, const std::string& country = "DE");
    // Functions that deliver the login's answer and the notifications after it. Tests may call them in any order.
    std::vector<std::function<void()>> LoginMessages(int64_t pid = 7, int32_t arenaID = 101);
    void LogIn(int64_t pid = 7);  // logs in a player who has played a battle

    // Changes a setting of the tables until Restart or the next LobbyWorld.
    using AnySettingKey =
        NORQ::ReferenceTable::SettingKey<NORQ::ReferenceTable::INT_SETTINGS, NORQ::ReferenceTable::FLOAT_SETTINGS,
                                         NORQ::ReferenceTable::TEXT_SETTINGS>;
    static void Configure(AnySettingKey key, const std::string& value);

    TemporaryDataFolder device;
    DateTime now = DateTime::Of(2026, 6, 1, 12);  // time on server and device
    LocalServices* services = nullptr;
    TestConnection* line = nullptr;
    std::unique_ptr<World> world;
    std::vector<std::string> log;
    static constexpr float FRAME = 1 / 60.f;

private:
    void Begin();
    void End();
};
