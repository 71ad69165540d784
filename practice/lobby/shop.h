// Sells products. The battle server uses this, too, because players can buy on the result screen.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/rows.h"
#include "practice/accounts.h"

namespace Practice {

struct Purchase {
    EErrorCode Result{};
    std::optional<CChestRewardInfo> chest;       // content of the chest that the purchase has opened
    std::vector<CPurchaseEventInfo> bonusGifts;  // gifts that come with the purchase
};
// The offer for a new arena. After a match, clients show it without a check, so it has no arena once it has ended or
// was bought.
CPData_NotifyUnlockOfferInfo UnlockOfferInfo(const Account& account);
CPData_CheckIAPAck AllowPurchase(const Account& account, int32_t productID);  // returns a token for the store
Purchase Buy(const Accounts& accounts, Account& account, int32_t productID, const std::optional<CIAPInfo>& info);
std::optional<CChestRewardInfo> GiveProduct(Account& account, const CRefShopProduct_new& product);

}  // namespace Practice
