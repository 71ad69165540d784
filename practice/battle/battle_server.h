// The battle server: creates battles, and passes each player's messages to the player's battle.
#pragma once
#include <map>
#include <memory>

#include "io/files.h"
#include "practice/accounts.h"
#include "practice/battle/battle.h"

namespace Practice {

class BattleServer {
public:
    explicit BattleServer(Accounts& accounts);

    // Returns the battle's number, or 0 for an unknown arena.
    int64_t OpenRoom(const std::vector<Account*>& players, int32_t arena, EMatchMode mode);
    OpenMatch ReopenMatch(int64_t pid, const std::string& accessKey);  // see Lobby::ReopenMatch
    Battle* Find(int64_t roomNumber);
    bool HasMatches() const { return !m_battles.empty(); }
    std::set<int64_t> FindPIDs() const;  // PIDs of the accounts that battles use
    void Update();

    CPeerServer peers;  // the clients' connections
    std::string lobbyAddress;
    Path recordingFile;  // receives the messages sent to the player who logged in last; empty: no recording

    struct Client {  // a logged-in player
        Accounts& accounts;
        CPeer& peer;
        Battle& battle;
        Fighter& fighter;
    };
    using RequestHandler = std::function<void(Client&, const CMessage&)>;
    static const std::map<EProtocolID, RequestHandler>& RequestHandlers();

private:
    void OnMessage(CPeer& peer, const CMessage& message);
    void OnLogin(CPeer& peer, const CPData_LoginReq4BS& request);
    void OnLeave(CPeer& peer);
    void Close(Battle& battle);

    Accounts& m_accounts;
    std::map<int64_t, std::unique_ptr<Battle>> m_battles;
    std::map<EPeerID, Client> m_clients;
    int64_t m_lastRoomNumber = 0;
};

}  // namespace Practice
