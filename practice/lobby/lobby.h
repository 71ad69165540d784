// The lobby server: logs players in, answers their requests and tells them what has changed.
#pragma once
#include <map>
#include <memory>
#include <string>

#include "game/net/engine/peer_server.h"
#include "game/net/protocol/lobby_messages.h"
#include "practice/accounts.h"

namespace Practice {

class Lobby;

class Player {  // who is logged in
public:
    Player(Lobby& server, CPeer& client, Account& owner) : lobby(server), peer(client), account(owner) {}
    void Send(IProtocolData record) { peer.SendProtocol(record); }
    void ShowChanges();  // sends what the client does not know yet of its account

    Lobby& lobby;
    CPeer& peer;
    Account& account;

private:
    template <class Record>
    void Show(const Record& record);
    void ShowEquips();
    std::map<EProtocolID, Bytes> m_shown;
    std::map<int32_t, Bytes> m_shownEquips;
};

class Lobby {
public:
    struct Addresses {
        std::string lobby, battle, ping;
    };
    explicit Lobby(Accounts& all);

    void Update();
    WebServer::Accept Acceptor() const { return m_peers.Acceptor(); }
    void CutConnections() { m_peers.CutConnections(); }

    Accounts& accounts;
    Addresses addresses;
    std::string country = "US";

private:
    void OnMessage(CPeer& peer, const CMessage& message);
    void OnLogin(CPeer& peer, const CPData_LoginReq& request);

    CPeerServer m_peers;
    std::map<EPeerID, std::unique_ptr<Player>> m_players;
    DateTime m_nextLook;
};

}  // namespace Practice
