#include "game/devtools/panel_test_purchase.h"
#include "game/devtools/temp_in_app.h"
#include "services/services.h"
#include "tests/game/devtools/workshop_world.h"
#include "tests/platform/until.h"
#include "ui/controls.h"

namespace {
class TestPurchases : public testing::Test {
protected:
    void Buy(int button) {
        EXPECT_TRUE(workshop.touch.Tap(panel->btnBuy.at(size_t(button))));
        workshop.Run(5 * workshop.FRAME);
    }
    std::vector<std::string> Consumed() {  // what the store was asked to use up since the last time
        std::vector<std::string> products;
        for (const std::string& call : std::exchange(workshop.services->calls, {}))
            if (call.starts_with("store.Consume ")) products.push_back(call.substr(14));
        return products;
    }
    void CheckInventory(int frames = 30) {
        EXPECT_TRUE(workshop.touch.Tap(panel->btnInventory));
        workshop.Run(frames * workshop.FRAME);
    }
    using Names = std::vector<std::string>;
    WorkshopWorld workshop{"test_purchase"};
    Ref<PanelTestPurchase> panel = workshop.Find<PanelTestPurchase>();
};
}  // namespace

TEST_F(TestPurchases, AreConfirmedAtOnceWhileTheSwitchIsOn) {
    Buy(0);
    EXPECT_EQ(Consumed(), Names{});
    EXPECT_TRUE(workshop.touch.Tap(panel->serverConfirmation->Host()));
    Buy(0);  // owned already
    EXPECT_EQ(Consumed(), Names{});
    Buy(1);
    EXPECT_EQ(Consumed(), Names{"cash_500"});
    Buy(1);  // can be bought again
    EXPECT_EQ(Consumed(), Names{"cash_500"});
    EXPECT_TRUE(workshop.log.empty());
}

TEST_F(TestPurchases, ThatAreLeftAreUsedUpOneAfterTheOther) {
    for (const int button : {2, 0, 1}) Buy(button);
    workshop.services->On("store.Consume").delaySeconds = 2;
    CheckInventory(5);
    EXPECT_EQ(Consumed(), Names{"cash_1200"});
    workshop.services->On("store.Consume").delaySeconds = 0;
    CheckInventory(5);  // an impatient second tap asks for nothing twice
    EXPECT_EQ(Consumed(), Names{});
    EXPECT_TRUE(Until(*workshop.world, [] { return InAppManager::Instance().GetPurchasedList().empty(); }));
    EXPECT_EQ(Consumed(), (Names{"cash_80", "cash_500"}));
    CheckInventory();
    EXPECT_EQ(Consumed(), Names{});  // nothing is left
    EXPECT_TRUE(workshop.log.empty());
}

TEST_F(TestPurchases, ThatTheStoreRefusesToUseUpHoldNothingUp) {
    for (const int button : {0, 1}) Buy(button);
    workshop.services->On("store.Consume").next = {Outcome::Failed};
    CheckInventory();
    EXPECT_EQ(Consumed(), (Names{"cash_80", "cash_500"}));
    CheckInventory();
    EXPECT_EQ(Consumed(), Names{"cash_80"});
}

TEST_F(TestPurchases, StayWhenTheStoreDoesNotAnswer) {
    Buy(0);
    workshop.services->On("store.QueryInventory").next = {Outcome::Failed};
    CheckInventory();
    EXPECT_EQ(Consumed(), Names{});
}

namespace {
struct RealStore : Store {  // one where people pay
    void Initialise(const std::string&) override { Supported(); }
    void QueryInventory(const std::vector<std::string>&) override { InventoryRead({{.productId = "cash_80"}}, {}); }
    void Buy(const std::string& productId, const std::string&) override { Bought({.productId = productId}); }
    void Consume(const std::string&) override { ++consumed; }
    int consumed = 0;
};
}  // namespace

TEST(RealPurchases, AreNeverUsedUpByTests) {
    WorkshopWorld workshop;
    auto made = std::make_unique<RealStore>();
    RealStore& store = *made;
    Services::Get().store = std::move(made);
    workshop.Open("test_purchase");
    const auto panel = workshop.Find<PanelTestPurchase>();
    panel->serverConfirmation->SetOn(true);
    EXPECT_TRUE(workshop.touch.Tap(panel->btnBuy[0]));
    EXPECT_TRUE(workshop.touch.Tap(panel->btnInventory));
    workshop.Run(10 * workshop.FRAME);
    EXPECT_FALSE(workshop.Find<TempInAppRestore>()->CheckExistProductsToConsume({}));
    EXPECT_EQ(store.consumed, 0);
    EXPECT_FALSE(workshop.log.empty());
}
