// Players get everything that they have paid for exactly once, even if the server is killed right after its answer, the
// disk is full, or a receipt is sent twice.
#include "tests/platform/full_disk.h"
#include "tests/practice/direct_servers.h"

namespace {

constexpr int CASH_PRODUCT_ID = 1002, GOLD_PRODUCT_ID = 2001;

// PurchaseData is itself a JSON text within the outer JSON, so its quotes are escaped. For the
// order a, it contains {"orderId":"a","productId":"cash_500"}. The ID is inserted as it is and
// must not contain quotes or backslashes.
std::string Receipt(const std::string& orderID) {
    return R"({"PurchaseData":"{\"orderId\":\")" + orderID +
           R"(\",\"productId\":\"cash_500\"}","Signature":"practice"})";
}

using LinkedAccounts = DirectServerTest;
using Transactions = DirectServerTest;

// One way to receive goods, reduced to an error code so that the tests can treat them alike. It
// must be possible to call execute again for the same client, as the full-disk test does after a
// failure.
struct Deal {
    const char* name;
    bool isInBattle;
    std::function<EErrorCode(DirectClient&)> execute;
};
const Deal DEALS[] = {
    // The second value is true if the battle server handles the request, and false for the lobby server.
    {"a purchase in the store", false,
     [](DirectClient& client) {
         const CIAPInfo info{.Token = "1", .StoreType = EStoreType::AOS, .Receipt = Receipt("a")};
         return client.Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = CASH_PRODUCT_ID, .IAPInfo = info})
             .Result;
     }},
    {"gold for cash", false,
     [](DirectClient& client) {
         return client.Ask<CPData_BuyProductAck>(CPData_BuyProductReq{.ProductID = GOLD_PRODUCT_ID}).Result;
     }},
    {"a gift", false,
     [](DirectClient& client) { return client.Ask<CPData_RecvGiftAck>(CPData_RecvGiftReq{.GiftID = 1}).ErrorCode; }},
    {"a free chest", false,
     [](DirectClient& client) {
         return client.Ask<CPData_OpenChestAck>(CPData_OpenChestReq{.ChestType = EChestType::Free}).ErrorCode;
     }},
    {"the roulette", false,
     [](DirectClient& client) {
         return client.Ask<CPData_PlayRouletteAck>(CPData_PlayRouletteReq{.RouletteID = 1}).ErrorCode;
     }},
    {"a purchase in the store, after a match", true,
     [](DirectClient& client) {
         // The receipt b differs from the a of the first deal because a receipt that was used once
         // is refused later.
         return client
             .Ask<CPData_BuyProductAck4BS>(CPData_BuyProductReq4BS{
                 .ProductID = CASH_PRODUCT_ID, .StoreType = EStoreType::AOS, .Token = "1", .Receipt = Receipt("b")})
             .Result;
     }},
    {"gold for cash, after a match", true,
     [](DirectClient& client) {
         return client.Ask<CPData_BuyProductAck4BS>(CPData_BuyProductReq4BS{.ProductID = GOLD_PRODUCT_ID}).Result;
     }},
    {"a gift, after a match", true,
     [](DirectClient& client) {
         return client.Ask<CPData_RecvGiftAck4BS>(CPData_RecvGiftReq4BS{.GiftID = 1}).ErrorCode;
     }},
    {"the chest won while all slots were full", true,
     [](DirectClient& client) {
         return client.Ask<CPData_OpenReserveWinChestAck>(CPData_OpenReserveWinChestReq{}).ErrorCode;
     }},
};
// Refers to the entry by its position, so the store purchase must remain the first one.
const Deal& STORE_PURCHASE = DEALS[0];

// Each deal must be complete on the disk when its first message arrives, since the server could be
// killed at that moment. The goods in the copied data must differ from those before the deal and
// equal those after it.
TEST_F(Transactions, AreSavedBeforeTheClientReceivesAnything) {
    for (const Deal& deal : DEALS) {
        SCOPED_TRACE(deal.name);
        const auto lobbyClient = Enter();
        const auto battleClient = deal.isInBattle ? EnterBattle(*lobbyClient) : nullptr;
        DirectClient& buyer = battleClient ? *battleClient : *lobbyClient;
        const std::string oldGoods = DescribeGoods(*servers->accounts.Find(login.PID));
        std::string savedGoods;
        buyer.OnMessage = [&] {  // copies the data as soon as a message arrives
            // Only the first message counts: if later ones replaced savedGoods, goods that were
            // saved too late would go unnoticed. A separate Accounts object opens the copy, so it
            // shows what is on the disk and not what the running server has in memory.
            if (savedGoods.empty()) savedGoods = DescribeGoods(*Accounts(CopyData() / "accounts.db").Find(login.PID));
        };
        EXPECT_EQ(deal.execute(buyer), EErrorCode::SUCCESS);
        EXPECT_NE(savedGoods, oldGoods);
        EXPECT_EQ(savedGoods, DescribeGoods(*servers->accounts.Find(login.PID)));
    }
}

// A failed deal must change nothing, and the same request must succeed afterwards. For the store
// purchase, this means that the failure must not use up its receipt.
TEST_F(Transactions, AreRefusedWhileTheDiskIsFull) {
    for (const Deal& deal : DEALS) {
        SCOPED_TRACE(deal.name);
        const auto lobbyClient = Enter();
        const auto battleClient = deal.isInBattle ? EnterBattle(*lobbyClient) : nullptr;
        DirectClient& buyer = battleClient ? *battleClient : *lobbyClient;
        const std::string oldGoods = DescribeGoods(*servers->accounts.Find(login.PID));
        {
            // Leaving this block destroys the object and so ends the full state of the disk before
            // the deal is tried again.
            const FullDisk fullDisk(1);
            EXPECT_EQ(deal.execute(buyer), EErrorCode::DATABASE_ERROR);
        }
        EXPECT_EQ(DescribeGoods(*servers->accounts.Find(login.PID)), oldGoods);
        EXPECT_EQ(deal.execute(buyer), EErrorCode::SUCCESS);
    }
}

TEST_F(Transactions, AreGrantedOncePerReceipt) {
    const auto firstClient = Enter();
    EXPECT_EQ(STORE_PURCHASE.execute(*firstClient), EErrorCode::SUCCESS);
    const auto secondClient = Enter();
    EXPECT_EQ(STORE_PURCHASE.execute(*secondClient), EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE);
    // The login is that of the player who entered last, so this checks the account whose purchase
    // was refused.
    EXPECT_EQ(servers->accounts.Find(login.PID)->cash, 1000);
}

TEST_F(Transactions, RefundTheFeeIfTheServerEndsDuringAMatch) {
    const auto lobbyClient = Enter();
    const auto battleClient = EnterBattle(*lobbyClient);
    EXPECT_EQ(servers->accounts.Find(login.PID)->gold, 950);
    PassTime(10);
    const auto refundedGoldIn = [&](const Path& folder) {  // refunded gold after a server start with this data folder
        // These servers exist only during this call, so each call is a separate start with
        // whatever the previous one saved in the folder.
        const DirectServers newServers(folder);
        int64_t sum = 0;
        for (const CGiftInfo& gift : newServers.accounts.Find(login.PID)->gifts)
            sum += gift.GiftType == EGiftType::RefundEntryFee ? gift.ItemValue : 0;
        return sum;
    };
    const Path folder = CopyData();
    EXPECT_EQ(refundedGoldIn(folder), 50);
    // The second start must find the refund of the first one and not add another 50.
    EXPECT_EQ(refundedGoldIn(folder), 50);

    battleClient->Send(C2BSProtocol::NotifyCompleteReadyToStartBattleField);
    PassTime(200);  // until the match has ended
    // The match has ended normally, so the fee stays spent. This needs a new copy because the
    // folder above holds the state from during the match.
    EXPECT_EQ(refundedGoldIn(CopyData()), 0);
}

TEST_F(LinkedAccounts, AcceptAllTheirDevicesAfterAServerCrash) {
    const CPData_InterlockFacebookReq linkRequest{.FacebookUserID = "300000000000000"};
    const auto ownerClient = Enter();
    const CPData_LoginAck ownerLogin = login;
    EXPECT_EQ(ownerClient->Ask<CPData_InterlockFacebookAck>(linkRequest).AccessKey, ownerLogin.AccessKey);
    const auto otherClient = Enter();
    std::string key;
    // Linking repeatedly must not push the owner's key out of the saved account. The last key and
    // the owner's are then both tried with the owner's PID, on servers that know only the copied
    // files.
    for (int i = 0; i < 12; ++i) key = otherClient->Ask<CPData_InterlockFacebookAck>(linkRequest).AccessKey;
    DirectServers newServers(CopyData());
    for (const std::string& accessKey : {key, ownerLogin.AccessKey}) {
        DirectClient client(newServers.lobby.peers);
        EXPECT_EQ(client.Login(ownerLogin.PID, accessKey).ErrorCode, EErrorCode::SUCCESS);
    }
}

// The rewards are taken while the clock is 400 days ahead, so their next dates could be saved far
// in the future. After the clock is corrected, a server start must leave none of them later than
// the next midnight, or the player would wait for more than a year.
TEST_F(Transactions, WrongClockDelaysFreeRewardsByADayAtMost) {
    const auto lobbyClient = Enter();
    m_now = After(m_now, 400 * 86400.0);
    PassTime(2);
    lobbyClient->Ask<CPData_PlayRouletteAck>(CPData_PlayRouletteReq{.RouletteID = 1});
    lobbyClient->Ask<CPData_OpenChestAck>(CPData_OpenChestReq{.ChestType = EChestType::Free});
    lobbyClient->Send(C2LSProtocol::RewardVideoAdsReq);
    m_now = After(m_now, -400 * 86400.0);
    DateTime::SetClock([this] { return m_now; });  // the next start uses the corrected clock
    DirectServers newServers(CopyData());
    DirectClient client(newServers.lobby.peers);
    EXPECT_EQ(client.Login(login.PID, login.AccessKey).ErrorCode, EErrorCode::SUCCESS);
    const DateTime tomorrow = NextMidnight(m_now);
    const Account& account = *newServers.accounts.Find(login.PID);
    EXPECT_LE(account.freeChests.nextCharge, tomorrow);
    EXPECT_LE(account.killChest.nextRefresh, tomorrow);
    EXPECT_LE(account.missions.NextRefreshTime, tomorrow);
    EXPECT_LE(account.videos.nextReset, tomorrow);
    EXPECT_LE(account.nextFreeRoulette, tomorrow);
    EXPECT_TRUE(account.seasonResults.empty());
}

}  // namespace
