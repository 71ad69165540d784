// Opening chests.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/account.h"

namespace Practice {

void AcceptOfferedChest(Account& account);
// What is in it is given, or offered where the player may have it filled anew.
CChestRewardInfo OpenFor(Account& account, EChestType type, int32_t slot, int32_t chestID);
// Of the chest that was won while all slots were full. No answer: what was offered is accepted.
std::optional<CPData_OpenChestAck> OpenReservedChest(Account& account, EOpenChestOptions options);

}  // namespace Practice
