// All that the shop sells, bought by finger from the practice server and its store.
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/ui/framework/panel_common_popup.h"
#include "game/ui/framework/panel_wait_popup.h"
#include "game/ui/lobby/economy/chests/panel_box_popup.h"
#include "game/ui/lobby/economy/chests/panel_open_chest.h"
#include "game/ui/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/ui/lobby/economy/offers/panel_buy_popup.h"
#include "game/ui/lobby/economy/offers/panel_purchase_bonus_popup.h"
#include "game/ui/lobby/economy/shop/panel_shop.h"
#include "game/ui/lobby/economy/shop/ui_outgame_shop_chest.h"
#include "game/ui/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/ui/lobby/economy/shop/ui_outgame_shop_special.h"
#include "game/ui/lobby/economy/shop/ui_outgame_shop_tap.h"
#include "game/ui/lobby/home/panel_outgame_bottom.h"
#include "tests/journey/lobby_journey.h"

class ShopJourney : public LobbyJourney {
protected:
    ShopJourney() {
        services->On("store.Initialise");
        services->On("store.Buy").delaySeconds = 0.05f;
    }
    void Enter(int64_t startGold, int64_t startCash) {
        gold = startGold;
        cash = startCash;
        Prepare([=](Practice::Account& account) {
            account.gold = startGold;
            account.cash = startCash;
        });
        OpenLobby();
        ShopManager::Instance().InAppInit();
        // What is in a chest is drawn by the server.
        QueltoNetwork::Instance().OnOpenChestAck.Add(nullptr, [this](const auto& reward, EErrorCode) {
            if (reward)
                for (const CRewardItem& item : reward->RewardItems) Expect(item.ItemType, item.ItemValue);
        });
        const Ref<PanelOutgameBottom> menu = PrefabManager::Get<PanelOutgameBottom>();
        EXPECT_TRUE(hand.Tap(menu->m_buttons[0].Trans));
        shop = UntilShown<PanelShop>();
        ASSERT_TRUE(shop && UntilFree());
    }
    void Expect(EItemType type, int64_t amount) {
        if (type == EItemType::Gold) gold += amount;
        if (type == EItemType::Cash) cash += amount;
    }
    void Expect(const CRefShopProduct_new& product) {
        Expect(product.CostType == int32_t(ECostType::Cash) ? EItemType::Cash : EItemType::None, -product.Cost);
        Expect(EItemType(product.ItemType), product.Amount);
        if (const CRefShopPackage* package = DataManager::GetRefShopPackage(product.ID))
            for (const auto& [type, id, amount] : package->Items()) Expect(EItemType(type), amount);
        for (const CRefPurchaseEvent& gift : CReferenceManager::Instance().GetRefPurchaseEvents())
            if (gift.ProductID == product.ProductID) Expect(EItemType(gift.Itemtype), gift.Amount);
    }
    void TapTab(EShopType type) {
        const auto& tabs = shop->uiShopTap->BtnTap;
        EXPECT_TRUE(hand.Tap(std::ranges::find(tabs, type, &UIOutgameShopTap::Button::Type)->ButtonObject));
        Pass(1.2f);
    }
    // Taps away all that tells of the purchase.
    bool TakeGoods() {
        return Until(
            [this] {
                if (const auto goods = PrefabManager::Shown<PanelBuyPopup>()) hand.Tap(goods->btnConfirm);
                if (const auto bonus = PrefabManager::Shown<PanelPurchaseBonusPopup>()) hand.Tap(bonus->btnConfirm);
                if (const auto chest = PrefabManager::Shown<PanelOpenChest>()) {
                    hand.Tap(chest->BtnSkip);
                    hand.Tap(chest->uiRewardPopupRewardTotal->BtnTotalCenterOK);
                }
                const bool isOver = UIPopupPanelManager::CurrentMainPopupPanel() == Ref<UIPopupPanel>() &&
                                    !UIPopupPanelManager::IsActiveInputDefence() && Gold() == Text(gold) &&
                                    Cash() == Text(cash);
                return isOver;
            },
            20);
    }
    static std::string Text(int64_t amount) { return Format("{0:n0}", amount); }
    template <class Section, class Cell>
    void BuyAll(const Ref<UIOutgameShopSection>& section, EShopType type, Cell&& buy) {
        TapTab(type);
        std::vector<int32_t> ids;
        for (const auto& cell : section.As<Section>()->Cells()) ids.push_back(cell->ID());
        EXPECT_FALSE(ids.empty());
        for (const int32_t id : ids) {
            SCOPED_TRACE(id);
            const auto& cells = section.As<Section>()->Cells();
            const auto cell = std::ranges::find_if(cells, [=](const auto& one) { return one->ID() == id; });
            ASSERT_NE(cell, cells.end());
            Expect(*DataManager::GetRefShopProduct(id));
            EXPECT_TRUE(hand.Tap((*cell)->Host()));
            buy();
            EXPECT_TRUE(TakeGoods()) << Gold() << " for " << gold << ", " << Cash() << " for " << cash;
            EXPECT_EQ(AccountManager::Instance().Gold(), gold);
            EXPECT_EQ(AccountManager::Instance().Cash(), cash);
        }
    }

    int64_t gold = 0, cash = 0;
    Ref<PanelShop> shop;
};

TEST_F(ShopJourney, EverythingIsBoughtAndTheMoneyAddsUp) {
    Enter(300, 0);
    BuyAll<UIOutgameShopCash>(shop->uiShopCash, EShopType::Cash, [] {});
    BuyAll<UIOutgameShopCoin>(shop->uiShopCoin, EShopType::Gold, [] {});
    BuyAll<UIOutgameShopChest>(shop->uiShopChest, EShopType::Chest, [this] {
        const Ref<PanelBoxPopup> box = UntilShown<PanelBoxPopup>();
        EXPECT_TRUE(box && hand.Tap(box->BtnOnlyCash));
    });
    BuyAll<UIOutgameShopSpecial>(shop->uiShopSpecial, EShopType::Package, [] {});
    EXPECT_EQ(shop->uiShopSpecial.As<UIOutgameShopSpecial>()->Cells().size(), 1u) << "only the word that all are gone";
}

TEST_F(ShopJourney, WhatTheStoreRefusesCostsNothing) {
    Enter(300, 30);
    services->On("store.Buy").next = {Outcome::Failed, Outcome::Cancelled};
    TapTab(EShopType::Cash);
    const auto& cells = shop->uiShopCash.As<UIOutgameShopCash>()->Cells();
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(hand.Tap(cells[0]->Host()));
        EXPECT_TRUE(Until([] { return !PrefabManager::Shown<PanelWaitPopup>(); }));
        Pass(0.5f);
        if (const auto notice = PrefabManager::Shown<PanelCommonPopup>()) hand.Tap(notice->m_CenterOkBtn);
        Pass(0.5f);
        EXPECT_EQ(Cash(), "30");
    }
    Expect(*DataManager::GetRefShopProduct(cells[0]->ID()));
    EXPECT_TRUE(hand.Tap(cells[0]->Host()));
    EXPECT_TRUE(TakeGoods());
}
