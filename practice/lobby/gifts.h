// The gift box, and match fees, which are refunded through it.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "practice/account.h"

namespace Practice {

// An account with this many gifts receives refunds and restored purchases directly. Players can cause endless ones, and
// each gift slows down all later changes of the account.
constexpr size_t MAX_GIFTS = 200;

void AddGift(Account& account, EGiftType type, EItemType itemType, int64_t id, int64_t amount,
             std::string comments = "");
void AddGiftChest(Account& account, EGiftType type);  // rewards linking an account to Facebook, or a like there
void RemoveExpiredGifts(Account& account, DateTime now);
EErrorCode ReceiveGift(Account& account, int64_t giftID, std::optional<CChestRewardInfo>& openedChest);

// A match's fee is recorded until the match has a result. Without one, the fee is refunded as a gift.
void PayStake(Account& account, int64_t room, int64_t gold);
void Refund(Account& account, int64_t room);

// Players can always pay the first arena's fee. After a defeat, a gift brings the missing coins and tells the player
// why. Players who spend their last coins in the lobby keep the fee.
void RefundMissingFee(Account& account);
void KeepFee(Account& account);

}  // namespace Practice
