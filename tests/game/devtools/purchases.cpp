/*
 * Checks buying in the purchase test scene, and consuming purchases so that they can be bought
 * again. The fixture taps the panel's buttons and reads the consumed products from the calls that
 * the local services record. With the server confirmation on, a new purchase is consumed at once;
 * otherwise it stays owned until a tap on the inventory button. The last test puts in a store of
 * its own, where nothing may be consumed.
 */
#include "game/devtools/panel_test_purchase.h"
#include "game/devtools/temp_in_app.h"
#include "services/services.h"
#include "tests/game/devtools/developer_scene.h"
#include "tests/platform/until.h"
#include "ui/controls.h"

namespace {
class TestPurchases : public testing::Test {
protected:
    void Buy(int button) {
        EXPECT_TRUE(scene.touch.Tap(panel->btnBuy.at(size_t(button))));
        scene.Run(5 * scene.FRAME);
    }
    std::vector<std::string> TakeConsumedProducts() {  // products consumed since the last call
        std::vector<std::string> products;
        // Exchanging the list for an empty one makes each call report new entries only. The prefix
        // "store.Consume " has 14 characters, so what follows it is the product.
        for (const std::string& call : std::exchange(scene.services->calls, {}))
            if (call.starts_with("store.Consume ")) products.push_back(call.substr(14));
        return products;
    }
    // The default of 30 frames leaves time for several requests in a row; tests pass fewer to look
    // at the state in between.
    void TapInventory(int frames = 30) {
        EXPECT_TRUE(scene.touch.Tap(panel->btnInventory));
        scene.Run(frames * scene.FRAME);
    }
    using Products = std::vector<std::string>;
    DeveloperScene scene{"test_purchase"};
    // Has to be declared after scene, because members are initialised in this order and the panel
    // is looked up in the open scene.
    Ref<PanelTestPurchase> panel = scene.Find<PanelTestPurchase>();
};
}  // namespace

TEST_F(TestPurchases, AreConsumedAtOnceIfTheServerConfirmsThem) {
    Buy(0);
    EXPECT_EQ(TakeConsumedProducts(), Products{});
    EXPECT_TRUE(scene.touch.Tap(panel->serverConfirmation->Host()));
    Buy(0);  // owned already
    // Switching the confirmation on doesn't reach back to a purchase made before.
    EXPECT_EQ(TakeConsumedProducts(), Products{});
    Buy(1);
    EXPECT_EQ(TakeConsumedProducts(), Products{"cash_500"});
    Buy(1);  // can be bought again
    EXPECT_EQ(TakeConsumedProducts(), Products{"cash_500"});
    EXPECT_TRUE(scene.log.empty());
}

TEST_F(TestPurchases, AreConsumedOneAfterTheOther) {
    // The buttons 2, 0 and 1 buy cash_1200, cash_80 and cash_500, and the products are consumed in
    // the order of buying.
    for (const int button : {2, 0, 1}) Buy(button);
    // The delay outlasts the 5 frames after each tap, so the first request is still open when the
    // second tap comes.
    scene.services->On("store.Consume").delaySeconds = 2;
    TapInventory(5);
    EXPECT_EQ(TakeConsumedProducts(), Products{"cash_1200"});
    scene.services->On("store.Consume").delaySeconds = 0;
    TapInventory(5);  // a second tap doesn't repeat the request
    EXPECT_EQ(TakeConsumedProducts(), Products{});
    // Once the first request is answered, the other two follow without another tap.
    EXPECT_TRUE(Until(*scene.world, [] { return InAppManager::Instance().GetPurchasedList().empty(); }));
    EXPECT_EQ(TakeConsumedProducts(), (Products{"cash_80", "cash_500"}));
    TapInventory();
    EXPECT_EQ(TakeConsumedProducts(), Products{});  // nothing is left
    EXPECT_TRUE(scene.log.empty());
}

TEST_F(TestPurchases, AreConsumedLaterIfTheStoreRefusesAtFirst) {
    for (const int button : {0, 1}) Buy(button);
    // Only the first request fails. The run goes on to cash_500 all the same, and cash_80 stays
    // owned, so the second tap has just that one left to consume.
    scene.services->On("store.Consume").next = {Outcome::Failed};
    TapInventory();
    EXPECT_EQ(TakeConsumedProducts(), (Products{"cash_80", "cash_500"}));
    TapInventory();
    EXPECT_EQ(TakeConsumedProducts(), Products{"cash_80"});
}

TEST_F(TestPurchases, AreNotConsumedWhenTheStoreDoesNotAnswer) {
    Buy(0);
    // Without an inventory nothing is consumed, although cash_80 has been bought.
    scene.services->On("store.QueryInventory").next = {Outcome::Failed};
    TapInventory();
    EXPECT_EQ(TakeConsumedProducts(), Products{});
}

namespace {
struct RealStore : Store {  // simulates a store that takes real money
    void Initialise(const std::string&) override { StoreSupported(); }
    // Reports cash_80 as owned on each query, so there is something that could be consumed.
    void QueryInventory(const std::vector<std::string>&) override { InventoryRead({{.productId = "cash_80"}}, {}); }
    void Buy(const std::string& productId, const std::string&) override { Bought({.productId = productId}); }
    void Consume(const std::string&) override { ++consumeCount; }
    int consumeCount = 0;
};
}  // namespace

TEST(RealPurchases, AreNeverConsumedByTests) {
    DeveloperScene scene;
    auto newStore = std::make_unique<RealStore>();
    // The reference is taken before the pointer is moved, and is valid while the services own the
    // store. The swap comes before the scene opens, so the scene meets this store from the start.
    RealStore& store = *newStore;
    Services::Get().store = std::move(newStore);
    scene.Open("test_purchase");
    const auto panel = scene.Find<PanelTestPurchase>();
    panel->serverConfirmation->SetOn(true);
    EXPECT_TRUE(scene.touch.Tap(panel->btnBuy[0]));
    EXPECT_TRUE(scene.touch.Tap(panel->btnInventory));
    scene.Run(10 * scene.FRAME);
    // Makes the check directly too, not just through the panel's buttons.
    EXPECT_FALSE(scene.Find<TempInAppRestore>()->CheckExistProductsToConsume({}));
    EXPECT_EQ(store.consumeCount, 0);
    // Holding back isn't silent: there has to be a message.
    EXPECT_FALSE(scene.log.empty());
}
