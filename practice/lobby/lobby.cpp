#include "practice/lobby/lobby.h"

#include <algorithm>

#include "core/log.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/chests.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/friends.h"
#include "practice/lobby/operations.h"
#include "practice/lobby/rankings.h"
#include "practice/lobby/requests.h"

namespace Practice {

static constexpr size_t MAX_UNUSED_ACCOUNTS = 500;

// Limits each client's requests, because most of them write to the database, which delays all players.
// Clients notice a dead connection when three pings aren't answered. Pings are less frequent than in battles, because
// background downloads can delay the answers by seconds. Within 42 s, they try to reach a silent server six times.
Lobby::Lobby(Accounts& savedAccounts)
    : peers({.timeOutReConnectSec = 42, .pingIntervalSec = 3, .rateLimit = {20, 100}}), accounts(savedAccounts) {
    peers.JoinHandler = [this](CPeer& peer) { m_connectedPeers[peer.PeerID()] = &peer; };
    peers.LeaveHandler = [this](CPeer& peer) {
        m_players.erase(peer.PeerID());
        m_connectedPeers.erase(peer.PeerID());
    };
    peers.RecvMessageHandler = [this](CPeer& peer, const CMessage& message) { OnMessage(peer, message); };
    peers.ExceptionHandler = [](const std::exception& failure) {
        Log(ELog::Warning, std::string(failure.what()).substr(0, 500));  // the text may quote a very long message
    };
}

void Lobby::Update() {
    peers.Update();
    const DateTime now = DateTime::SteadyNow();
    while (!m_delayedMessages.empty() && m_delayedMessages.front().answerTime <= now) {
        const DelayedMessage delayedMessage = std::move(m_delayedMessages.front());
        m_delayedMessages.pop_front();
        if (const auto peer = m_connectedPeers.find(delayedMessage.peer); peer != m_connectedPeers.end())
            Answer(*peer->second, delayedMessage.message);
    }
    if (now < m_nextUpdate) return;
    m_nextUpdate = After(now, 0.25);
    for (auto& [id, player] : m_players) player->Update();
    if (m_newPIDs.size() > MAX_UNUSED_ACCOUNTS) RemoveUnusedAccounts();
}

// A hostile client can create any number of accounts, and can't be told from new players. So it may not use up a limit,
// but the oldest accounts without a match are removed. If their players return, they get new ones at the login.
void Lobby::RemoveUnusedAccounts() {
    std::set<int64_t> usedPIDs = FindPIDsInBattles(), unusedPIDs;
    for (const auto& [id, player] : m_players) usedPIDs.insert(player->account.PID);
    const auto end = m_newPIDs.end() - MAX_UNUSED_ACCOUNTS;
    const auto firstKept = std::remove_if(m_newPIDs.begin(), end, [&](int64_t pid) {
        if (usedPIDs.contains(pid)) return false;
        if (!HasProgress(*std::as_const(accounts).Find(pid))) unusedPIDs.insert(pid);
        return true;
    });
    m_newPIDs.erase(firstKept, end);
    accounts.Remove(unusedPIDs);
}

void Lobby::OnMessage(CPeer& peer, const CMessage& message) {
    if (answerDelaySeconds > 0 || !m_delayedMessages.empty())
        m_delayedMessages.push_back({After(DateTime::SteadyNow(), answerDelaySeconds), peer.PeerID(), message});
    else
        Answer(peer, message);
}

void Lobby::Answer(CPeer& peer, const CMessage& message) {
    if (message.ProtocolID() == C2LSProtocol::LoginReq) {
        try {
            return OnLogin(peer, message.ToProtocolData<CPData_LoginReq>(peer.CryptoSharedKey()).value());
        } catch (...) {  // for example, the database can't be read
            peer.SendProtocol(CPData_LoginAck{.ErrorCode = EErrorCode::DATABASE_ERROR});
            throw;
        }
    }
    const auto player = m_players.find(peer.PeerID());
    if (player == m_players.end()) return;  // the client has to log in first
    if (const auto refusedRequest = refusals.find(message.ProtocolID()); refusedRequest != refusals.end())
        return AnswerWithCode(*player->second, refusedRequest->first, refusedRequest->second);
    const auto handler = LobbyRequestHandlers().find(message.ProtocolID());
    if (handler == LobbyRequestHandlers().end())
        return AnswerWithCode(*player->second, message.ProtocolID(), EErrorCode::SUCCESS);
    try {
        handler->second(*player->second, message);
    } catch (...) {
        AnswerWithCode(*player->second, message.ProtocolID(), EErrorCode::DATABASE_ERROR);
        throw;
    }
}

void Lobby::OnLogin(CPeer& peer, const CPData_LoginReq& request) {
    if (loginRefusal != EErrorCode::SUCCESS) return peer.SendProtocol(CPData_LoginAck{.ErrorCode = loginRefusal});
    Accounts::Transaction changes(accounts);
    // Unknown players get a new account. Their PID may come from an earlier database of this server, and belong to
    // another player now. They could never log in again if the wrong key was refused.
    const Account* savedAccount = std::as_const(accounts).Find(request.PID);
    const bool isNew = !savedAccount || !Accounts::HasKey(*savedAccount, request.AccessKey);
    std::string key = request.AccessKey;
    // Each connection can create only one account.
    if (isNew && m_players.contains(peer.PeerID()))
        return peer.SendProtocol(CPData_LoginAck{.ErrorCode = EErrorCode::NOT_EXIST_PLAYER_INFO});
    Account* account = isNew ? &accounts.Create(country) : accounts.Find(request.PID);
    if (isNew) {
        FillNewAccount(*account);
        key = Accounts::AddKey(*account);
    }
    Accounts::MarkKeyUsed(*account, key);
    account->lastLogin = DateTime::SteadyNow();
    ReplaceBotsByFriends(*account, accounts);
    ReturnOfferedChest(*account);
    // Existing players may log in even if this could not be saved.
    if (!changes.Commit() && isNew) return peer.SendProtocol(CPData_LoginAck{.ErrorCode = EErrorCode::DATABASE_ERROR});
    if (isNew) m_newPIDs.push_back(account->PID);

    std::erase_if(m_players, [&](const auto& entry) {  // ends the same player's session on another connection
        Player& other = *entry.second;
        if (&other.account != account || &other.peer == &peer) return false;
        other.Send(CPData_NotifyRejectInfo{.RejectReason = ERejectReason::DuplicateLogin});
        other.peer.Reject();
        return true;
    });
    auto player = std::make_unique<Player>(*this, peer, *account, key);
    player->Send(CPData_LoginAck{.PID = account->PID,
                                 .AccessKey = key,
                                 .CountryCode = account->country,
                                 .DicRegionLatencyURL = {{"Local", addresses.ping}},
                                 .DivisionID = account->division,
                                 .FacebookUserID = account->facebookID,
                                 .CreatedTime = account->created});
    if (ReopenMatch) player->returnArena = ReopenMatch(account->PID, key).arena;
    player->SendChanges();
    // The home screen shows the gold rush's place, and the menu whether the player will leave the league. Clients don't
    // request them after a match.
    for (const ERankingType type : {ERankingType::League, ERankingType::GoldRush})
        if (SeasonOf(*account, type).score > 0) player->Send(SearchRankingRecord(*player, {.RankingType = type}));
    m_players[peer.PeerID()] = std::move(player);
}

}  // namespace Practice
