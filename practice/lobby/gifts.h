// The gift box, and the fee of a match, which comes back through it.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/account.h"

namespace Practice {

void AddGift(Account& account, EGiftType type, EItemType item, int64_t id, int64_t amount, std::string comments = "");
EErrorCode ReceiveGift(Account& account, int64_t giftID, std::optional<CChestRewardInfo>& chest);

// The fee of a match: kept apart until the match is over, given back as a gift when it never ends.
void PayStake(Account& account, int64_t room, int64_t gold);
void Refund(Account& account, int64_t room);

}  // namespace Practice
