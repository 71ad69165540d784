/*
 * Builds and tears down the game around a test and supplies the server's half of the conversation.
 * Begin sets up log, settings, tables, texts and services before it creates the world, then hands
 * the test's connection to CNetworkManager; End undoes this for the next start. Messages in both
 * directions pass through `line`, which CNetworkManager owns and this class only points to. Time
 * stands still between steps, because `now` advances only when the world draws.
 */
#include "tests/game/lobby_world.h"
#include "tests/game/items.h"

#include <cstdlib>

#include "audio/audio.h"
#include "core/log.h"
#include "core/pending.h"
#include "game/connection/network_manager.h"
#include "game/content/client_version.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "io/settings.h"
#include "physics/physics.h"
#include "render/render.h"
#include "services/services.h"
#include "tests/game/game_tables.h"
#include "tests/game/lobby_state.h"
#include "tests/game/recorded_tables.h"
#include "ui/texts.h"

LobbyWorld::LobbyWorld() {
    DateTime::SetClock([this] { return now; });
    Begin();
}
// End runs while the clock still reads `now`. The clock is replaced afterwards because its
// function captures this object.
LobbyWorld::~LobbyWorld() {
    End();
    DateTime::SetClock({});
}

void LobbyWorld::Restart() {
    // A copy, because Begin makes new services and `services` then points to those.
    const std::vector<OutcomeScript> scripts = services->scripts;
    End();
    DataFolders::Use(DataFolders::Get().content, device.folder);  // so that preferences are read from the disk again
    Begin();
    services->scripts = scripts;
}

// Also runs on Restart, so it must set up everything that End has dropped. `now`, `log` and the
// device folder carry over.
void LobbyWorld::Begin() {
    OnLog.Set(nullptr, [this](const LogEntry& entry) { log.push_back(entry.text); });
    Settings::Use("settings/practice.json");
    // Built once per process and reused by later worlds. Recorded tables take precedence if they
    // are in use.
    static const Bytes gameTables = GameTables();
    UseTables(RecordedTables::IsInUse() ? RecordedTables::Pack(device.folder) : gameTables);
    ASSERT_EQ(Texts::ImportCsv(ToText(Files::Read("assets/texts/terms.csv").value())), "");
    if (const char* language = std::getenv("LOOK_LANGUAGE")) (void)Texts::SetLanguage(language);
    services = &Services::UseNewLocalServices();
    services->On("store.Initialise");
    services->On("store.Buy");
    world = std::make_unique<World>();
    world->OnInput.Add(nullptr, [](float) { MainThreadQueue::Run(); });
    // A step of 0 seconds leaves the time unchanged.
    world->OnDraw.Add(nullptr, [this](float seconds) { now = now + TimeSpan::OfSeconds(seconds); });
    Physics::Attach(*world);
    Render::Attach(*world);
    Audio::Attach(*world);
    auto connection = std::make_unique<TestConnection>(now);
    // Taken before the move, which leaves `connection` null.
    line = connection.get();
    CNetworkManager::Instance().UseClient(std::move(connection));
    ClientVersion::Initialize();
    QueltoNetwork::Instance().Init();
}
// The world goes before the managers are reset. The log handler goes last, so messages logged
// during the teardown are still recorded.
void LobbyWorld::End() {
    world.reset();
    ResetLobby();
    OnLog.Clear();
}

void LobbyWorld::Run(float seconds) {
    // Rounds up to whole frames: Run(0.02f) makes two steps, at 0 and 0.0167 elapsed, and Run(0)
    // makes none.
    for (float elapsed = 0; elapsed < seconds; elapsed += FRAME) Step();
}

// -- the server's side

int LobbyWorld::Take(EProtocolID id) {
    return int(std::erase_if(line->sentMessages, [=](const CMessage& message) { return message.ProtocolID() == id; }));
}

// TestConnection ignores the address and just reports that it is connected.
void LobbyWorld::Connect(EServerType server) { CNetworkManager::Instance().Connect(server, "ws://127.0.0.1:1"); }
void LobbyWorld::LoseSession() {
    // Joining, unlike coming back online, stands for a new session.
    line->OfflineServerHandler();
    line->JoinServerHandler();
}
void LobbyWorld::DeliverLogin(int64_t pid, const std::string& country) {
    Deliver(CPData_LoginAck{.PID = pid, .AccessKey = "key" + std::to_string(pid), .CountryCode = country});
}
// The functions capture this world, so they must not outlive it. `pid` and `arenaID` are copied.
std::vector<std::function<void()>> LobbyWorld::LoginMessages(int64_t pid, int32_t arenaID) {
    return {[=, this] { DeliverLogin(pid); },
            [this] { Deliver(CPData_NotifyEquipInfo{.Equips = {{.ID = CROSSBOW, .Type = EEquipType::Weapon}}}); },
            [this] { Deliver(CPData_NotifyRouletteInfo{}); },
            [this] { Deliver(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 50}); },
            [this] {
                Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = {{.Slot = 1}, {.Slot = 2}}});
            },
            [=, this] {
                // The one battle played is what makes this a returning player.
                Deliver(CPData_NotifyArenaRecordInfo{.MaxUnlockArenaID = arenaID,
                                                     .ArenaRecordInfos = {{.ArenaID = arenaID, .PlayCnt = 1}}});
            },
            [this] { Deliver(CPData_NotifyUnlockOfferInfo{}); },
            [this] { Deliver(CPData_NotifyTrophyCollectRewardInfo{}); },
            [this] { Deliver(CPData_NotifyTrophyCollectInfo{}); }};
}
void LobbyWorld::LogIn(int64_t pid) {
    Connect(EServerType::Lobby);
    for (const auto& deliver : LoginMessages(pid)) deliver();
}

void LobbyWorld::Configure(AnySettingKey key, const std::string& value) {
    MutableRow(DataManager::GetRefCommonconfig(key)).ConfigValue = value;
}
