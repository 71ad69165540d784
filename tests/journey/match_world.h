// A whole match on one clock: the client with its real screens, and the practice servers at the other end of a held
// line. No socket, no waiting.
//
//     MatchWorld match;
//     ASSERT_TRUE(match.GoHome() && match.OpenFreeChest() && match.Start());
//     ASSERT_TRUE(match.Until(match.IsFighting, 90));
//     match.Shoot();
#pragma once
#include <filesystem>

#include "core/preparing.h"
#include "core/text.h"
#include "game/battle/display/panel_ingame_result.h"
#include "game/battle/phase_manager.h"
#include "game/connection/network_manager.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "practice/battle/battle_server.h"
#include "practice/lobby/lobby.h"
#include "practice/lobby/rules.h"
#include "render/counts.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/models.h"
#include "tests/platform/render/context.h"
#include "world/screen.h"

// The servers of one machine, without their sockets.
struct Servers {
    explicit Servers(const Path& folder) : accounts(folder / "accounts.json"), lobby(accounts), battles(accounts) {
        lobby.addresses = {"ws://127.0.0.1/lobby", "ws://127.0.0.1/battle", ""};
        battles.lobbyAddress = lobby.addresses.lobby;
        lobby.OpenRoom = [this](const std::vector<Practice::Account*>& players, int32_t arena, EMatchMode mode) {
            return room = battles.OpenRoom(players, arena, mode);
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
    int64_t room = 0;  // of the latest match
};

class ServedLine : public HeldLine {
public:
    ServedLine(const DateTime& clock, Servers& all) : HeldLine(clock), m_servers(all) {}
    ~ServedLine() override { Close(true); }

    void Connect(const Address& uri) override {
        m_server = uri.path == "/battle" ? &m_servers.battles.peers : &m_servers.lobby.peers;
        Join();
        HeldLine::Connect(uri);
    }
    void Update() override {
        m_servers.Update();
        if (m_isCut) return;
        if (std::exchange(m_isNew, false)) JoinServerHandler();
        while (!m_arrived.empty() && !m_isCut) {
            const CMessage message = m_arrived.front();
            m_arrived.pop_front();  // first: the message may lead to another server, and this line forgets the rest
            RecvMessageHandler(message);
        }
    }
    void Close(bool isImmediately) override {
        if (m_peer) std::exchange(m_peer, nullptr)->Close();
        m_arrived.clear();
        m_isCut = false;
        HeldLine::Close(isImmediately);
    }
    void SendProtocol(IProtocolData record) override { Send(CMessage(record, key)); }
    void SendProtocol(EProtocolID id) override { Send(CMessage(id)); }

    // An outage: both ends keep what they say until it is over.
    void Cut() {
        m_isCut = true;
        OfflineServerHandler();
    }
    // The server has given the session up meanwhile, or not.
    void Mend(bool isForgotten = false) {
        m_isCut = false;
        if (isForgotten) {
            m_peer->Close();
            m_arrived.clear();
            m_waiting.clear();
            return Join();
        }
        OnlineServerHandler();
        for (const CMessage& one : std::exchange(m_waiting, {})) Send(one);
    }

private:
    void Join() {
        m_peer = &m_server->Join([this](const CMessage& message) { m_arrived.push_back(message); });
        key = m_peer->CryptoSharedKey();
        m_isNew = true;
    }
    void Send(const CMessage& message) {
        if (m_isCut)
            m_waiting.push_back(message);
        else if (m_peer)
            m_server->Receive(*m_peer, message);
    }
    Servers& m_servers;
    CPeerServer* m_server = nullptr;
    CPeer* m_peer = nullptr;
    std::deque<CMessage> m_arrived, m_waiting;
    bool m_isNew = false, m_isCut = false;
};

class UnseenMatch : public HomeWorld {  // nobody draws it, so a match passes in a second
public:
    // The player's second match. The arena is his, whatever he has won so far.
    explicit UnseenMatch(int32_t arena = 101, int32_t playSeconds = 25) {
        ShipBundles();
        auto connection = std::make_unique<ServedLine>(now, servers);
        served = connection.get();
        CNetworkManager::Instance().Use(std::move(connection));
        const_cast<CRefArena*>(DataManager::GetRefArena(arena))->PlayingTime = playSeconds;
        Practice::Account& account = servers.accounts.Create("DE");
        Practice::FillNewAccount(account);
        account.Record(arena).PlayCnt = 1;
        account.maxArena = std::max(account.maxArena, arena);
        account.gold += 10000;  // the entry fee
        AccountManager::Instance().Save(account.PID, Practice::Accounts::AddKey(account));
    }
    ~UnseenMatch() {
        Preparing::Listener = {};
        CNetworkManager::Instance().Dispose();
    }

    // Time stands still while models come.
    bool Until(const std::function<bool()>& done, float seconds) { return UntilWithModels(*this, done, seconds); }
    void Run(float seconds) {
        Until([] { return false; }, seconds);
    }
    Practice::Account& Account() { return *servers.accounts.Find(AccountManager::Instance().PID()); }

    // -- in the order of an evening
    bool GoHome() {
        CNetworkManager::Instance().Connect(EServerType::Lobby, servers.lobby.addresses.lobby);
        if (!Until([] { return AccountManager::Instance().IsLoggedIn(); }, 5)) return false;
        Open();
        Greet();
        return true;
    }
    void Greet() {  // until nothing stands before the home screen
        for (int greetings = 0; greetings < 9 && UIPopupPanelManager::CurrentMainPopupPanel(); ++greetings) {
            hand.Strike(Key::Escape);
            Run(1.5f);
        }
    }
    bool OpenFreeChest() {  // it stands before the start of a day's first match
        if (!hand.Tap(screen->BtnFreeReward)) return false;
        if (!Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5)) return false;
        Run(1);
        hand.Strike(Key::Escape);
        const Ref<PanelOpenChest> chest = PrefabManager::Shown<PanelOpenChest>();
        if (!Until([&] { return chest->objRewardTotal->IsActive(); }, 20)) return false;
        Run(0.5f);
        if (!hand.Tap(chest->uiRewardPopupRewardTotal->BtnTotalCenterOK)) return false;
        Run(1);
        return true;
    }
    bool Start() {  // where an arena has two kinds of matches, the one for kills
        const Ref<Object>& plain = screen->BtnStartKill;
        return hand.Tap(plain->IsActive() ? plain : screen->BtnStartSelectKill);
    }
    bool UntilScene(std::string_view scene) {
        return Until([&] { return world->SceneName() == scene; }, 30);
    }
    static bool IsFighting() {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return phases && phases->Phase == CommonDefine::ePhase::GAME;
    }
    // What was made ready amid a fight, though it belongs to its loading.
    std::string late;
    void WatchFight() {
        Preparing::Listener = [this, from = world->clock.now + 1](EPreparing kind, std::string_view name) {
            if (world->clock.now > from && !Result()) late += Format("{0} {1}\n", NameOf(kind), name);
        };
    }
    void Shoot() {  // at whoever is opposite
        hand.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.5f});
        Run(1);
        hand.Release();
        Run(0.5f);
    }
    Ref<PanelIngameResult> Result() const { return PrefabManager::Shown<PanelIngameResult>(); }

    Servers servers{device.folder};
    ServedLine* served = nullptr;
};

// Few and tiny pictures, since here the processor paints them.
struct SmallScreen {
    SmallScreen() {
        setenv("LP_NUM_THREADS", "0", false);  // painters that only wait for each other
        EXPECT_TRUE(HasContext());
        Screen::Set(71, 40);
    }
    ~SmallScreen() {
        Render::isUnseen = false;
        Render::Close();
        Screen::Set(1136, 640);
    }
};

class MatchWorld : private SmallScreen, public UnseenMatch {
public:
    explicit MatchWorld(int32_t arena = 101, int32_t playSeconds = 25) : UnseenMatch(arena, playSeconds) {
        world->OnInput.Add(nullptr, [frame = 0](float) mutable { Render::isUnseen = ++frame % 10; });
    }
};
