// Ends the rankings' seasons, and calculates the players' places among all players of this server and bots.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/accounts.h"

namespace Practice {

// Ends the seasons that are over and stores the player's results. `accounts` contains the other players.
void RefreshSeasons(Account& account, DateTime now, const Accounts* accounts = nullptr);
std::vector<CRankingSeasonInfo> SeasonsAt(DateTime now);
Season& SeasonOf(Account& account, ERankingType type);  // the running season
CSearchRankingRecordInfo RankingOf(Account& account, ERankingType type, const Accounts* accounts = nullptr);

}  // namespace Practice
