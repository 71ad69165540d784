// Purchases, from the tap to the goods, and after interruptions.
#include <thread>

#include "core/pending.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/services/ad_just_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/gift_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/answers.h"
#include "io/json.h"
#include "services/services.h"
#include "tests/game/lobby_world.h"
#include "tests/game/products.h"

// Plays purchases through the shop, a simulated store and a simulated server, with lost answers
// and restarts in between. For real money the shop asks the server for a token, lets the store
// take the payment, sends the receipt to the server and consumes the purchase in the store after
// the answer. Purchases with in-game cash go straight to the buy request. ShopServer answers these
// requests by itself; tests that need an exact order use world.Take and world.Deliver instead. A
// purchase that is still in the store is sent again as a restore when the shop next reads the
// store's inventory.
static ShopManager& Shop() { return ShopManager::Instance(); }

namespace {
// The server's side of the shop. Grants each payment once, however often it receives the receipt.
class ShopServer {
public:
    explicit ShopServer(LobbyWorld& lobby) : world(lobby) {}
    // Answers the requests that have piled up since the last step and then advances the world, so
    // a purchase for real money needs several steps. The counter makes each token different, even
    // for the same product.
    void Step() {
        for (const auto& request : world.Take<CPData_CheckIAPReq>())
            world.Deliver(CPData_CheckIAPAck{.Token = "token" + std::to_string(++tokenCount) + "/" +
                                                      std::to_string(request.ProductID)});
        for (const auto& request : world.Take<CPData_BuyProductReq>()) {
            restoreCount += request.IAPInfo->IsRestore;
            const std::string& receipt = request.IAPInfo->Receipt;
            // An empty receipt never counts as known. Otherwise the second purchase without a
            // receipt would be taken for a repetition of the first and not be granted.
            const bool isKnown = !receipt.empty() && std::ranges::count(receipts, receipt);
            if (!isKnown) {
                grantedIDs.push_back(request.ProductID);
                receipts.push_back(receipt);
            }
            // The grant is already recorded here, so only the answer is lost. When the game sends
            // the same receipt again, isKnown is true and nothing is granted twice.
            if (losesAnswers) continue;
            world.Deliver(CPData_BuyProductAck{.Result = isKnown ? EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE
                                                                 : EErrorCode::SUCCESS});
        }
        world.Step();
    }
    void Run(int steps = 20) {
        while (steps-- > 0) Step();
    }
    LobbyWorld& world;
    int tokenCount = 0, restoreCount = 0;
    bool losesAnswers = false;
    std::vector<int32_t> grantedIDs;
    std::vector<std::string> receipts;
};

class Purchases : public testing::Test {
protected:
    // The startup queries the store and may consume products there. The server runs until this has
    // settled, and then the recorded calls are cleared so that the tests count only their own.
    Purchases() {
        world.LogIn();
        Shop().InAppInit();
        Object::Create("Attribution")->Add<AdJustManager>();
        server.Run();
        world.services->calls.clear();
    }
    // The callback is set before the purchase starts, so no result can be missed. An empty results
    // list therefore means that the callback was not called, which differs from a reported
    // failure, {false}.
    void Buy(int32_t productID) {
        Shop().onEndProduct = {nullptr, [this](bool isSuccess) { results.push_back(isSuccess); }};
        Shop().Buy(productID, EShopType::Cash);
    }
    void Restart() {  // restarts the game, logs in and queries the store
        world.Restart();
        world.LogIn();
        Shop().InAppInit();
    }
    int CountCalls(const std::string& call) const { return int(std::ranges::count(world.services->calls, call)); }
    // Asks the store itself, independently of what the shop believes. The answer comes through the
    // main thread's queue, so that has to run before the result can be read.
    std::vector<Purchase> OwnedPurchases() {
        std::vector<Purchase> ownedPurchases;
        Store& store = *Services::Get().store;
        store.InventoryRead.Add(
            &listener, [&](std::vector<Purchase> purchases, std::vector<Product>) { ownedPurchases = purchases; });
        store.QueryInventory({});
        MainThreadQueue::Run();
        // The callback writes to a local variable by reference, so it must be removed before the
        // function returns. The listener's address identifies it.
        store.InventoryRead.Remove({&listener, {}});
        return ownedPurchases;
    }
    LobbyWorld world;
    // Keeps a reference to world, which therefore has to be declared first.
    ShopServer server{world};
    Tracked listener;
    std::vector<bool> results;
};
}  // namespace

TEST_F(Purchases, KeepTheConnectionWhileTheStorePausesTheGame) {
    world.Configure("ClientNetTimeout", "1");
    Buy(GOLD_200);
    world.world->OnPause(true);
    // Really waits, a little over one second, because the connection's timeout of 1 must have run
    // out by the clock if the pause counted towards it.
    std::this_thread::sleep_for(std::chrono::milliseconds(1050));
    world.world->OnPause(false);
    EXPECT_NE(world.line->state, INetClient::EState::Closed);
}

TEST_F(Purchases, ForRealMoneyAreGrantedAndThenConsumedInTheStore) {
    Buy(CASH_80);
    // The purchase counts as processing only from the buy request on. For real money the token and
    // the store come first, whereas a purchase with in-game cash is processing at once.
    EXPECT_FALSE(Shop().IsPurchaseProcessing());
    server.Run();
    EXPECT_EQ(server.grantedIDs, std::vector{CASH_80});
    EXPECT_EQ(server.restoreCount, 0);
    EXPECT_EQ(results, std::vector{true});
    EXPECT_EQ(CountCalls("store.Consume cash_80"), 1);
    EXPECT_TRUE(OwnedPurchases().empty());
    EXPECT_FALSE(Shop().IsPurchaseProcessing());
}

// Not every store returns the token, without which the server grants nothing.
TEST_F(Purchases, IncludeTheServersTokenEvenIfTheStoreOmitsIt) {
    Store& store = *Services::Get().store;
    for (const std::string returnedToken : {"", "kept by the store"}) {
        SCOPED_TRACE(returnedToken);
        // The long delay keeps the simulated store from answering by itself, so that the test can
        // report the purchase with a payload of its choice.
        world.services->On("store.Buy").delaySeconds = 60;
        Buy(CASH_80);
        world.Deliver(CPData_CheckIAPAck{.Token = "of the server"});
        store.Bought({.productId = "cash_80", .data = "{}", .signature = "s", .payload = returnedToken});
        const auto requests = world.Take<CPData_BuyProductReq>();
        ASSERT_EQ(requests.size(), 1u);
        // The token returned by the store takes precedence, and the server's is used only if the
        // store returned none.
        EXPECT_EQ(requests[0].IAPInfo->Token, returnedToken.empty() ? "of the server" : returnedToken);
        world.Deliver(CPData_BuyProductAck{});
        // Empties the results as well, so the next round starts from nothing.
        EXPECT_EQ(std::exchange(results, {}), std::vector{true});
    }
}

TEST_F(Purchases, ForInGameCashBypassTheStore) {
    Buy(GOLD_200);
    EXPECT_TRUE(Shop().IsPurchaseProcessing());
    server.Run();
    EXPECT_EQ(server.grantedIDs, std::vector{GOLD_200});
    EXPECT_EQ(results, std::vector{true});
    // The list also records attribution calls, so a purchase with in-game cash is not tracked
    // there either.
    EXPECT_TRUE(world.services->calls.empty());
}

// The program may end after any step. Paid goods are granted once, and then the purchase is consumed in the store.
TEST(InterruptedPurchases, AreNeitherLostNorGrantedTwice) {
    // Stops the game after 0 to 11 steps, each time with and without answers, which makes 24 runs.
    // The server object outlives the restart and so remembers the receipts it has seen.
    for (int steps = 0; steps < 12; ++steps) {
        for (const bool losesAnswers : {false, true}) {
            SCOPED_TRACE(std::to_string(steps) + (losesAnswers ? " steps, answers lost" : " steps"));
            LobbyWorld world;
            ShopServer server(world);
            world.LogIn();
            Shop().InAppInit();
            server.Run();
            server.losesAnswers = losesAnswers;
            Shop().Buy(CASH_80, EShopType::Cash);
            server.Run(steps);
            // Whether the store took the payment depends on the number of steps, so it is read
            // from the store's saved file. It must be read before the restart, while the file
            // still shows the interrupted state.
            const bool isPaid =
                !ToText(Files::Read(DataFolders::Get().saved / "services.json").value_or(Bytes())).empty();

            server.losesAnswers = false;
            world.Restart();
            world.LogIn();
            Shop().InAppInit();
            server.Run();
            // A paid purchase gives exactly one grant, whether the server first sees its receipt
            // now or had already granted it and lost the answer.
            EXPECT_EQ(server.grantedIDs.size(), isPaid ? 1u : 0u);
            Shop().Buy(CASH_80, EShopType::Cash);  // only possible once the first purchase is consumed
            server.Run();
            EXPECT_EQ(server.grantedIDs.size(), isPaid ? 2u : 1u);
        }
    }
}

TEST_F(Purchases, WithoutAnAnswerAreRestoredAfterTheNextLogin) {
    server.losesAnswers = true;
    Buy(CASH_80);
    server.Run();
    EXPECT_TRUE(Shop().IsPurchaseProcessing());
    server.losesAnswers = false;

    // Goes back to connecting without a login. The purchase is still open in the store, but its
    // receipt must not be sent yet.
    AccountManager::Instance().LoadLobbyServer();
    server.Run();
    EXPECT_EQ(server.restoreCount, 0);  // not before the player is logged in
    world.LogIn();
    server.Run();
    EXPECT_EQ(server.restoreCount, 1);
    // The restore repeats a receipt that the server knows, so the count stays at 1, and the answer
    // that it was already completed is enough to consume the purchase.
    EXPECT_EQ(server.grantedIDs.size(), 1u);
    EXPECT_TRUE(OwnedPurchases().empty());
}

TEST_F(Purchases, NewPurchaseWaitsUntilARestoredOneIsFinished) {
    server.losesAnswers = true;
    Buy(CASH_80);
    server.Run();
    Restart();
    // Runs the world without the server, so the restore request stays unanswered and the test
    // controls when the answer comes.
    world.Run(0.2f);
    const auto restoreRequests = world.Take<CPData_BuyProductReq>();
    ASSERT_EQ(restoreRequests.size(), 1u);
    EXPECT_TRUE(restoreRequests[0].IAPInfo->IsRestore);

    Buy(GOLD_200);
    world.Run(0.2f);
    EXPECT_TRUE(world.Take<CPData_BuyProductReq>().empty());
    // This single answer finishes the restore and releases the waiting purchase, whose request is
    // taken below without another run.
    world.Deliver(CPData_BuyProductAck{.Result = EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE});
    EXPECT_EQ(CountCalls("store.Consume cash_80"), 1);
    // The answer belonged to the restored purchase, so it must not be reported as the result of
    // the new one.
    EXPECT_TRUE(results.empty());
    const auto buyRequests = world.Take<CPData_BuyProductReq>();
    ASSERT_EQ(buyRequests.size(), 1u);
    EXPECT_EQ(buyRequests[0].ProductID, GOLD_200);
    world.Deliver(CPData_BuyProductAck{});
    EXPECT_EQ(results, std::vector{true});
}

TEST_F(Purchases, AreRestoredOneByOne) {
    struct Case {
        EErrorCode code;
        // Expected for each product the game still sells: whether it is consumed, and whether it
        // is reported to attribution. An already completed purchase is consumed but not reported,
        // and a refused one is neither.
        int consumedCount, reportedCount;
    };
    for (const Case& test : {Case{EErrorCode::SUCCESS, 1, 1}, Case{EErrorCode::SHOP_ALREADY_COMPELTED_PURCHASE, 1, 0},
                             Case{EErrorCode::NOT_ENOUGH_GOLD, 0, 0}}) {
        SCOPED_TRACE(NameOf(test.code));
        world.services->On("store.Buy");
        // Buys directly in the store, past the shop, which leaves three open purchases for the
        // next start. The game has no product for the second one and must skip it without blocking
        // cash_500.
        for (const char* id : {"cash_80", "no_longer_sold", "cash_500"}) Services::Get().store->Buy(id, "p");
        MainThreadQueue::Run();
        Restart();
        Object::Create("Attribution")->Add<AdJustManager>();
        Services::Get().attribution->Start("token");
        world.Run(0.2f);
        for (const int32_t id : {CASH_80, CASH_500}) {
            const auto requests = world.Take<CPData_BuyProductReq>();
            // Exactly one request at a time: cash_500 has to wait for the answer to cash_80, but
            // follows even if that was a refusal.
            ASSERT_EQ(requests.size(), 1u);
            EXPECT_EQ(requests[0].ProductID, id);
            EXPECT_EQ(requests[0].IAPInfo->Token, "p");
            world.Deliver(CPData_BuyProductAck{.Result = test.code});
            world.Run(0.1f);
        }
        EXPECT_TRUE(world.Take<CPData_BuyProductReq>().empty());
        EXPECT_EQ(CountCalls("store.Consume cash_80"), test.consumedCount);
        EXPECT_EQ(std::ranges::count_if(world.services->calls,
                                        [](const std::string& call) { return call.starts_with("attribution.Track"); }),
                  2 * test.reportedCount);
        // Clears what the round has left in the store, or it would be restored in the next round
        // as well.
        for (const Purchase& purchase : OwnedPurchases()) Services::Get().store->Consume(purchase.productId);
        MainThreadQueue::Run();
    }
}

TEST_F(Purchases, AllProductsAreConsumedIfTheStoreListsNoPurchases) {
    Restart();
    world.Run(0.2f);
    // With an empty inventory the shop consumes every product ID once as a precaution against
    // purchases the store does not mention.
    for (const std::string& id : DataManager::GetProductIDList()) EXPECT_EQ(CountCalls("store.Consume " + id), 1) << id;
}

TEST_F(Purchases, StartedDuringAStoreInventoryQueryAreStillGranted) {
    world.Restart();
    world.LogIn();
    // The inventory answer takes 0.03 s and the payment 0.1 s, so the empty inventory arrives
    // while the purchase is still under way.
    world.services->On("store.QueryInventory").delaySeconds = 0.03f;
    world.services->On("store.Buy").delaySeconds = 0.1f;
    world.services->calls.clear();
    Shop().InAppInit();
    while (!CountCalls("store.QueryInventory")) server.Step();
    Buy(CASH_80);
    while (results.empty()) server.Step();
    EXPECT_EQ(CountCalls("store.Consume cash_500"), 1);
    // A count of 2 would mean that the consumption of all products had included the one being
    // bought. cash_500 shows that it did take place.
    EXPECT_EQ(CountCalls("store.Consume cash_80"), 1);
    EXPECT_EQ(server.grantedIDs, std::vector{CASH_80});
}

TEST_F(Purchases, RefusedByTheStoreNeverCallTheResultCallback) {
    // Applies to one call only, so the last purchase of this test succeeds.
    world.services->On("store.Buy").next = {Outcome::Cancelled};
    Buy(PIT_CREW_PACKAGE);  // contains a chest
    server.Run();
    EXPECT_TRUE(results.empty());
    EXPECT_TRUE(server.grantedIDs.empty());
    // The purchase had subscribed to the chest's contents. If that subscription stayed, a later
    // chest would be taken for part of the cancelled package.
    EXPECT_FALSE(bool(QueltoNetwork::Instance().OnOpenChestAck));
    EXPECT_FALSE(bool(Shop().onEndProduct));

    Buy(PIT_CREW_PACKAGE);
    world.Deliver(CPData_CheckIAPAck{.Result = EErrorCode::NOT_ENOUGH_GOLD});
    EXPECT_FALSE(bool(QueltoNetwork::Instance().OnOpenChestAck));
    // Discards the request that was answered by hand, or the server would answer it again in the
    // run below.
    world.Take<CPData_CheckIAPReq>();

    Buy(CASH_80);
    server.Run();
    EXPECT_EQ(results, std::vector{true});
}

TEST_F(Purchases, RefusedByTheServerReportFailure) {
    int chestOpeningCount = 0;
    QueltoNetwork::Instance().OnOpenChestAck.Add(nullptr, [&](const auto&, EErrorCode) { ++chestOpeningCount; });
    Buy(GOLD_200);
    world.Take<CPData_BuyProductReq>();
    world.Deliver(CPData_BuyProductAck{.Result = EErrorCode::NOT_ENOUGH_CASH});
    EXPECT_EQ(results, std::vector{false});
    EXPECT_FALSE(Shop().IsPurchaseProcessing());
    world.Deliver(CPData_OpenChestAck{});
    EXPECT_EQ(chestOpeningCount, 1) << "other subscribers must stay";
    // A failed purchase does not ask for the list of products that can no longer be bought, unlike
    // the finished package further down.
    EXPECT_EQ(world.Take(C2LSProtocol::NonPurchaseReq), 0);
}

TEST_F(Purchases, PaidButRefusedByTheServerAreGrantedAtTheNextLogin) {
    Buy(CASH_80);
    world.Deliver(CPData_CheckIAPAck{.Token = "t"});
    world.Run(0.1f);
    ASSERT_EQ(world.Take<CPData_BuyProductReq>().size(), 1u);
    world.Deliver(CPData_BuyProductAck{.Result = EErrorCode::DATABASE_ERROR});
    world.Take<CPData_CheckIAPReq>();
    // Queries the store again. The refused purchase was not consumed, so it is still there, and
    // the server now sees its receipt for the first time.
    Shop().InAppInit();
    server.Run();
    EXPECT_EQ(server.grantedIDs.size(), 1u);
    Buy(CASH_80);  // a new purchase, with a receipt of its own
    server.Run();
    EXPECT_EQ(server.grantedIDs.size(), 2u);
}

// The chest's contents and the answer to the purchase may arrive in either order.
TEST_F(Purchases, ChestPurchaseIsFinishedOnceTheChestsContentsArrive) {
    for (const bool isChestFirst : {true, false}) {
        SCOPED_TRACE(isChestFirst);
        results.clear();
        int finishedChestCount = 0;
        Buy(SILVER_CHEST);
        Shop().onEndChest = {nullptr, [&] { ++finishedChestCount; }};
        const auto deliverChest = [&] {
            world.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 2}});
        };
        if (isChestFirst) deliverChest();
        // The contents alone must not finish the purchase, since the server has not confirmed it
        // yet.
        EXPECT_TRUE(results.empty());
        world.Deliver(CPData_BuyProductAck{});
        if (!isChestFirst) deliverChest();
        EXPECT_EQ(results, std::vector{true});
        EXPECT_EQ(finishedChestCount, 1);
        // The subscription ends with the purchase; otherwise the next round would start with two.
        EXPECT_FALSE(bool(QueltoNetwork::Instance().OnOpenChestAck));
    }
}

// Entering card details can take longer than the game waits for an answer.
TEST_F(Purchases, PackageWithAChestIsFinishedAfterALongPayment) {
    world.services->On("store.Buy").delaySeconds = 60;
    Buy(PIT_CREW_PACKAGE);
    world.Deliver(CPData_CheckIAPAck{.Token = "t"});
    // Waits longer than the limit for server answers. The purchase must keep its chest
    // subscription during this time, or the contents delivered below would be missed.
    world.Run(Waiting::SERVER_TIMEOUT + 1);
    Services::Get().store->Bought({.productId = "package_pitcrew"});
    world.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 2}});
    world.Deliver(CPData_BuyProductAck{});
    EXPECT_EQ(results, std::vector{true});
}

TEST_F(Purchases, PackagePurchaseIsFinishedOnceItsGiftsAreReceived) {
    Buy(STARTER_PACKAGE);
    world.Step();
    world.Deliver(CPData_CheckIAPAck{.Token = "t"});
    world.Run(0.1f);
    world.Deliver(CPData_NotifyGiftInfo{
        .GiftInfos = {{.GiftID = 5, .GiftType = EGiftType::PurchaseEvent, .ItemType = EItemType::Gold},
                      {.GiftID = 6, .GiftType = EGiftType::System, .ItemType = EItemType::Gold}}});
    // Only event 5 matches a delivered gift. Event 99 has none and must not keep the purchase
    // waiting.
    world.Deliver(CPData_NotifyPurchaseEvent{.PurchaseEvents = {{.GiftID = 99}, {.GiftID = 5}}});
    world.Deliver(CPData_BuyProductAck{});
    // The server has confirmed the purchase, but gift 5 is not received yet, so the result has to
    // wait.
    EXPECT_TRUE(results.empty());
    world.Run(1.1f);
    const auto requests = world.Take<CPData_RecvGiftReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].GiftID, 5);
    world.Deliver(CPData_RecvGiftAck{.RecvedGiftID = 5});
    EXPECT_EQ(results, std::vector{true});
    EXPECT_EQ(world.Take(C2LSProtocol::NonPurchaseReq), 1);
    // Gift 6 does not belong to the purchase. It is neither requested nor removed here, although
    // gifts of its type otherwise come before purchase events.
    EXPECT_EQ(GiftManager::Instance().GetCount(), 1);
}

TEST_F(Purchases, ReceiptContainsTheStoresSignedDataUnchanged) {
    // The data mixes an escaped and a raw umlaut, an escaped line break and a real one. A
    // signature covers the exact bytes, so putting the data into the receipt's JSON and reading it
    // back must not change a single one.
    const Purchase purchase{.productId = "a", .data = "{\"x\": \"\\u00e4 \xc3\xa4\\n\"}\n", .signature = "s+/=="};
    const auto info = InAppManager::PurchasedProductInfo::Of(purchase);
    EXPECT_TRUE(info.receipt.starts_with(R"({"PurchaseData":")"));
    const Value receipt = ReadJson(info.receipt);
    EXPECT_EQ(receipt["PurchaseData"].As<std::string>(), purchase.data);
    EXPECT_EQ(receipt["Signature"].As<std::string>(), purchase.signature);
}
