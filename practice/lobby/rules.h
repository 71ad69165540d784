// What time and the tables do to an account.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/account.h"

namespace Practice {

void FillNewAccount(Account& account);
void Refresh(Account& account, DateTime now);  // what has become due: chests, missions, offers

void RefreshChests(Account& account, DateTime now);
void RefreshMissions(Account& account, DateTime now);
std::vector<CRankingSeasonInfo> SeasonsAt(DateTime now);
DateTime NextMidnight(DateTime now);

}  // namespace Practice
