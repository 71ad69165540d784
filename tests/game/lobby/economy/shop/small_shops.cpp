// The two popups that sell gold and cash when the player can't afford something.
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/managers/state/shop_manager.h"
#include "game/net/protocol/battle_messages.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/lobby_screens.h"
#include "game/screens/panel_wait_popup.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "tests/platform/until.h"

// Plays both the player and the server for the gold and cash popups, then checks what the player
// sees and what the client sends. The openers store the popup in coinShop or cashShop, which the
// tests use for taps and labels. A purchase moves on only when the test delivers the money notice
// and then the acknowledgement, and confirms the popup that shows the goods. Untaken requests stay
// in home, so a later Take can also return earlier ones.
struct ShopPopups : testing::Test {
    HomeWorld home;
    Ref<PanelShopCoinPopup> coinShop;
    Ref<PanelShopCashPopup> cashShop;

    // The amounts in the tests build on this balance of 500 gold and 300 cash: a purchase that
    // ends at 2,900 and 200 stands for 2,400 gold at a price of 100 cash.
    ShopPopups() {
        home.AddInstalledBundles();
        home.Open();
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 500, .Cash = 300});
    }
    // ASSERT_TRUE needs a function that returns void, so the popup is handed over in a field. The
    // second of running lets it appear before the lookup.
    void OpenCoinShop() {
        LobbyScreens::Get().OfferGold();
        home.Run(1);
        coinShop = PrefabManager::Shown<PanelShopCoinPopup>();
        ASSERT_TRUE(coinShop);
    }
    void OpenCashShop() {
        LobbyScreens::Get().OfferCash();
        home.Run(1);
        cashShop = PrefabManager::Shown<PanelShopCashPopup>();
        ASSERT_TRUE(cashShop);
    }
    // The number is the cell's position among the grid's children, counted from 0: cell 2 of the
    // gold shop requests product 2003. The result is false while touches are blocked.
    bool TapCell(const Ref<Grid>& grid, int number) { return home.touch.Tap(grid->Host()->Child(number)); }
    // Confirms the popup that shows the purchase, and answers the request for the list of sold-out products.
    void ConfirmPurchase() {
        home.Run(0.5f);
        const Ref<PanelBuyPopup> purchasePopup = PrefabManager::Shown<PanelBuyPopup>();
        ASSERT_TRUE(purchasePopup);
        EXPECT_TRUE(home.touch.Tap(purchasePopup->btnConfirm));
        home.Run(0.3f);
        // In the lobby, confirming makes the client ask for this list exactly once, and the shop
        // continues after the answer.
        EXPECT_EQ(home.Take(C2LSProtocol::NonPurchaseReq), 1);
        home.Deliver(CPData_NonPurchaseAck{});
    }
    // The button belongs to the lobby screen, so a successful tap shows that a closed popup left
    // no block behind.
    bool AreTouchesAccepted() { return home.touch.Tap(home.screen->BtnMissionList); }  // also opens the missions
};

TEST_F(ShopPopups, CountUpBoughtGoldAndClose) {
    OpenCoinShop();
    Look(*home.world, "short-coins");
    EXPECT_TRUE(TapCell(coinShop->grid, 2));
    const auto requests = home.Take<CPData_BuyProductReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].ProductID, 2003);
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 2900, .Cash = 200});
    home.Deliver(CPData_BuyProductAck{});
    ConfirmPurchase();
    home.Run(0.3f);
    Look(*home.world, "short-coins-count");
    // The result of the tap does not matter here, only that no second request goes out while the
    // gold is counted up.
    TapCell(coinShop->grid, 3);
    EXPECT_TRUE(home.Take<CPData_BuyProductReq>().empty()) << "each opening must allow only one purchase";
    home.Run(1.1f);
    EXPECT_EQ(coinShop->labelCoin->text, "2,900");
    EXPECT_EQ(coinShop->labelCash->text, "200");
    // By now the labels have reached the final balance. The gold shop then closes by itself,
    // without a tap.
    home.Run(1);
    EXPECT_FALSE(coinShop->IsActive());
    EXPECT_TRUE(AreTouchesAccepted());

    OpenCoinShop();
    EXPECT_TRUE(TapCell(coinShop->grid, 3));
    EXPECT_EQ(home.Take<CPData_BuyProductReq>().size(), 1u) << "reopening must allow another purchase";
}

TEST_F(ShopPopups, OfferGemsWhenThePlayerCannotPayForGold) {
    OpenCoinShop();
    EXPECT_TRUE(TapCell(coinShop->grid, 5));
    // The refusal makes the client open the cash shop on top of the gold shop, which stays open
    // beneath it.
    home.Deliver(CPData_BuyProductAck{.Result = EErrorCode::NOT_ENOUGH_CASH});
    home.Run(1);
    cashShop = PrefabManager::Shown<PanelShopCashPopup>();
    ASSERT_TRUE(cashShop);
    Look(*home.world, "short-cash");
    EXPECT_TRUE(TapCell(cashShop->uiShopCash->grid, 1));
    home.Deliver(CPData_CheckIAPAck{.Token = "token"});
    home.Run(0.2f);
    const auto requests = home.Take<CPData_BuyProductReq>();
    // The first request is the refused one for gold, which was not taken before. The second is for
    // the cash product.
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[1].ProductID, 1002);
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 500, .Cash = 800});
    home.Deliver(CPData_BuyProductAck{});
    ConfirmPurchase();
    home.Run(2);
    EXPECT_EQ(cashShop->labelCash->text, "800");
    // Unlike the gold shop, the cash shop stays open after a purchase, so the test has to close
    // it.
    EXPECT_TRUE(home.touch.Tap(cashShop->btnClose));
    home.Run(0.5f);
    EXPECT_FALSE(cashShop->IsActive());
    EXPECT_EQ(coinShop->labelCash->text, "800");
    EXPECT_EQ(Read(FindByField(home.top, "labelCash")), "800");
    EXPECT_TRUE(TapCell(coinShop->grid, 5)) << "the gold shop must be usable again";
    EXPECT_EQ(home.Take<CPData_BuyProductReq>().size(), 1u);
}

TEST_F(ShopPopups, StayOpenUntilTheStoreAnswers) {
    OpenCashShop();
    home.services->On("store.Buy").next = {Outcome::Cancelled};
    home.services->On("store.Buy").delaySeconds = 1;  // real time, longer than the taps below
    EXPECT_TRUE(TapCell(cashShop->uiShopCash->grid, 0));
    home.Deliver(CPData_CheckIAPAck{.Token = "token"});
    home.touch.PressKey(Key::Escape);
    // One frame lets the popup handle Escape, which must not close it while the store is still
    // busy.
    home.Step();
    EXPECT_FALSE(TapCell(cashShop->uiShopCash->grid, 0)) << "touches must be blocked until the store answers";
    // The store's delay passes in real time, so the test waits for the wait popup to vanish
    // instead of running a fixed time.
    EXPECT_TRUE(Until(*home.world, [] { return !PrefabManager::Shown<PanelWaitPopup>(); }));
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(cashShop->IsActive());
    EXPECT_TRUE(home.Take<CPData_BuyProductReq>().empty());
    EXPECT_TRUE(AreTouchesAccepted());
}

TEST_F(ShopPopups, IgnoreASecondEscapeWhileClosing) {
    const auto closingSeconds = [&](bool isEscapeRepeated) {
        OpenCashShop();
        home.touch.PressKey(Key::Escape);
        float seconds = 0;
        // The limit of 2 seconds ends the loop even if the popup never closes.
        for (; cashShop->IsActive() && seconds < 2; seconds += HomeWorld::FRAME) {
            if (isEscapeRepeated && seconds > 0.1f) home.touch.PressKey(Key::Escape);
            home.Step();
        }
        return seconds;
    };
    const float usualSeconds = closingSeconds(false);
    // If closing took 0.1 seconds or less, the repeated Escape would never be pressed and the
    // comparison below would prove nothing.
    EXPECT_GT(usualSeconds, 0.1f);
    EXPECT_LE(closingSeconds(true), usualSeconds);
}

TEST_F(ShopPopups, UnblockTouchesIfClosedWhileCountingUpGold) {
    OpenCoinShop();
    EXPECT_TRUE(TapCell(coinShop->grid, 0));
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 700, .Cash = 290});
    home.Deliver(CPData_BuyProductAck{});
    ConfirmPurchase();
    home.Run(0.4f);
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(coinShop->IsActive());
    EXPECT_TRUE(AreTouchesAccepted());
    OpenCoinShop();
    EXPECT_EQ(coinShop->labelCoin->text, "700");
    // The old count began about 1.9 seconds earlier (0.4 + 0.5 + 1). With these 2 seconds, its
    // time to close the shop, at most 2.4 seconds in the first test, is well past.
    home.Run(2);
    EXPECT_TRUE(coinShop->IsActive()) << "the old count must not close the shop";
    EXPECT_EQ(Read(FindByField(home.top, "labelGameMoney")), "700");
    EXPECT_EQ(Read(FindByField(home.top, "labelCash")), "290");
}

// The result screen opens the shop for cash. There, the shop must not wait for the list of sold-out products.
TEST_F(ShopPopups, SellGemsWhileConnectedToTheBattleServer) {
    home.Connect(EServerType::Battle);
    OpenCashShop();
    EXPECT_TRUE(TapCell(cashShop->uiShopCash->grid, 0));
    EXPECT_EQ(home.Take<CPData_CheckIAPReq4BS>().size(), 1u);
    home.Deliver(CPData_CheckIAPAck4BS{.Token = "token"});
    home.Run(0.2f);
    EXPECT_EQ(home.Take<CPData_BuyProductReq4BS>().size(), 1u);
    home.Deliver(CPData_NotifyMoneyInfo4BS{.Gold = 500, .Cash = 380});
    home.Deliver(CPData_BuyProductAck4BS{});
    // ConfirmPurchase is not used because it expects the request for the sold-out list. Here the
    // new balance must appear without that exchange.
    home.Run(0.5f);
    const Ref<PanelBuyPopup> purchasePopup = PrefabManager::Shown<PanelBuyPopup>();
    ASSERT_TRUE(purchasePopup);
    EXPECT_TRUE(home.touch.Tap(purchasePopup->btnConfirm));
    home.Run(2);
    EXPECT_EQ(cashShop->labelCash->text, "380");
    EXPECT_TRUE(home.touch.Tap(cashShop->btnClose));
    home.Run(0.5f);
    EXPECT_TRUE(AreTouchesAccepted());
}
