// A match is made of whoever asks and of bots, who come one after the other.
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"
#include "practice/lobby/rules.h"

namespace Practice {

static constexpr double SEARCH_SECONDS = 2;

void AskMatch(Player& player, const CPData_MatchReq& request) {
    const CRefArena* arena = DataManager::GetRefArena(request.ArenaID);
    const auto refuse = [&](EErrorCode code) { player.Send(CPData_MatchAck{.Result = code}); };
    if (!arena) return refuse(EErrorCode::MATCH_NOT_EXIST_ARENA);
    if (arena->ArenaID > player.account.maxArena) return refuse(EErrorCode::MATCH_NOT_UNLOCK_ARENA);
    if (player.account.gold < arena->EntryFee) return refuse(EErrorCode::NOT_ENOUGH_GOLD);
    player.search = {request.ArenaID, request.MatchMode, arena->VersusCondition * 2, 0, DateTime::UtcNow()};
}

void CancelMatch(Player& player) {
    if (!player.search.arena) return;
    player.search = {};
    player.Send(CPData_MatchAck{.Result = EErrorCode::MATCH_CANCEL});
}

void Player::UpdateSearch(DateTime now) {
    if (!search.arena) return;
    const double share = (now - search.begin).TotalSeconds() / SEARCH_SECONDS;
    const int32_t found = std::clamp(1 + int32_t(share * search.seats), 1, search.seats);
    if (found > search.found) Send(CPData_NotifyMatchInfo{.PlayerCount = search.found = found});
    if (share < 1) return;
    const Search done = std::exchange(search, {});
    const int64_t room = lobby.OpenRoom ? lobby.OpenRoom({&account}, done.arena, done.mode) : 0;
    if (!room) return Send(CPData_MatchAck{.Result = EErrorCode::MATCH_FAILED_TO_CREATE_ROOM});
    account.gold -= DataManager::GetRefArena(done.arena)->EntryFee;
    lobby.accounts.Touch();
    ShowChanges();
    Send(CPData_MatchAck{.RoomID = room, .BattleServerUrl = lobby.addresses.battle});
}

}  // namespace Practice
