// What players can ask of the lobby.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/lobby/lobby.h"

namespace Practice {

// -- the shop
CPData_NonPurchaseAck NonPurchase(Player& player);

// -- rankings
CPData_SearchRankingRecordAck SearchRankingRecord(Player& player, const CPData_SearchRankingRecordReq& request);

}  // namespace Practice
