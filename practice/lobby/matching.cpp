// Finds matches. Searching players see the other seats fill up one after the other; bots take the free ones.
#include <algorithm>

#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

static constexpr double SHORTEST_SEARCH_SECONDS = 2;  // search time when no further player can join

// Returns the share of the search that is over; from 1 on, the match begins. A search lasts longer while other players
// are in the lobby, because friends rarely press the start button at the same moment.
double Lobby::SearchProgress(const Player::Search& search, DateTime now) const {
    const auto shareOf = [&](DateTime begin, double seconds) { return (now - begin).TotalSeconds() / seconds; };
    DateTime latestBegin = search.begin;
    bool canOthersJoin = false;
    for (const auto& [id, player] : m_players) {
        const Player::Search& other = player->search;
        canOthersJoin |= !other.arena;
        if (other.arena == search.arena && other.mode == search.mode) latestBegin = std::max(latestBegin, other.begin);
    }
    const CRefArena* arena = DataManager::GetRefArena(search.arena);
    const auto* rule = CReferenceManager::Instance().FindRefArenaMatchingRule(arena ? arena->ArenaNumber : 0);
    const double progress =
        shareOf(search.begin, rule ? rule->Region1WaitingUserTime * 0.001 : SHORTEST_SEARCH_SECONDS);
    return canOthersJoin ? progress : std::max(progress, shareOf(latestBegin, SHORTEST_SEARCH_SECONDS));
}

void SearchMatch(Player& player, const CPData_MatchReq& request) {
    if (ReturnToMatch(player)) return;  // a new player's client searches for a match as soon as the home screen opens
    const CRefArena* arena = DataManager::GetRefArena(request.ArenaID);
    const auto refuse = [&](EErrorCode code) { player.Send(CPData_MatchAck{.Result = code}); };
    if (!arena) return refuse(EErrorCode::MATCH_NOT_EXIST_ARENA);
    if (arena->ArenaID > player.account.maxArena) return refuse(EErrorCode::MATCH_NOT_UNLOCK_ARENA);
    if (player.account.gold < arena->EntryFee) return refuse(EErrorCode::NOT_ENOUGH_GOLD);
    player.search = {request.ArenaID, request.MatchMode, arena->VersusCondition * 2, 0, DateTime::SteadyNow()};
}

// Answers even if no search is running, as after a restart of this server, because the client waits for an answer.
void CancelMatch(Player& player) {
    if (player.search.isMatched) return;  // the match has begun; its answer is on the way
    player.search = {};
    player.Send(CPData_MatchAck{.Result = EErrorCode::MATCH_CANCEL});
}

bool ReturnToMatch(Player& player) {
    if (!std::exchange(player.returnArena, 0)) return false;
    const int64_t room = player.lobby.ReopenMatch(player.account.PID, player.accessKey).room;
    if (!room) return false;  // the player has returned on another device
    player.Send(CPData_NotifyMoneyInfo{.Gold = player.account.gold, .Cash = player.account.cash});
    player.Send(CPData_MatchAck{.RoomID = room, .BattleServerUrl = player.lobby.addresses.battle});
    return true;
}

// Without a connection, the search waits: the player may have closed the game, and would pay for a match unseen.
void Player::UpdateSearch(DateTime now) {
    if (!search.arena || peer.State() != EPeerState::Connected) return;
    const double progress = lobby.SearchProgress(search, now);
    const int32_t playerCount = std::clamp(1 + int32_t(progress * search.seats), 1, search.seats);
    if (playerCount > search.takenSeats) Send(CPData_NotifyMatchInfo{.PlayerCount = search.takenSeats = playerCount});
    if (progress >= 1) lobby.StartMatch(search.arena, search.mode);
}

static bool TakeFees(Accounts& accounts, const std::vector<Account*>& matchAccounts, int64_t room, int64_t fee) {
    Accounts::Transaction changes(accounts);
    for (Account* account : matchAccounts) {
        changes.Include(*account);
        PayStake(*account, room, fee);
    }
    return changes.Commit();
}

// Fills the match with players who search for the same arena and mode at this moment.
void Lobby::StartMatch(int32_t arenaID, EMatchMode mode) {
    const CRefArena& arena = *DataManager::GetRefArena(arenaID);
    std::vector<Player*> searchingPlayers, matchedPlayers;
    std::vector<Account*> matchAccounts;
    for (auto& [id, player] : m_players)
        if (player->search.arena == arenaID && player->search.mode == mode &&
            player->peer.State() == EPeerState::Connected)
            searchingPlayers.push_back(player.get());
    // The longest search comes first, so that players who search again and again can't take all seats.
    std::ranges::stable_sort(searchingPlayers, {}, [](const Player* player) { return player->search.begin; });
    for (Player* player : searchingPlayers) {
        if (matchAccounts.size() == size_t(arena.VersusCondition) * 2) break;
        player->search = {};
        if (player->account.gold < arena.EntryFee) {  // the player has spent the gold during the search
            player->Send(CPData_MatchAck{.Result = EErrorCode::NOT_ENOUGH_GOLD});
            continue;
        }
        matchedPlayers.push_back(player);
        matchAccounts.push_back(&player->account);
    }
    if (matchAccounts.empty()) return;
    const int64_t room = OpenRoom ? OpenRoom(matchAccounts, arenaID, mode) : 0;
    const bool hasMatchBegun = room && TakeFees(accounts, matchAccounts, room, arena.EntryFee);
    for (Player* player : matchedPlayers) {
        player->search.isMatched = hasMatchBegun;
        player->SendChanges();
        player->Send(hasMatchBegun ? CPData_MatchAck{.RoomID = room, .BattleServerUrl = addresses.battle}
                                   : CPData_MatchAck{.Result = EErrorCode::MATCH_FAILED_TO_CREATE_ROOM});
    }
}

}  // namespace Practice
