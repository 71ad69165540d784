// Ends the rankings' seasons, and calculates the players' places.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/accounts.h"

namespace Practice {

// Ends the seasons that are over and stores the player's results. `accounts` contains the friends to compare with.
void RefreshSeasons(Account& account, DateTime now, const Accounts* accounts = nullptr);
std::vector<CRankingSeasonInfo> SeasonsAt(DateTime now);
Season& SeasonOf(Account& account, ERankingType type);                                    // the running season
std::vector<const Account*> FriendsOf(const Accounts& accounts, const Account& account);  // without bots
CSearchRankingRecordInfo RankingOf(Account& account, ERankingType type, const std::vector<const Account*>& friends);

}  // namespace Practice
