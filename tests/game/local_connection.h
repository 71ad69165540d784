// Connects the client with the practice servers' real code, without sockets or delays, and with a common clock.
#pragma once
#include "core/flag.h"
#include "practice/battle/battle_server.h"
#include "practice/lobby/lobby.h"
#include "tests/game/lobby_world.h"

// The lobby and battle servers, without their sockets.
struct Servers {
    explicit Servers(const Path& folder) : accounts(folder / "accounts.db"), lobby(accounts), battles(accounts) {
        lobby.addresses = {"ws://127.0.0.1/lobby", "ws://127.0.0.1/battle", ""};
        battles.lobbyAddress = lobby.addresses.lobby;
        lobby.OpenRoom = [this](const std::vector<Practice::Account*>& players, int32_t arena, EMatchMode mode) {
            return roomID = battles.OpenRoom(players, arena, mode);
        };
        lobby.FindPIDsInBattles = [this] { return battles.FindPIDs(); };
        lobby.ReopenMatch = [this](int64_t pid, const std::string& device) { return battles.ReopenMatch(pid, device); };
    }
    void Update() {
        lobby.Update();
        battles.Update();
        accounts.Update();
    }
    Practice::Accounts accounts;
    Practice::Lobby lobby;
    Practice::BattleServer battles;
    int64_t roomID = 0;  // ID of the latest match
};

class LocalConnection : public TestConnection {
public:
    LocalConnection(const DateTime& clock, Servers& servers) : TestConnection(clock), m_servers(servers) {}
    ~LocalConnection() override { Close(AT_ONCE); }

    void Connect(const Address& uri) override {
        m_server = uri.path == "/battle" ? &m_servers.battles.peers : &m_servers.lobby.peers;
        Join();
        TestConnection::Connect(uri);
    }
    void Update() override {
        m_servers.Update();
        if (m_hasOutage || isSilent) return;
        if (std::exchange(m_isNewPeer, false)) JoinServerHandler();
        while (!m_receivedMessages.empty() && !m_hasOutage && !isSilent) {
            const CMessage message = m_receivedMessages.front();
            m_receivedMessages.pop_front();  // first, since handling the message may connect to another server
            RecvMessageHandler(message);
        }
    }
    void Close(AtOnce isImmediately) override {
        if (m_peer) std::exchange(m_peer, nullptr)->Close();
        m_receivedMessages.clear();
        m_hasOutage = isSilent = false;
        TestConnection::Close(isImmediately);
    }
    void SendProtocol(IProtocolData record) override { Send(CMessage(record, key)); }
    void SendProtocol(EProtocolID id) override { Send(CMessage(id)); }

    std::function<void(EProtocolID)> OnSending, OnSent;  // called before and after each attempt to send a message
    bool isSilent = false;                               // requests arrive, but answers are held back

    // Begins an outage. Both ends keep their messages until EndOutage, except the server's UNRESENDABLE ones. The
    // server only notices the outage, and drives for the player, if the test also calls CPeerServer::CutConnections.
    void StartOutage() {
        m_hasOutage = true;
        OfflineServerHandler();
    }
    // Call it before the game is closed. As on phones, the server isn't told: the session waits for the client.
    void KeepSession() {
        if (!m_peer) return;
        const auto [handler, socketID] = ResumeSession();
        handler->OnClosed(socketID);
        m_server->Update();
        std::exchange(m_peer, nullptr)->SentHandler = {};
    }
    void ForgetPeer() { m_peer = nullptr; }  // call it if the server ends during an outage
    // Ends the outage. SESSION_LOST: the server has dropped the session or was restarted meanwhile.
    using SessionLost = Flag<struct SessionLostTag>;
    static constexpr SessionLost SESSION_LOST = true;
    void EndOutage(SessionLost isSessionLost = false) {
        // Still during the outage, so that the client doesn't receive the answer to a request that it hasn't sent.
        if (!isSessionLost) ResumeSession();
        m_hasOutage = false;
        if (isSessionLost) {
            if (m_peer) m_peer->Close();
            m_receivedMessages.clear();
            m_delayedRequests.clear();
            return Join();
        }
        OnlineServerHandler();
        for (const CMessage& message : std::exchange(m_delayedRequests, {})) Send(message);
    }

private:
    void Join() {
        m_peer = &m_server->AddLocalClient([this](const CMessage& message) {
            const bool isLost = m_hasOutage && IsUnReSendableProtocol(message.ProtocolID());
            if (!isLost) m_receivedMessages.push_back(message);
        });
        key = m_peer->CryptoSharedKey();
        m_isNewPeer = true;
    }
    // Authenticates as a client does after an outage. The server needs a new socket for that, but doesn't use it.
    std::pair<std::shared_ptr<SocketEventHandler>, SocketId> ResumeSession() {
        auto socket = std::make_unique<WebSocket>(Address{}, nullptr);
        const SocketId socketID = socket->Id();
        const CPData_Auth request{.PrevPeerID = m_peer->PeerID(), .PrevSessionID = m_peer->SessionID()};
        const auto handler = m_server->Acceptor()("", std::move(socket));
        handler->OnMessage(socketID, CMessage(request, {}).ToArray());
        m_server->Update();
        return {handler, socketID};
    }
    void Send(const CMessage& message) {
        if (OnSending) OnSending(message.ProtocolID());
        if (m_hasOutage)
            m_delayedRequests.push_back(message);
        else if (m_peer)
            m_server->Receive(*m_peer, message);
        if (OnSent) OnSent(message.ProtocolID());
    }
    Servers& m_servers;
    CPeerServer* m_server = nullptr;
    CPeer* m_peer = nullptr;
    std::deque<CMessage> m_receivedMessages, m_delayedRequests;
    bool m_isNewPeer = false, m_hasOutage = false;
};
