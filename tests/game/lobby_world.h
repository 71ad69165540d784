// A player's device with the game on it, and the server's end of its connection in the test's hand: no window, no
// network, an own clock. Things fall, effects end and sounds are played, though nobody sees or hears them.
//
//     LobbyWorld world;
//     world.LogIn();
//     world.Deliver(CPData_NotifyMoneyInfo{.Gold = 100});
//     world.Run(1);
//     EXPECT_EQ(world.Take<CPData_MatchReq>().size(), 1u);
//
// The records stand in game/net/protocol/lobby_messages.h and battle_messages.h: a test includes those that it tells.
#pragma once
#include <gtest/gtest.h>

#include <deque>

#include "game/net/engine/net_client.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/settings.h"
#include "services/local.h"
#include "tests/platform/scratch.h"
#include "world/world.h"

// A connection without a wire.
class HeldLine : public INetClient {
public:
    explicit HeldLine(const DateTime& clock) : now(clock) {}
    std::deque<CMessage> sent;
    const DateTime& now;
    EState state = EState::None;
    Bytes key = Bytes(32, 7);  // may be that of a peer at the other end

    EPeerID PeerID() const override { return {}; }
    const std::string& SessionID() const override { return m_none; }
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
    void SendProtocol(IProtocolData record) override { sent.emplace_back(record, key); }
    void SendProtocol(EProtocolID id) override { sent.emplace_back(id); }

private:
    std::string m_none;
};

class LobbyWorld {
public:
    LobbyWorld();
    ~LobbyWorld();
    LobbyWorld(const LobbyWorld&) = delete;

    void Restart();  // the program ends without a word, and starts again on the same device

    // Clock, services and whatever else comes from outside move with every frame, also with those of a finger.
    void Run(float seconds);
    void Step() { world->Step(FRAME); }

    // -- the server's side
    template <class Record>
    void Deliver(const Record& record) {
        Deliver(CMessage(record, line->key));
    }
    void Deliver(EProtocolID id) { Deliver(CMessage(id)); }  // a message without a record
    void Deliver(const CMessage& message) { line->RecvMessageHandler(message); }
    template <class Record>
    std::vector<Record> Take() {  // the requests of this kind since the last time
        std::vector<Record> found;
        std::erase_if(line->sent, [&](const CMessage& one) {
            if (one.ProtocolID() != Record::DeclaredID) return false;
            found.push_back(one.ToProtocolData<Record>(line->key).value_or(Record{}));
            return true;
        });
        return found;
    }
    int Take(EProtocolID id);

    void Connect(EServerType server);
    void LoseSession();  // after an outage the server has forgotten the player
    void DeliverLogin(int64_t pid = 7, const std::string& country = "DE");
    // The answer and the first eight notices, as operations: their order is the server's business.
    std::vector<std::function<void()>> Arrivals(int64_t pid = 7, int32_t arenaID = 101);
    void LogIn(int64_t pid = 7);  // a player who has seen a battle

    // Changes a setting of the tables. The next world begins with the game's own again.
    using Setting =
        NORQ::ReferenceTable::SettingKey<NORQ::ReferenceTable::WHOLE_SETTINGS, NORQ::ReferenceTable::NUMBER_SETTINGS,
                                         NORQ::ReferenceTable::TEXT_SETTINGS>;
    static void Configure(Setting key, const std::string& value);

    Scratch device;
    DateTime now = DateTime::Of(2026, 6, 1, 12);  // the server's and the device's
    LocalServices* services = nullptr;
    HeldLine* line = nullptr;
    std::unique_ptr<World> world;
    std::vector<std::string> log;
    static constexpr float FRAME = 1 / 60.f;

private:
    void Begin();
    void End();
};
