// Buys what the shop sells, from the practice server and its store.
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/offers/panel_purchase_bonus_popup.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/economy/shop/ui_outgame_shop_chest.h"
#include "game/lobby/economy/shop/ui_outgame_shop_equip.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/lobby/economy/shop/ui_outgame_shop_special.h"
#include "game/lobby/economy/shop/ui_outgame_shop_tap.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/match/panel_match_finder.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "game/screens/panel_wait_popup.h"
#include "tests/journey/lobby_journey.h"

// Buys from each section of the shop and keeps its own account of the money the player should
// have. The usual path is to open the lobby with a known amount, enter the shop, book the expected
// price and goods, tap the product, and close popups until the bar shows the expected money. Gains
// from chests are added by a handler when the server's answer arrives. Other tests let the store
// refuse, the lobby reconnect or the server restart in the middle of a purchase. The shop member
// is set by EnterShop, so helpers that use sections need that call first.
class ShopJourney : public LobbyJourney {
protected:
    ShopJourney() {
        services->On("store.Initialise");
        // The short delay makes the store answer a little after the tap instead of at once.
        services->On("store.Buy").delaySeconds = 0.05f;
    }
    void OpenLobbyWith(int64_t startGold, int64_t startCash, int32_t arena = 101) {
        // The expected money starts from the same amounts as the server's account. Any later
        // difference comes from a purchase.
        gold = startGold;
        cash = startCash;
        PreparePlayer([=](Practice::Account& account) {
            account.gold = startGold;
            account.cash = startCash;
            account.maxArena = arena;
            account.freeChests = {0,  // a free chest would cover the start button
                                  DateTime::SteadyNow() + TimeSpan::OfSeconds(10000)};
        });
        ShopManager::PrevArenaID(arena);  // marks this arena's offer as shown
        OpenLobby();
        ShopManager::Instance().InAppInit();
        // The contents of chests are random, so the expected money is known only after the server's answer.
        QueltoNetwork::Instance().OnOpenChestAck.Add(nullptr, [this](const auto& reward, EErrorCode) {
            // An answer without a reward adds nothing. Items other than gold and cash are ignored
            // by AddExpectedGain.
            if (reward)
                for (const CRewardItem& item : reward->RewardItems) AddExpectedGain(item.ItemType, item.ItemValue);
        });
    }
    void EnterShop(int64_t startGold, int64_t startCash) {
        OpenLobbyWith(startGold, startCash);
        TapTab(Menu::Shop);
        shop = UntilShown<PanelShop>();
        ASSERT_TRUE(shop && UntilTouchable());
    }
    // Prices are passed as negative amounts. Other item types change neither sum.
    void AddExpectedGain(EItemType type, int64_t amount) {
        if (type == EItemType::Gold) gold += amount;
        if (type == EItemType::Cash) cash += amount;
    }
    // Books the price and everything that comes with a product: its own goods, the contents of a
    // package and the gifts of purchase events. Only prices in cash are subtracted; for other cost
    // types the price is booked as None and changes nothing. For example, product 2001 turns 10
    // gold and 80 cash into 210 gold and 70 cash.
    void AddExpectedPurchase(const CRefShopProduct_new& product) {
        AddExpectedGain(product.CostType == int32_t(ECostType::Cash) ? EItemType::Cash : EItemType::None,
                        -product.Cost);
        AddExpectedGain(EItemType(product.ItemType), product.Amount);
        if (const CRefShopPackage* package = DataManager::GetRefShopPackage(product.ID))
            for (const auto& [type, id, amount] : package->Items()) AddExpectedGain(EItemType(type), amount);
        // Gifts are matched by ProductID, whereas packages are looked up by ID. Several gifts for
        // one product all count.
        for (const CRefPurchaseEvent& gift : CReferenceManager::Instance().GetRefPurchaseEvents())
            if (gift.ProductID == product.ProductID) AddExpectedGain(EItemType(gift.Itemtype), gift.Amount);
    }
    void TapSection(EShopType type) {
        const auto& tabs = shop->uiShopTap->BtnTap;
        // The result of the search is used directly, so the type must have a tab.
        EXPECT_TRUE(touch.Tap(std::ranges::find(tabs, type, &UIOutgameShopTap::Button::Type)->ButtonObject));
        Wait(1.2f);
    }
    // The panel's type follows from the button that is passed. If the panel is hidden or still
    // moving, nothing happens and nothing fails, so this can be called repeatedly while waiting.
    template <class Panel>
    void TapIfShown(Ref<Object> Panel::*button) {
        const Ref<Panel> panel = PrefabManager::Shown<Panel>();
        if (panel && panel->IsStopAnimation()) touch.Tap((*panel).*button);
    }
    // Closes all popups about the purchase, until the bar shows the expected money.
    bool ClosePurchasePopups() {
        // The condition itself does the tapping. Which popups follow a purchase depends on the
        // product, so each check tries all of them and then looks at the money.
        const auto tapAndCheckMoney = [this] {
            TapIfShown(&PanelBuyPopup::btnConfirm);
            TapIfShown(&PanelPurchaseBonusPopup::btnConfirm);
            TapIfShown(&PanelOpenChest::BtnSkip);
            if (const auto chest = PrefabManager::Shown<PanelOpenChest>(); chest && chest->IsStopAnimation()) {
                const auto& totals = *chest->uiRewardPopupRewardTotal;
                // Which of these buttons is used depends on the chest's state, so only active ones
                // are tapped.
                for (const auto& button : {totals.BtnNext, totals.BtnTotalOK, totals.BtnTotalCenterOK})
                    if (button->IsActive()) touch.Tap(button);
            }
            // Both parts are needed. Before the first popup opens, no popup is in the way but the
            // money is still the old one; later the money may be right while a popup is still
            // open.
            return !UIPopupPanelManager::CurrentMainPopupPanel() && !UIPopupPanelManager::IsActiveInputDefence() &&
                   Gold() == Text(gold) && Cash() == Text(cash);
        };
        return Until(tapAndCheckMoney);
    }
    static std::string Text(int64_t amount) { return Format("{0:n0}", amount); }
    // Buys each product of a section once. confirmPurchase handles a step between the tap on the
    // cell and the purchase, and does nothing for sections that have none.
    template <class Section, class F>
    void BuyAll(const Ref<UIOutgameShopSection>& section, EShopType type, F&& confirmPurchase) {
        TapSection(type);
        // The IDs are copied first because a purchase can change the cells. Each round then looks
        // up its cell again by ID instead of keeping a reference to it.
        std::vector<int32_t> ids;
        for (const auto& cell : section.As<Section>()->Cells()) ids.push_back(cell->ID());
        EXPECT_FALSE(ids.empty());
        for (const int32_t id : ids) {
            SCOPED_TRACE(id);
            const auto& cells = section.As<Section>()->Cells();
            const auto cell = std::ranges::find_if(cells, [=](const auto& item) { return item->ID() == id; });
            ASSERT_NE(cell, cells.end());
            // The purchase is booked before the tap, so that ClosePurchasePopups can't accept the
            // old amount. What a chest contains is added later by the handler.
            AddExpectedPurchase(*DataManager::GetRefShopProduct(id));
            EXPECT_TRUE(touch.Tap((*cell)->Host()));
            confirmPurchase();
            ASSERT_TRUE(ClosePurchasePopups()) << Gold() << " for " << gold << ", " << Cash() << " for " << cash;
            // The bar has already matched. This checks the client's account behind it as well.
            EXPECT_EQ(AccountManager::Instance().Gold(), gold);
            EXPECT_EQ(AccountManager::Instance().Cash(), cash);
        }
    }

    // The money the player should have, not what the client reports.
    int64_t gold = 0, cash = 0;
    Ref<PanelShop> shop;
};

TEST_F(ShopJourney, EachProductCanBeBoughtForItsPrice) {
    // The player starts without cash, so the order of the sections matters: the gems bought first
    // pay for what costs cash afterwards.
    EnterShop(300, 0);
    BuyAll<UIOutgameShopCash>(shop->uiShopCash, EShopType::Cash, [] {});
    BuyAll<UIOutgameShopCoin>(shop->uiShopCoin, EShopType::Gold, [] {});
    // A chest opens a popup first, and only its button buys it.
    BuyAll<UIOutgameShopChest>(shop->uiShopChest, EShopType::Chest, [this] {
        const Ref<PanelBoxPopup> boxPopup = UntilShown<PanelBoxPopup>();
        EXPECT_TRUE(boxPopup && touch.Tap(boxPopup->BtnOnlyCash));
    });
    BuyAll<UIOutgameShopSpecial>(shop->uiShopSpecial, EShopType::Package, [] {});
    EXPECT_EQ(shop->uiShopSpecial.As<UIOutgameShopSpecial>()->Cells().size(), 1u)
        << "only the sold-out notice must be left";
}

TEST_F(ShopJourney, DailyOffersCanBeBoughtThreeTimes) {
    EnterShop(100000, 10000);
    TapSection(EShopType::Equip);
    const auto& cells = shop->uiShopEquip.As<UIOutgameShopEquip>()->Cells();
    ASSERT_EQ(cells.size(), 6u);
    for (const size_t cellIndex : {0u, 3u}) {
        EXPECT_TRUE(touch.Tap(cells[cellIndex]->Host()));
        const Ref<PanelEquipPopup> cardPopup = UntilShown<PanelEquipPopup>();
        ASSERT_TRUE(cardPopup);
        // The counter drops before the body runs, so the three rounds see 2, 1 and 0, which is
        // what the label must show after each purchase.
        for (int offersLeft = 3; offersLeft-- > 0;) {
            // The price and the currency are read from the cell in each round, before the tap,
            // because the offer may cost something else next time.
            const auto price = Parse<int64_t>(cells[cellIndex]->labelCost->text);
            const bool costsGold = cells[cellIndex]->spritePriceIcon->sprite == "IconGameMoney";
            ASSERT_TRUE(price);
            AddExpectedGain(costsGold ? EItemType::Gold : EItemType::Cash, -*price);
            EXPECT_TRUE(touch.Tap(cardPopup->m_uiPanelEquip->NoConsumableBuy.Btn));
            ASSERT_TRUE(Until([&] { return Gold() == Text(gold) && Cash() == Text(cash); }))
                << Gold() << " for " << gold << ", " << Cash() << " for " << cash;
            // The wait popup must be gone before the label is read and the button is tapped again.
            EXPECT_TRUE(Until([] { return !PrefabManager::Shown<PanelWaitPopup>(); }));
            EXPECT_EQ(cells[cellIndex]->labelLimite->text, std::to_string(offersLeft) + "/3 left");
        }
        // After the third purchase the price must have disappeared.
        EXPECT_FALSE(cells[cellIndex]->labelCost->Host()->IsActive());
        EXPECT_TRUE(touch.Tap(cardPopup->m_btnOk));
        Wait(0.5f);
    }
}

TEST_F(ShopJourney, RefusedPurchaseCostsNothing) {
    EnterShop(300, 30);
    // The first attempt fails and the second is cancelled. The third, after the loop, has no
    // outcome listed here and is expected to succeed.
    services->On("store.Buy").next = {Outcome::Failed, Outcome::Cancelled};
    TapSection(EShopType::Cash);
    const auto& cells = shop->uiShopCash.As<UIOutgameShopCash>()->Cells();
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(touch.Tap(cells[0]->Host()));
        EXPECT_TRUE(Until([] { return !PrefabManager::Shown<PanelWaitPopup>(); }));
        Wait(0.5f);
        // A notice is closed if there is one, but the test doesn't demand it.
        if (const auto notice = PrefabManager::Shown<PanelCommonPopup>()) touch.Tap(notice->m_CenterOkBtn);
        Wait(0.5f);
        EXPECT_EQ(Cash(), "30");
    }
    // Only the third attempt is booked, so the two refused ones must have left the money as it
    // was.
    AddExpectedPurchase(*DataManager::GetRefShopProduct(cells[0]->ID()));
    EXPECT_TRUE(touch.Tap(cells[0]->Host()));
    EXPECT_TRUE(ClosePurchasePopups());
}

// The lobby connects again, for example, after a battle server has refused the player.
TEST_F(ShopJourney, ProductsCanBeBoughtWhileLobbyIsConnecting) {
    EnterShop(300, 1000);
    const std::string lobbyAddress = CheckResourceServer().ServerURI;
    const auto connectAndBuy = [&](int32_t id, const Ref<Object>& button) {
        SCOPED_TRACE(id);
        AddExpectedPurchase(*DataManager::GetRefShopProduct(id));
        // The connection is started right before the tap, with no time in between, so the purchase
        // begins while the lobby is still connecting.
        CNetworkManager::Instance().Connect(EServerType::Lobby, lobbyAddress);
        EXPECT_TRUE(touch.Tap(button));
        EXPECT_TRUE(ClosePurchasePopups()) << Gold() << " for " << gold << ", " << Cash() << " for " << cash;
    };
    TapSection(EShopType::Cash);
    const auto gems = shop->uiShopCash.As<UIOutgameShopCash>()->Cells()[0];
    connectAndBuy(gems->ID(), gems->Host());
    TapSection(EShopType::Gold);
    const auto coins = shop->uiShopCoin.As<UIOutgameShopCoin>()->Cells()[0];
    connectAndBuy(coins->ID(), coins->Host());
    TapSection(EShopType::Chest);
    const auto chest = shop->uiShopChest.As<UIOutgameShopChest>()->Cells()[0];
    // The chest's popup is opened beforehand, so that only the confirming tap falls into the
    // reconnection.
    EXPECT_TRUE(touch.Tap(chest->Host()));
    connectAndBuy(chest->ID(), UntilShown<PanelBoxPopup>()->BtnOnlyCash);
}

TEST_F(ShopJourney, GoodsArriveIfServerRestartsDuringPurchase) {
    EnterShop(300, 30);
    TapSection(EShopType::Cash);
    // The payment takes one second, which leaves time to stop the server while it is under way.
    services->On("store.Buy").delaySeconds = 1;
    EXPECT_TRUE(touch.Tap(shop->uiShopCash.As<UIOutgameShopCash>()->Cells()[0]->Host()));
    // The store must have received the order before the server goes away.
    ASSERT_TRUE(Until([this] { return std::ranges::count(services->calls, "store.Buy cash_80") > 0; }));
    server.reset();
    // The condition never holds, so this simply lets 1.5 seconds pass, longer than the payment's
    // delay of one second.
    Until([] { return false; }, 1.5f);  // meanwhile the payment completes
    StartServer();
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelCommonGiftPopup>()); }));
    EXPECT_TRUE(touch.Tap(PrefabManager::Shown<PanelCommonGiftPopup>()->btnConfirm));
    // The 30 gems from the start and the 80 bought make 110.
    EXPECT_TRUE(Until([this] { return Cash() == "110"; })) << Cash();
}

TEST_F(ShopJourney, GameReturnsToTitleIfServerRestartsWithNewTables) {
    EnterShop(300, 30);
    RestartServerWithNewTables();
    ASSERT_TRUE(Until([] { return bool(PrefabManager::Shown<PanelCommonPopup>()); }));
    EXPECT_TRUE(touch.Tap(PrefabManager::Shown<PanelCommonPopup>()->m_CenterOkBtn));
    EXPECT_TRUE(Until([this] { return world.SceneName() == "title"; }));
}

TEST_F(ShopJourney, PlayerWithoutEntryFeeCanBuyGoldAndSearchMatch) {
    // Ten gold doesn't cover the entry fee of arena 103, and without cash the player can't buy
    // gold either. The test therefore has to go through both shops.
    OpenLobbyWith(10, 0, 103);
    AccountManager::Instance().SelectedArenaID = 103;
    // The number is the position in the grid, and the ID is the product's row in the tables. Both
    // must mean the same product, or the booked money won't match.
    const auto buy = [this](const Ref<Grid>& grid, int number, int32_t id) {
        AddExpectedPurchase(*DataManager::GetRefShopProduct(id));
        EXPECT_TRUE(touch.Tap(grid->Host()->Child(number)));
        const Ref<PanelBuyPopup> buyPopup = UntilShown<PanelBuyPopup>();
        EXPECT_TRUE(buyPopup && touch.Tap(buyPopup->btnConfirm));
        Wait(3);
        EXPECT_TRUE(UntilTouchable());
        EXPECT_EQ(AccountManager::Instance().Gold(), gold);
        EXPECT_EQ(AccountManager::Instance().Cash(), cash);
    };
    EXPECT_TRUE(touch.Tap(home->BtnStartKill));
    const Ref<PanelShopCoinPopup> coinShop = UntilShown<PanelShopCoinPopup>();
    ASSERT_TRUE(coinShop);
    // Tapping coins without enough gems leads to the gem shop instead of a purchase.
    EXPECT_TRUE(touch.Tap(coinShop->grid->Host()->Child(0)));
    const Ref<PanelShopCashPopup> gemShop = UntilShown<PanelShopCashPopup>();
    ASSERT_TRUE(gemShop);
    buy(gemShop->uiShopCash->grid, 0, 1001);
    EXPECT_EQ(gemShop->labelCash->text, "80");
    EXPECT_TRUE(touch.Tap(gemShop->btnClose));
    Wait(0.5f);
    // The 80 gems now pay for the coins: 80 - 10 leaves 70, and 10 + 200 gives 210 gold. The coin
    // shop must then close by itself.
    buy(coinShop->grid, 0, 2001);
    EXPECT_FALSE(coinShop->IsActive());
    EXPECT_EQ(Gold(), "210");
    EXPECT_EQ(Cash(), "70");
    // The same button that led to the shop must now start the search.
    EXPECT_TRUE(touch.Tap(home->BtnStartKill));
    EXPECT_TRUE(UntilShown<PanelMatchFinder>());
}
