// Taps through purchases, a chest and the roulette. After each step the bar must show the right amounts.
#include <cmath>

#include "game/kit/money.h"
#include "game/lobby/bars/panel_profile_popup.h"
#include "game/lobby/bars/profiles.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/roulette/ui_roulette.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "tests/journey/lobby_journey.h"

namespace {

// The fixture keeps its own ledger of gold and cash and compares it with what the game shows. Buy
// and OpenChest tap through the real panels, book each price and prize, and end with ExpectMoney,
// which checks the bar and AccountManager. Spin leaves the roulette open and checks that screen's
// own labels instead. Prizes reach the ledger through offeredItems and wonPrize, which two network
// handlers fill, so the test must add each handler before the step that needs it.
class MoneyJourney : public LobbyJourney {
protected:
    static std::string Text(int64_t amount) { return Format("{0:n0}", amount); }
    // Other item types, such as equipment, change neither amount, so callers can pass any reward
    // without checking its type.
    void AddExpectedGain(EItemType type, int64_t amount) {
        if (type == EItemType::Gold) gold += amount;
        if (type == EItemType::Cash) cash += amount;
    }
    // Closes all popups first, since the bar only updates once they are closed.
    void ExpectMoney() {
        // Until calls this repeatedly. A call that finds a popup returns false even if it has just
        // closed it, so stacked popups go one by one and the amounts count only in a call that
        // starts with no popup.
        const auto closeAndCheckMoney = [&] {
            const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
            if (popup && popup->IsStopAnimation()) touch.PressKey(Key::Escape);
            return !popup && Gold() == Text(gold) && Cash() == Text(cash);
        };
        EXPECT_TRUE(UntilTouchable() && Until(closeAndCheckMoney))
            << Gold() << " for " << gold << ", " << Cash() << " for " << cash;
        // The bar can be right while the number behind it is wrong, so the account's values are
        // checked separately.
        EXPECT_EQ(AccountManager::Instance().Gold(), gold);
        EXPECT_EQ(AccountManager::Instance().Cash(), cash);
    }

    void Buy(const Ref<Object>& moneyButton, const std::vector<Ref<UIOutgameShopMoneyItem>>& cells) {
        EXPECT_TRUE(touch.Tap(moneyButton));  // opens the shop's section for this currency
        Wait(1.5f);
        // Guards cells[0] below. A failed ASSERT returns from this method alone, and the test body
        // goes on.
        ASSERT_FALSE(cells.empty());
        const CRefShopProduct_new* product = DataManager::GetRefShopProduct(cells[0]->ID());
        // Only a price in cash lowers the ledger. With any other cost type, just the bought amount
        // is booked.
        if (product->CostType == int32_t(ECostType::Cash)) cash -= product->Cost;
        AddExpectedGain(EItemType(product->ItemType), product->Amount);
        EXPECT_TRUE(touch.Tap(cells[0]->Host()));
        ExpectMoney();
    }

    // Opens a won chest, then pays for new contents. The player receives these instead of the first ones.
    void OpenChest() {
        // This button is tapped twice: first to start the unlocking, then to open the popup again
        // with a price.
        const Ref<Object> slot = home->uiWinChestInfos[0]->BtnOpen;
        EXPECT_TRUE(touch.Tap(slot));
        const Ref<PanelBoxPopup> boxPopup = UntilShown<PanelBoxPopup>();
        ASSERT_TRUE(boxPopup && touch.Tap(boxPopup->BtnStartUnlock));
        // The popup must be gone before the second tap, because the next UntilShown could
        // otherwise find the one that is still open.
        ASSERT_TRUE(Until([&] { return !boxPopup->IsActive(); }));
        EXPECT_TRUE(touch.Tap(slot));
        ASSERT_TRUE(UntilShown<PanelBoxPopup>());
        // The popup offers one of two buttons, each with its own price label. Label and button
        // must be chosen by the same flag, or the ledger books a price that wasn't paid.
        const bool hasOneButton = boxPopup->BtnOnlyCash->IsActive();
        // A label that isn't a plain number counts as 0, so a charge made in spite of it shows up
        // as a difference in ExpectMoney.
        cash -= Parse<int64_t>((hasOneButton ? boxPopup->labelBuyCash : boxPopup->labelOpenCash)->text).value_or(0);
        EXPECT_TRUE(touch.Tap(hasOneButton ? boxPopup->BtnOnlyCash : boxPopup->BtnCash));
        const Ref<PanelOpenChest> chest = UntilShown<PanelOpenChest>();
        ASSERT_TRUE(chest);
        const UIRewardPopupRewardTotal& totals = *chest->uiRewardPopupRewardTotal;
        SkipToRewards(*chest);
        cash -= Parse<int64_t>(totals.labelRetryCost->text).value_or(0);
        EXPECT_TRUE(touch.Tap(totals.BtnRetry));
        // Waits for the first total to disappear, so that the next SkipToRewards can't mistake it
        // for the second one.
        ASSERT_TRUE(Until([&] { return !chest->objRewardTotal->IsActive(); }));
        SkipToRewards(*chest);
        // Each acknowledgement replaces the list, so after the retry it holds the new contents.
        // Booking the items any earlier would count the first ones.
        for (const CRewardItem& item : offeredItems) AddExpectedGain(item.ItemType, item.ItemValue);
        EXPECT_TRUE(touch.Tap(totals.BtnTotalOK));
        ASSERT_TRUE(Until([&] { return !chest->IsActive(); }));
        Wait(1.5f);
        ExpectMoney();
    }

    void Spin(const PanelRoulette& screen, const UIRoulette& wheel) {
        if (!wheel.IsFree) cash -= Parse<int64_t>(wheel.m_priceInfo.labelGameMoney->text).value_or(0);
        EXPECT_TRUE(touch.Tap(wheel.BtnStart));
        ASSERT_TRUE(Until([&] { return screen.BtnAccept->IsActive(); }));
        const float angle = wheel.trSlot->LocalAngles().z;
        // Ten slots lie 36 degrees apart. An angle of 108 gives slot 3, while 359.95 rounds to 10,
        // which the remainder turns into slot 0.
        const UIRoulette::Slot& slot = wheel.m_listSlot.at(size_t(std::lround(angle / 36)) % 10);
        // The remainder is the signed distance to the nearest slot: 107.95 gives -0.05 and passes,
        // where a plain modulo would give 35.95.
        EXPECT_NEAR(std::remainder(angle, 36), 0, 0.1f);
        EXPECT_EQ(slot.labelNum->text, Text(wonPrize.ItemValue)) << "the wheel must stop at the server's prize";
        // Equipment is named by its look, gold and cash by fixed terms. Any type besides Equip and
        // Gold is expected to read RouletteCash.
        const std::string name = wonPrize.ItemType == EItemType::Equip ? LookOf(wonPrize.ItemType, wonPrize.ItemID).name
                                 : wonPrize.ItemType == EItemType::Gold ? "RouletteGold"
                                                                        : "RouletteCash";
        EXPECT_EQ(slot.labelName->term, name);
        AddExpectedGain(wonPrize.ItemType, wonPrize.ItemValue);
        EXPECT_TRUE(touch.Tap(screen.BtnAccept));
        ASSERT_TRUE(Until([&] { return screen.BtnClose->IsActive(); }));
        Wait(2);
        EXPECT_EQ(screen.labelGold->text, Text(gold));
        EXPECT_EQ(screen.labelCash->text, Text(cash));
    }

    // The test copies these into the account before the lobby opens, so ledger and account start
    // equal.
    int64_t gold = 500, cash = 200;
    std::vector<CRewardItem> offeredItems;
    CRewardItem wonPrize;
};

TEST_F(MoneyJourney, BarShowsCorrectBalanceAfterPurchasesAndPrizes) {
    services->On("store.Initialise");
    services->On("store.Buy");
    PreparePlayer([&](Practice::Account& account) {
        account.gold = gold;
        account.cash = cash;
        account.winChests = {{.Slot = 1, .ChestID = 1}, {.Slot = 2}, {.Slot = 3}, {.Slot = 4}};
    });
    OpenLobby();
    ShopManager::Instance().InAppInit();
    ExpectMoney();

    TapTab(Menu::Shop);
    const Ref<PanelShop> shop = UntilShown<PanelShop>();
    ASSERT_TRUE(shop && UntilTouchable());
    Buy(topBar->btnCash, shop->uiShopCash.As<UIOutgameShopCash>()->Cells());
    Buy(topBar->btnGameMoney, shop->uiShopCoin.As<UIOutgameShopCoin>()->Cells());
    TapTab(Menu::Battle);
    Wait(1.5f);

    QueltoNetwork& network = QueltoNetwork::Instance();
    network.OnOpenChestAck.Add(nullptr, [this](const std::optional<CChestRewardInfo>& reward, EErrorCode) {
        // An acknowledgement without a reward leaves the previous list in place.
        if (reward) offeredItems = reward->RewardItems;
    });
    OpenChest();

    const Ref<PanelRoulette> roulette = PrefabManager::Get<PanelRoulette>();
    ASSERT_TRUE(roulette && touch.Tap(home->BtnFreeRoulette));
    network.OnPlayRouletteAck.Add(nullptr, [this](int32_t, const CRewardItem& prize) { wonPrize = prize; });
    Wait(1);
    // The free wheel comes first, since the check of the premium button below needs the free spin
    // to be used up.
    Spin(*roulette, *roulette->uiFreeRoulette);
    Spin(*roulette, *roulette->uiPremiumRoulette);
    EXPECT_TRUE(touch.Tap(roulette->BtnClose));
    Wait(1);
    ExpectMoney();
    EXPECT_TRUE(home->BtnPremiumRoulette->IsActive()) << "the button must appear when the free spin is used";

    EXPECT_TRUE(touch.Tap(topBar->btnProfile));
    const Ref<PanelProfilePopup> profile = UntilShown<PanelProfilePopup>();
    ASSERT_TRUE(profile);
    EXPECT_NE(profile->labelPID->text.find(std::to_string(AccountManager::Instance().PID())), std::string::npos);
    EXPECT_TRUE(touch.Tap(profile->btnClose));
    Wait(0.5f);
    OpenProfile(*home, 35);
    ASSERT_TRUE(UntilShown<PanelProfilePopup>());
    // The same panel showed the player a moment ago, so this also proves that the old name was
    // replaced.
    EXPECT_EQ(profile->labelName->text, DataManager::GetRefAIProfile(35)->Name);
    EXPECT_TRUE(touch.Tap(profile->btnClose));
    Wait(0.5f);
    ExpectMoney();
}

}  // namespace
