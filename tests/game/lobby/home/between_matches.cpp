// Purchases, level-ups and other actions between two matches, with the practice server's real answers.
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/economy/shop/ui_outgame_shop_money.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/ui_outgame_mission_list.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/mission_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/reference_manager.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "practice/lobby/rankings.h"
#include "served_home.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"

namespace {

// Acts as the player on the home screen while a practice server answers, then compares three
// things: the text on screen, the client's managers and the server's own account. The fixture
// prepares the account before a test logs in with GoHome. A later write to `account` is a change
// on the server that the client doesn't know yet. Refusals and the OnSending and OnSent hooks have
// to be in place before the tap that sends the request. Most waits run the game for a while,
// because answers, popups and counting labels need time.
class BetweenMatches : public testing::Test {
protected:
    BetweenMatches() {
        account.privacy = {};
        account.gold = account.cash = 1000;
        // 1e6 seconds are more than eleven days, so no free chest becomes ready while a test runs.
        account.freeChests.nextCharge = home.now + TimeSpan::OfSeconds(1e6);
        ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    }
    // Waits up to five seconds for the panel, then half a second more so that it can be tapped. A
    // panel that doesn't appear fails the expectation, but the test goes on with what Get returns.
    template <class Panel>
    Ref<Panel> UntilShown() {
        EXPECT_TRUE(home.Until([] { return bool(PrefabManager::Shown<Panel>()); }, 5));
        home.Run(0.5f);
        return PrefabManager::Get<Panel>();
    }
    // Reads the label in the top bar instead of a manager, so the tests compare what the player
    // sees, thousands separator included.
    std::string Gold() { return Read(FindByField(home.top, "labelGameMoney")); }

    ServedHome home;
    // Must stay below `home`: members are initialised in the order of their declaration, and this
    // one calls home.Account().
    Practice::Account& account = home.Account();
};

TEST_F(BetweenMatches, MissionListOpensEvenIfNoKillChestIsLeft) {
    // Ten kills are enough for a kill chest, but no chance is left. The button must therefore open
    // the list instead of requesting a chest.
    account.killChest = {.chances = 0, .kills = 10, .nextRefresh = home.now + TimeSpan::OfSeconds(5000)};
    ASSERT_TRUE(home.GoHome());
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
    EXPECT_TRUE(UntilShown<PanelMissionPopup>()->IsActive());
}

TEST_F(BetweenMatches, RefusedLevelUpCostsNothing) {
    // Gives enough copies of the item for the level-up that succeeds at the end.
    account.FindEquip(CROSSBOW)->Count = 50;
    ASSERT_TRUE(home.GoHome());
    const auto openCard = [&] {
        OpenPopupSilently<PanelEquipPopup>(
            [](PanelEquipPopup& popup) { popup.Init(CROSSBOW, 1, EEquipSlot::Weapon1); });
        return UntilShown<PanelEquipPopup>()->m_uiPanelEquip;
    };
    // The refusal is stored under the id of this request and stays until it is cleared, so login
    // and other messages are answered as usual.
    home.servers.lobby.refusals[CPData_LevelUpEquipReq::DeclaredID] = EErrorCode::DATABASE_ERROR;
    EXPECT_TRUE(home.touch.Tap(openCard()->m_btnUpgrade));
    const Ref<PanelCommonPopup> notice = UntilShown<PanelCommonPopup>();
    // The notice is closed first, because the same card is used again below.
    EXPECT_TRUE(home.touch.Tap(notice->m_CenterOkBtn));
    EXPECT_EQ(EquipmentManager::Instance().GetMyEquipment(CROSSBOW)->Level, 1);
    EXPECT_EQ(Gold(), "1,000");

    home.servers.lobby.refusals.clear();
    home.Run(0.5f);
    // Fetches the popup that is already open instead of opening a new one, so the second attempt
    // starts from the card that has seen the refusal.
    const Ref<UIPanelEquip> shownCard = PrefabManager::Get<PanelEquipPopup>()->m_uiPanelEquip;
    EXPECT_TRUE(home.touch.Tap(shownCard->m_btnUpgrade));
    ASSERT_TRUE(home.Until([] { return EquipmentManager::Instance().GetMyEquipment(CROSSBOW)->Level == 2; }, 5));
    // The level arrives before the top bar has necessarily shown the final amount, so the label
    // gets more time.
    home.Run(5);
    // The price isn't fixed here. It is enough that something was paid and that the label agrees
    // with the server.
    EXPECT_LT(account.gold, 1000);
    EXPECT_EQ(Gold(), Format("{0:n0}", account.gold));
    EXPECT_EQ(account.FindEquip(CROSSBOW)->Level, 2);
}

TEST_F(BetweenMatches, CardKnowsThatItsItemWasEquippedAlthoughTheAnswerWasLost) {
    // The shotgun is owned but has no slot, so the card offers to equip it.
    account.equips.push_back({.ID = SHOTGUN, .Type = EEquipType::Weapon, .Level = 1, .Count = 1});
    ASSERT_TRUE(home.GoHome());
    OpenPopupSilently<PanelEquipPopup>([](PanelEquipPopup& popup) { popup.Init(SHOTGUN, 1, EEquipSlot::Weapon1); });
    const Ref<UIPanelEquip> card = UntilShown<PanelEquipPopup>()->m_uiPanelEquip;
    // OnSent runs when the request is already on its way, so the server equips the item and only
    // the answer is lost.
    home.connection->OnSent = [this](EProtocolID id) {
        if (id == CPData_AttachEquipReq::DeclaredID) home.connection->StartOutage();
    };
    EXPECT_TRUE(home.touch.Tap(card->m_btnEquip));
    home.connection->EndOutage(LocalConnection::SESSION_LOST);
    home.Run(2);
    // The first check proves that the request reached the server. The second looks at the card
    // opened before the outage, which must have learned this from the new login.
    EXPECT_EQ(account.FindEquip(SHOTGUN)->Slot, EEquipSlot::Weapon1);
    EXPECT_EQ(card->labelBtnEquip->term, "EquiplabelEquiped");
}

// The server sends the new balance before it refuses the purchase.
TEST_F(BetweenMatches, RefusedPurchaseLeavesTheLatestBalanceInTheTopBar) {
    ASSERT_TRUE(home.GoHome());
    OpenPopup<PanelShopCoinPopup>();
    const Ref<PanelShopCoinPopup> shop = UntilShown<PanelShopCoinPopup>();
    // OnSending runs before the server handles the request. It then finds no cash to pay for the
    // coins, while the client still believes in 1,000.
    home.connection->OnSending = [this](EProtocolID id) {
        if (id == CPData_BuyProductReq::DeclaredID) account.gold = 700, account.cash = 0;
    };
    EXPECT_TRUE(home.touch.Tap(shop->grid->Host()->Child(0)));
    home.Run(3);
    EXPECT_EQ(Gold(), "700");
}

// The server's disk is full for a moment, but the store has already taken the money.
TEST_F(BetweenMatches, RetryDeliversAPaidProductWithoutChargingAgain) {
    home.services->On("store.Buy");
    ASSERT_TRUE(home.GoHome());
    // Buys the first product of the cash shop, closes what is shown afterwards and returns the
    // cash on the server, not the amount on the label.
    const auto buyAndGetCash = [&] {
        OpenPopup<PanelShopCashPopup>();
        EXPECT_TRUE(home.touch.Tap(UntilShown<PanelShopCashPopup>()->uiShopCash->grid->Host()->Child(0)));
        home.Run(3);
        home.CloseGreetings();
        return account.cash;
    };
    home.servers.lobby.refusals[CPData_BuyProductReq::DeclaredID] = EErrorCode::DATABASE_ERROR;
    EXPECT_EQ(buyAndGetCash(), 1000);
    home.servers.lobby.refusals.clear();
    // The second attempt must deliver what the first one paid for. If the product holds 80, say,
    // the cash goes from 1000 to 1080 here and to 1160 after the third attempt.
    const int64_t amount = buyAndGetCash() - 1000;
    EXPECT_GT(amount, 0);
    // The space after the name keeps out calls whose names merely begin in the same way.
    const auto isPurchase = [](const std::string& call) { return call.starts_with("store.Buy "); };
    EXPECT_EQ(std::ranges::count_if(home.services->calls, isPurchase), 1);
    // The third attempt is a new purchase and must be charged, which shows that the earlier
    // payment has been used up.
    EXPECT_EQ(buyAndGetCash(), 1000 + 2 * amount);
    EXPECT_EQ(std::ranges::count_if(home.services->calls, isPurchase), 2);
}

TEST_F(BetweenMatches, RankDisappearsWhenANewGoldRushSeasonBegins) {
    ASSERT_TRUE(home.GoHome());
    // The score is set only after the login, so the client has to ask for its ranking before the
    // label can appear.
    Practice::SeasonOf(home.Account(), ERankingType::GoldRush).score = 500;
    QueltoNetwork::Instance().SearchRankingRecord(ERankingType::GoldRush);
    const Ref<Label>& rankLabel = home.screen->labelGoldRushRanking;
    ASSERT_TRUE(home.Until([&] { return rankLabel->Host()->IsActive(); }, 5));
    // Changes the season table instead of the clock, so the rank has to vanish because of the
    // season alone.
    for (const auto& group : CReferenceManager::Instance().GetRefRankingSeasons())
        for (const CRefRankingSeason& season : group.rows)
            if (season.SubType == int32_t(ERankingType::GoldRush)) {
                auto& goldRush = MutableRow(season);
                goldRush.RepeatType = goldRush.RepeatDuration = 1;  // each gold rush now lasts a minute
            }
    EXPECT_TRUE(home.Until([&] { return !rankLabel->Host()->IsActive(); }, 5));
}

TEST_F(BetweenMatches, ShopCountsDownFromLatestBalanceAfterPurchase) {
    ASSERT_TRUE(home.GoHome());
    OpenPopup<PanelShopCoinPopup>();
    const Ref<PanelShopCoinPopup> shop = UntilShown<PanelShopCoinPopup>();
    // Only the server knows this amount so far. The message below makes it send the new balance to
    // the client.
    account.cash = 5000;  // as if the player had bought some meanwhile
    QueltoNetwork::Instance().NotifyClientPosInfo({});
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(shop->grid->Host()->Child(0)));
    std::vector<std::string> shownAmounts;
    home.Until(
        [&] {
            const std::string cashText = Read(FindByField(shop, "labelCash"));
            // Notes a text only when it differs from the last one, so the list holds the steps of
            // the countdown and not one entry per frame.
            if (shownAmounts.empty() || shownAmounts.back() != cashText) shownAmounts.push_back(cashText);
            // Closes whatever lies above the shop, so that the shop can finish and close itself.
            if (UIPopupPanelManager::CurrentMainPopupPanel() != Ref<UIPopupPanel>(shop))
                home.touch.PressKey(Key::Escape);
            return !shop->IsActive();
        },
        10);
    // The price is at most ten, so the balance ends between 4,990 and 4,999. Counting down from
    // the old 1,000 would show a text such as 995, which none of the three patterns accepts.
    for (const std::string& cashText : shownAmounts)
        EXPECT_TRUE(cashText == "1,000" || cashText.starts_with("4,99") || cashText == "5,000") << cashText;
    home.Run(3);
    EXPECT_EQ(Gold(), Format("{0:n0}", account.gold));
}

}  // namespace
