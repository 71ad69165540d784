// A player's device with the game on it, and the server's end of its connection in the test's hand: no window, no
// network, an own clock.
//
//     LobbyWorld world;
//     world.LogIn();
//     world.Tell(CPData_NotifyMoneyInfo{.Gold = 100});
//     world.Run(1);
//     EXPECT_EQ(world.Take<CPData_MatchReq>().size(), 1u);
#pragma once
#include <gtest/gtest.h>

#include <deque>

#include "core/log.h"
#include "core/pending.h"
#include "game/content/client_version.h"
#include "game/foundation/mono_singleton.h"
#include "game/lobby/state/shop_manager.h"
#include "game/net/client/network_manager.h"
#include "game/net/quelto_network.h"
#include "game/refdata/rows.h"
#include "io/settings.h"
#include "services/local.h"
#include "services/services.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby_state.h"
#include "tests/platform/scratch.h"
#include "ui/texts.h"
#include "world/world.h"

// A connection without a wire.
class HeldLine : public INetClient {
public:
    explicit HeldLine(const DateTime& clock) : now(clock) {}
    std::deque<CMessage> sent;
    const DateTime& now;
    EState state = EState::None;
    const Bytes key = Bytes(32, 7);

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
    void Close(bool) override { state = EState::Closed; }
    void SendPing() override {}
    void SendProtocol(IProtocolData record) override { sent.emplace_back(record, key); }
    void SendProtocol(EProtocolID id) override { sent.emplace_back(id); }

private:
    std::string m_none;
};

class LobbyWorld {
public:
    LobbyWorld() {
        DateTime::SetClock([this] { return now; });
        Begin();
    }
    ~LobbyWorld() {
        End();
        DateTime::SetClock({});
    }
    LobbyWorld(const LobbyWorld&) = delete;

    // The program ends without a word, and starts again on the same device.
    void Restart() {
        const std::vector<Script> scripts = services->scripts;
        End();
        Begin();
        services->scripts = scripts;
    }

    void Run(float seconds) {
        for (float passed = 0; passed < seconds; passed += FRAME) Step();
    }
    void Step() {
        Intake::Run();
        world->Step(FRAME);
        now = now + Span::OfSeconds(FRAME);
    }

    // -- the server's side
    template <class Record>
    void Tell(const Record& record) {
        line->RecvMessageHandler(CMessage(record, line->key));
    }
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
    int Take(EProtocolID id) {
        return int(std::erase_if(line->sent, [=](const CMessage& one) { return one.ProtocolID() == id; }));
    }

    void Connect(EServerType server) { CNetworkManager::Instance().Connect(server, "ws://127.0.0.1:1"); }
    void TellLogin(int64_t pid = 7, const std::string& country = "DE") {
        Tell(CPData_LoginAck{.PID = pid, .AccessKey = "key" + std::to_string(pid), .CountryCode = country});
    }
    // The answer and the first eight notices, as operations: their order is the server's business.
    std::vector<std::function<void()>> Arrivals(int64_t pid = 7, int32_t arenaID = 101) {
        return {[=, this] { TellLogin(pid); },
                [this] { Tell(CPData_NotifyEquipInfo{.Equips = {{.ID = 1000000, .Type = EEquipType::Weapon}}}); },
                [this] { Tell(CPData_NotifyRouletteInfo{}); },
                [this] { Tell(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 50}); },
                [this] {
                    Tell(CPData_NotifyWinChestInfo{.WinChestInfos = {{.Slot = 1}, {.Slot = 2}}});
                },
                [=, this] {
                    Tell(CPData_NotifyArenaRecordInfo{.MaxUnlockArenaID = arenaID,
                                                      .ArenaRecordInfos = {{.ArenaID = arenaID}}});
                },
                [this] { Tell(CPData_NotifyUnlockOfferInfo{}); },
                [this] { Tell(CPData_NotifyTrophyCollectRewardInfo{}); },
                [this] { Tell(CPData_NotifyTrophyCollectInfo{}); }};
    }
    void LogIn(int64_t pid = 7) {
        Connect(EServerType::Lobby);
        for (const auto& arrive : Arrivals(pid)) arrive();
    }

    // Changes a setting of the tables. The next world begins with the game's own again.
    static void Configure(std::string_view key, const std::string& value) {
        const_cast<CRefCommonconfig*>(DataManager::GetRefCommonconfig(key))->ConfigValue = value;
    }

    Scratch device;
    DateTime now = DateTime::Of(2026, 6, 1, 12);  // the server's and the device's
    LocalServices* services = nullptr;
    HeldLine* line = nullptr;
    std::unique_ptr<World> world;
    std::vector<std::string> log;

private:
    static constexpr float FRAME = 1 / 60.f;

    void Begin() {
        OnLog.Set(nullptr, [this](const LogEntry& entry) { log.push_back(entry.text); });
        Settings::Use("settings/practice.json");
        static const Bytes tables = GameTables();
        UseTables(tables);
        ASSERT_EQ(Texts::ImportCsv(ToText(Files::Read("assets/texts/terms.csv").value())), "");
        services = &Services::UseLocal();
        services->On("store.Initialise");
        services->On("store.Buy");
        world = std::make_unique<World>();
        auto held = std::make_unique<HeldLine>(now);
        line = held.get();
        CNetworkManager::Instance().Use(std::move(held));
        ClientVersion::Initialize();
        QueltoNetwork::Instance().Init();
    }
    void End() {
        world.reset();
        ForgetLobby();
        OnLog.Clear();
    }
};
