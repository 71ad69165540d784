// Opens chests, and gives or offers their content.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/account.h"

namespace Practice {

void AcceptOfferedChest(Account& account);
// If the player has not accepted the content of an opened chest, the game may have been closed before showing it. So
// the chest comes again, as a gift.
void ReturnOfferedChest(Account& account);
// Opens a chest that came back as a gift: the offered one, or one that had to make room for a won chest.
std::optional<CChestRewardInfo> OpenReturnedChest(Account& account, int32_t chestID);
// Gives the chest's content, or only offers it if the player may pay to exchange it for new random content.
CChestRewardInfo OpenChestFor(Account& account, EChestType type, int32_t slot, int32_t chestID);
// Opens the chest won while all slots were full. Returns nullopt when the player accepts its content.
std::optional<CPData_OpenChestAck> OpenReservedChest(Account& account, EOpenChestOptions options);

}  // namespace Practice
