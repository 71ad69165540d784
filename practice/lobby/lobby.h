// The lobby server: logs players in, answers their requests and notifies them of changes.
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

class Player {  // a logged-in player
public:
    Player(Lobby& server, CPeer& client, Account& playerAccount, std::string key = "")
        : lobby(server), peer(client), account(playerAccount), accessKey(std::move(key)) {}
    void Send(IProtocolData message) { peer.SendProtocol(message); }
    void SendChanges();  // sends the account's changes since the last call
    template <class Record>
    void ForgetSentRecord() {  // SendChanges sends this record again, even unchanged
        m_sentRecords.erase(Record::DeclaredID);
    }
    void RemoveShownSeasonResults();  // call it when the client opens a screen that shows the results sent so far
    void Update();                    // call it regularly: renews chests and missions, finds matches

    Lobby& lobby;
    CPeer& peer;
    Account& account;
    const std::string accessKey;  // the key of this login

    // Set while a request is handled, and sent right before or after its answer.
    struct {
        std::optional<CChestRewardInfo> openedChest;  // opened by a request other than OpenChestReq
        std::vector<CPurchaseEventInfo> bonusGifts;   // gifts that came with a purchase
    } rewards;                                        // sent before the answer
    bool mustSendVideoInfo = false;                   // send VideoAdsInfo before the answer
    bool areMissionsDeferred = false;                 // send the missions after the answer
    bool isViewingRankings = false;                   // this screen shows a season's result as soon as it arrives
    int32_t returnArena = 0;                          // arena of the match to which the client is led back, or 0

    struct Search {         // a search for a match
        int32_t arena = 0;  // 0: no search
        EMatchMode mode{};
        int32_t seats = 0, takenSeats = 0;
        DateTime begin;
        bool isMatched = false;  // the match has been created
    } search;

private:
    template <class Record>
    void SendIfChanged(const Record& record);
    void RefreshAccount(DateTime now);
    void SendEquips();
    void SendSeasonResults();
    void RenewDailyOffer(DateTime now);
    void UpdateSearch(DateTime now);
    std::map<EProtocolID, Bytes> m_sentRecords;
    std::map<int32_t, Bytes> m_sentEquips;
    size_t m_sentSeasonResults = 0;
    DateTime m_nextSaveAttempt;  // after a failure: earliest time for the next attempt to save due changes
};

class Lobby {
public:
    struct Addresses {
        std::string lobby, battle, ping;
    };
    explicit Lobby(Accounts& savedAccounts);

    void Update();
    void StartMatch(int32_t arenaID, EMatchMode mode);
    double SearchProgress(const Player::Search& search, DateTime now) const;

    CPeerServer peers;  // the clients' connections
    Accounts& accounts;
    Addresses addresses;
    std::string country = "US";
    EErrorCode loginRefusal{};                   // refuses all logins with this error, unless it is SUCCESS
    std::map<EProtocolID, EErrorCode> refusals;  // errors with which certain other requests are refused
    float answerDelaySeconds = 0;
    bool areCheatsEnabled = false;      // for developers: executes the clients' cheat commands
    RateLimit failureLogLimit{1, 100};  // for failed requests; more entries would fill the disk with the log
    // Creates a match on the battle server and returns its room number.
    std::function<int64_t(const std::vector<Account*>& players, int32_t arena, EMatchMode mode)> OpenRoom;
    // If the player's game was closed in a match, prepares the player's return to it.
    std::function<OpenMatch(int64_t pid, const std::string& accessKey)> ReopenMatch;
    std::function<std::set<int64_t>()> FindPIDsInBattles;  // PIDs of the accounts that the battle server uses

private:
    void OnMessage(CPeer& peer, const CMessage& message);
    void Answer(CPeer& peer, const CMessage& message);
    void OnLogin(CPeer& peer, const CPData_LoginReq& request);
    void RemoveUnusedAccounts();

    std::map<EPeerID, CPeer*> m_connectedPeers;  // all connected clients, logged in or not
    std::map<EPeerID, std::unique_ptr<Player>> m_players;
    struct DelayedMessage {
        DateTime answerTime;
        EPeerID peer{};
        CMessage message;
    };
    std::deque<DelayedMessage> m_delayedMessages;
    DateTime m_nextUpdate;
    std::deque<int64_t> m_newPIDs;  // accounts created since the start that may still be unused, oldest first
};

}  // namespace Practice
