// The lobby server: logs players in, answers their requests and tells them what has changed.
#pragma once
#include <deque>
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
    Player(Lobby& server, CPeer& client, Account& owner, std::string key = "")
        : lobby(server), peer(client), account(owner), accessKey(std::move(key)) {}
    void Send(IProtocolData record) { peer.SendProtocol(record); }
    void ShowChanges();  // sends what the client does not know yet of its account
    template <class Record>
    void Forget() {  // ShowChanges sends this one again, even unchanged
        m_shown.erase(Record::DeclaredID);
    }
    void Update();  // once in a while: chests and missions become due, matches are found

    Lobby& lobby;
    CPeer& peer;
    Account& account;
    const std::string accessKey;  // that opened it

    // What a request leaves behind until its answer goes out.
    struct {
        std::optional<CChestRewardInfo> openedChest;  // by something else than a request for it
        std::vector<CPurchaseEventInfo> bonus;        // gifts that came with a purchase
    } granted;                                        // shown before the answer
    bool areVideosDue = false;                        // these, too
    bool areMissionsLate = false;                     // shown after it

    struct Search {         // for a match
        int32_t arena = 0;  // 0: none
        EMatchMode mode{};
        int32_t seats = 0, found = 0;
        DateTime begin;
        bool isOver = false;  // a match was made of it
    } search;

private:
    template <class Record>
    void Show(const Record& record);
    void RefreshAccount(DateTime now);
    void ShowEquips();
    void ShowSeasonResults();
    void RenewDailyOffer(DateTime now);
    void UpdateSearch(DateTime now);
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
    void StartMatch(int32_t arenaID, EMatchMode mode);
    size_t CountPlayers() const { return m_players.size(); }

    CPeerServer peers;  // clients come in here
    Accounts& accounts;
    Addresses addresses;
    std::string country = "US";
    EErrorCode refusal{};                        // of every login
    std::map<EProtocolID, EErrorCode> refusals;  // of other requests: they change nothing
    float delaySeconds = 0;
    bool isGranting = false;  // for developers: players get whatever they ask for
    // Makes room for a match and returns its number.
    std::function<int64_t(const std::vector<Account*>& players, int32_t arena, EMatchMode mode)> OpenRoom;

private:
    void OnMessage(CPeer& peer, const CMessage& message);
    void Answer(CPeer& peer, const CMessage& message);
    void OnLogin(CPeer& peer, const CPData_LoginReq& request);

    std::map<EPeerID, CPeer*> m_connected;  // logged in or not
    std::map<EPeerID, std::unique_ptr<Player>> m_players;
    struct Late {
        DateTime due;
        EPeerID peer{};
        CMessage message;
    };
    std::deque<Late> m_late;
    DateTime m_nextLook;
};

}  // namespace Practice
