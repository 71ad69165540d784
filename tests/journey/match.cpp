// The team's pulse: by taps alone from the home screen through the search, a fight and its result back home. Client and
// practice servers stand at the two ends of a held line: no socket, no waiting, one clock.
#include <filesystem>

#include "game/battle/game_manager.h"
#include "game/battle/phase_manager.h"
#include "game/battle/player/network_player.h"
#include "game/content/asset_manager.h"
#include "game/lobby/state/account_manager.h"
#include "game/net/client/network_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/ui/battle/panel_ingame_result.h"
#include "game/ui/lobby/economy/chests/panel_open_chest.h"
#include "game/ui/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "practice/battle/battle_server.h"
#include "practice/lobby/lobby.h"
#include "practice/lobby/rules.h"
#include "tests/game/models.h"
#include "tests/game/ui/lobby/home/home_world.h"
#include "world/screen.h"

namespace {

// The servers of one machine, without their sockets.
struct Servers {
    explicit Servers(const Path& folder) : accounts(folder / "accounts.json"), lobby(accounts), battles(accounts) {
        lobby.addresses = {"ws://127.0.0.1/lobby", "ws://127.0.0.1/battle", ""};
        battles.lobbyAddress = lobby.addresses.lobby;
        lobby.OpenRoom = [this](const std::vector<Practice::Account*>& players, int32_t arena, EMatchMode mode) {
            return battles.OpenRoom(players, arena, mode);
        };
    }
    void Update() {
        lobby.Update();
        battles.Update();
        accounts.Update();
    }
    Practice::Accounts accounts;
    Practice::Lobby lobby;
    Practice::BattleServer battles;
};

class ServedLine : public HeldLine {
public:
    ServedLine(const DateTime& clock, Servers& all) : HeldLine(clock), m_servers(all) {}
    ~ServedLine() override { Close(true); }

    void Connect(const Address& uri) override {
        m_server = uri.path == "/battle" ? &m_servers.battles.peers : &m_servers.lobby.peers;
        m_peer = &m_server->Join([this](const CMessage& message) { m_arrived.push_back(message); });
        key = m_peer->CryptoSharedKey();
        HeldLine::Connect(uri);
        m_isNew = true;
    }
    void Update() override {
        m_servers.Update();
        if (std::exchange(m_isNew, false)) JoinServerHandler();
        while (!m_arrived.empty()) {
            const CMessage message = m_arrived.front();
            m_arrived.pop_front();  // first: the message may lead to another server, and this line forgets the rest
            RecvMessageHandler(message);
        }
    }
    void Close(bool isImmediately) override {
        if (m_peer) std::exchange(m_peer, nullptr)->Close();
        m_arrived.clear();
        HeldLine::Close(isImmediately);
    }
    void SendProtocol(IProtocolData record) override { Send(CMessage(record, key)); }
    void SendProtocol(EProtocolID id) override { Send(CMessage(id)); }

private:
    void Send(const CMessage& message) {
        if (m_peer) m_server->Receive(*m_peer, message);
    }
    Servers& m_servers;
    CPeerServer* m_server = nullptr;
    CPeer* m_peer = nullptr;
    std::deque<CMessage> m_arrived;
    bool m_isNew = false;
};

class Match : public testing::Test {
protected:
    Match() {
        home.ShipBundles();
        CNetworkManager::Instance().Use(std::make_unique<ServedLine>(home.now, servers));
        const_cast<CRefArena*>(DataManager::GetRefArena(101))->PlayingTime = 25;
        Practice::Account& account = servers.accounts.Create("DE");
        Practice::FillNewAccount(account);
        account.Record(101).PlayCnt = 1;
        AccountManager::Instance().Save(account.PID, Practice::Accounts::AddKey(account));
    }
    ~Match() override { CNetworkManager::Instance().Dispose(); }

    // Time stands still while models come.
    bool Until(const std::function<bool()>& done, float seconds) {
        for (float passed = 0; passed < seconds && !done(); passed += 1 / 60.f) {
            WaitForModels(*home.world);
            home.Step();
        }
        return done();
    }
    void Run(float seconds) {
        Until([] { return false; }, seconds);
    }

    HomeWorld home;
    Servers servers{home.device.folder};
};

TEST_F(Match, LeadsFromTheHomeScreenThroughAFightBackHome) {
    CNetworkManager::Instance().Connect(EServerType::Lobby, servers.lobby.addresses.lobby);
    ASSERT_TRUE(Until([] { return AccountManager::Instance().IsLoggedIn(); }, 5));
    home.Open();
    for (int greetings = 0; greetings < 9 && UIPopupPanelManager::CurrentMainPopupPanel(); ++greetings) {
        home.hand.Strike(Key::Escape);
        Run(1.5f);
    }
    ASSERT_TRUE(home.hand.Tap(home.screen->BtnFreeReward)) << "it stands before the start";
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5));
    Run(1);
    home.hand.Strike(Key::Escape);
    const Ref<PanelOpenChest> chest = PrefabManager::Shown<PanelOpenChest>();
    ASSERT_TRUE(Until([&] { return chest->objRewardTotal->IsActive(); }, 20));
    Run(0.5f);
    ASSERT_TRUE(home.hand.Tap(chest->uiRewardPopupRewardTotal->BtnTotalCenterOK));
    Run(1);
    ASSERT_TRUE(home.hand.Tap(home.screen->BtnStartKill));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "game"; }, 30)) << home.world->SceneName();
    const auto phase = [] {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return phases ? phases->Phase : CommonDefine::ePhase::INTRO;
    };
    ASSERT_TRUE(Until([&] { return phase() == CommonDefine::ePhase::GAME; }, 60));

    // Whoever is opposite gets a bolt after the other, until time is up.
    const Ref<PanelIngameResult> result = PrefabManager::Get<PanelIngameResult>();
    int shots = 0;
    for (; shots < 60 && !result->IsActive(); ++shots) {
        home.hand.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        Run(1);
        home.hand.Release();
        Run(0.5f);
    }
    EXPECT_GT(shots, 10);
    ASSERT_TRUE(Until([&] { return result->IsActive(); }, 30));
    Run(5);
    ASSERT_TRUE(home.hand.Tap(result->BtnMenu));
    ASSERT_TRUE(Until([&] { return home.world->SceneName() == "main"; }, 30)) << home.world->SceneName();
    EXPECT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelBattle>()); }, 5));
    const Practice::Account& account = *servers.accounts.Find(AccountManager::Instance().PID());
    EXPECT_EQ(account.Totals().PlayCnt, 2);
}

}  // namespace
