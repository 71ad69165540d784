#include "practice/battle/battle_server.h"

#include <ranges>

#include "core/log.h"
#include "practice/lobby/gifts.h"
#include "practice/recording.h"

namespace Practice {

// Limits each client's messages: shots create objects in all clients, and 1000 per second would freeze them.
// Clients notice a dead connection when three pings aren't answered, and shoot in vain until then. Within 42 s, they
// try to reach a silent server six times.
BattleServer::BattleServer(Accounts& accounts)
    : peers({.timeOutReConnectSec = 42, .pingIntervalSec = 2, .rateLimit = {100, 400}}), m_accounts(accounts) {
    peers.RecvMessageHandler = [this](CPeer& peer, const CMessage& message) { OnMessage(peer, message); };
    peers.LeaveHandler = [this](CPeer& peer) { OnLeave(peer); };
    peers.ResumeHandler = [this](CPeer& peer) {
        const auto client = m_clients.find(peer.PeerID());
        if (client != m_clients.end()) client->second.battle.OnResumed(client->second.fighter);
    };
    peers.ExceptionHandler = [](const std::exception& failure) {
        Log(ELog::Warning, std::string(failure.what()).substr(0, 500));  // the text may quote a very long message
    };
    // Refunds the fees of matches that an earlier run of the server didn't finish.
    for (Account* account : m_accounts.FindWithStakes())
        while (!account->stakes.empty()) Refund(*account, account->stakes.front().room);
}

int64_t BattleServer::OpenRoom(const std::vector<Account*>& players, int32_t arena, EMatchMode mode) {
    const CRefArena* row = DataManager::GetRefArena(arena);
    if (!row) return 0;
    // A player whose game has crashed can still win that match after beginning another one. Earlier matches that still
    // run are lost, since a cheater could otherwise win many at the same time.
    for (const Account* player : players) {
        Fighter* latest = nullptr;
        for (auto& [number, earlierBattle] : m_battles) {
            Fighter* fighter =
                earlierBattle->phase == Battle::EPhase::Over ? nullptr : earlierBattle->Find(player->PID);
            if (fighter && latest) latest->hasGivenUp = true;
            if (fighter) latest = fighter;
        }
    }
    auto battle = std::make_unique<Battle>(++m_lastRoomNumber, *row, mode, players);
    battle->lobbyAddress = lobbyAddress;
    battle->accounts = &m_accounts;
    battle->SaveResult = [this, &fighters = battle->fighters](const std::function<void()>& creditAccounts) {
        Accounts::Transaction changes(m_accounts);
        for (const auto& fighter : fighters)
            if (fighter->account) changes.Include(*fighter->account);
        creditAccounts();
        return changes.Commit();
    };
    m_battles.emplace(m_lastRoomNumber, std::move(battle));
    return m_lastRoomNumber;
}

// If the network failed before the game was closed, the device still seems to be connected. But it runs only one game,
// so its login to the lobby shows that it has left the match. Players who have never entered it get the fee back
// instead.
OpenMatch BattleServer::ReopenMatch(int64_t pid, const std::string& accessKey) {
    for (auto& [number, battle] : m_battles | std::views::reverse) {  // the latest match first
        Fighter* fighter = battle->Find(pid);
        if (!fighter || !fighter->hasLoggedIn || !battle->CanReturn(*fighter)) continue;
        if (fighter->IsConnected() && fighter->accessKey != accessKey) continue;  // still there, on another device
        battle->PrepareReturn(*fighter);
        return {number, battle->arena.ArenaID};
    }
    return {};
}

Battle* BattleServer::Find(int64_t roomNumber) {
    const auto found = m_battles.find(roomNumber);
    return found == m_battles.end() ? nullptr : found->second.get();
}

std::set<int64_t> BattleServer::FindPIDs() const {
    std::set<int64_t> pids;
    for (const auto& [number, battle] : m_battles)
        for (const auto& fighter : battle->fighters)
            if (fighter->account) pids.insert(fighter->account->PID);
    return pids;
}

void BattleServer::Update() {
    peers.Update();
    const DateTime now = DateTime::SteadyNow();
    std::erase_if(m_battles, [&](auto& entry) {
        Battle& battle = *entry.second;
        battle.Update(now);
        for (const auto& fighter : battle.fighters)
            if (fighter->account) m_accounts.MarkChanged(*fighter->account);
        if (!battle.IsAbandoned()) return false;
        Close(battle);
        return true;
    });
}

// Refunds the fees if the battle ended without a result.
void BattleServer::Close(Battle& battle) {
    for (auto& fighter : battle.fighters)
        if (fighter->account) Refund(*fighter->account, battle.number);
}

void BattleServer::OnLeave(CPeer& peer) {
    const auto client = m_clients.find(peer.PeerID());
    if (client == m_clients.end()) return;
    client->second.battle.Leave(peer);
    m_clients.erase(client);
}

void BattleServer::OnMessage(CPeer& peer, const CMessage& message) {
    // Real clients compress none of these messages. Unpacking a hostile client's would delay all players.
    if (message.Header.IsExistOption(CMessage::EOption::Compress)) return;
    if (message.ProtocolID() == C2BSProtocol::LoginReq)
        return OnLogin(peer, message.ToProtocolData<CPData_LoginReq4BS>(peer.CryptoSharedKey()).value());
    const auto client = m_clients.find(peer.PeerID());
    const auto handler = RequestHandlers().find(message.ProtocolID());
    if (client == m_clients.end()) return;
    client->second.fighter.lastContact = client->second.battle.Now();
    client->second.fighter.lastContactHP = client->second.fighter.hp;
    if (handler != RequestHandlers().end()) handler->second(client->second, message);
}

void BattleServer::OnLogin(CPeer& peer, const CPData_LoginReq4BS& request) {
    const Account* account = m_accounts.Find(request.PID);
    Battle* battle = Find(request.BattleFieldID);
    Fighter* fighter = battle ? battle->Find(request.PID) : nullptr;
    if (!account || !fighter || !battle->CanReturn(*fighter) || !fighter->account ||
        !Accounts::HasKey(*account, request.AccessKey)) {
        peer.SendProtocol(CPData_LoginAck4BS{.ErrorCode = EErrorCode::NOT_EXIST_PLAYER_INFO});
        return;
    }
    if (!recordingFile.empty()) peer.SentHandler = CreateRecorder(recordingFile, peer.CryptoSharedKey(), request.PID);
    OnLeave(peer);  // leaves the battle in which this connection was before
    peer.SendProtocol(CPData_LoginAck4BS{});
    std::erase_if(m_clients, [&](const auto& entry) {  // ends the player's earlier logins, also to other battles
        const Client& earlierLogin = entry.second;
        if (earlierLogin.fighter.PID != request.PID) return false;
        earlierLogin.battle.Leave(earlierLogin.peer);
        return true;
    });
    m_clients.emplace(peer.PeerID(), Client{m_accounts, peer, *battle, *fighter});
    fighter->accessKey = request.AccessKey;
    battle->Enter(*fighter, peer);
}

}  // namespace Practice
