// What is bought in the store. Both servers sell.
#pragma once
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/rows.h"
#include "practice/accounts.h"

namespace Practice {

struct Purchase {
    EErrorCode Result{};
    std::optional<CChestRewardInfo> chest;  // was among the goods and is opened already
    std::vector<CPurchaseEventInfo> bonus;  // gifts that came with it
};
CPData_CheckIAPAck AllowPurchase(const Account& account, int32_t productID);  // in the store
Purchase Buy(const Accounts& accounts, Account& account, int32_t productID, const std::optional<CIAPInfo>& info);
std::optional<CChestRewardInfo> GiveProduct(Account& account, const CRefShopProduct_new& product);

}  // namespace Practice
