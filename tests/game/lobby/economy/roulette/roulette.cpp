// The wheels of fortune: they stop at the server's prize, and don't leave touches blocked.
#include "core/flag.h"
#include "core/text.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/roulette/panel_roulette_prize_popup.h"
#include "game/lobby/economy/roulette/prizes.h"
#include "game/lobby/economy/roulette/ui_roulette.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Plays the wheels of fortune with taps and simulated server messages, and checks where they stop,
// when balances change and whether the lobby is usable afterwards. A tap on BtnStart sends a
// request, the acknowledgement brings the prize, a money message brings the new balance, and
// BtnAccept takes the prize once it appears. PrizeAt copies such a prize from the table, with
// positions counted from 0. The fixture shares one home world and the screen that Open last
// fetched, so Open must run before Wheel or the other helpers that use the screen.
static CRewardItem PrizeAt(bool isFree, size_t index) {
    const CRefRouletteRewardGroup& prize = PrizesOf(isFree).at(index);
    return {.ItemType = EItemType(prize.ItemType), .ItemID = prize.ItemID, .ItemValue = prize.ItemValue};
}

struct Roulette : testing::Test {
    HomeWorld home;
    // Empty until Open has run. It still refers to the panel after that has closed, which lets
    // tests check that it is inactive.
    Ref<PanelRoulette> screen;

    Roulette() {
        home.AddInstalledBundles();
        home.Open();
    }
    void Open(bool isFree) {
        // SetType runs in the callback, so the screen knows which wheel to show as it opens. The
        // second that follows lets it settle before the first tap.
        OpenPopupSilently<PanelRoulette>([=](PanelRoulette& roulette) { roulette.SetType(isFree); });
        screen = PrefabManager::Shown<PanelRoulette>();
        home.Run(1);
    }
    // Both wheels belong to the same screen. The paid one can therefore be reached after the
    // screen was opened for a free spin.
    UIRoulette& Wheel(bool isFree) { return isFree ? *screen->uiFreeRoulette : *screen->uiPremiumRoulette; }
    void DeliverPrize(bool isFree, const CRewardItem& prize) {
        home.Deliver(CPData_PlayRouletteAck{.RouletteID = RouletteID(isFree), .RewardItem = prize});
    }
    // Advances the world in steps of 0.1 seconds, so the default limit allows about 100 steps. An
    // object that is already active returns at once, without time passing. Callers assert the
    // result, since a timeout just gives false.
    bool UntilShown(const Ref<Object>& object, float seconds = 10) {
        for (; seconds > 0 && !object->IsActive(); seconds -= 0.1f) home.Run(0.1f);
        return object->IsActive();
    }
    void WinFreePrize() {  // spins the free wheel until its prize can be accepted
        Open(FREE_WHEEL);
        Look(*home.world, "roulette-free");
        EXPECT_TRUE(home.touch.Tap(Wheel(FREE_WHEEL).BtnStart));
        EXPECT_EQ(home.Take<CPData_PlayRouletteReq>().at(0).RouletteID, 1);
        DeliverPrize(FREE_WHEEL, PrizeAt(FREE_WHEEL, 4));
        // The balance with the prize arrives while the wheel still turns. Tests use this to check
        // that the screen keeps showing the old 1,000 for now.
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1150, .Cash = 50});
        ASSERT_TRUE(UntilShown(screen->BtnAccept));
    }
    void ExpectTouchesAccepted() {  // taps a button that opens the paid wheel
        home.Run(1);
        EXPECT_FALSE(screen->IsActive());
        EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
        // This tap leaves the paid wheel open. Some tests carry on with it, after another second
        // for it to open.
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnPremiumRoulette));
    }
};

TEST_F(Roulette, StopsAtTheServersPrize) {
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 500});
    Open(PAID_WHEEL);
    Look(*home.world, "roulette");
    UIRoulette& wheel = Wheel(PAID_WHEEL);
    int32_t cash = 500, gold = 1000;
    // Ten slots share the circle, so these are the first, a later one and the last.
    for (const size_t index : {size_t(0), size_t(7), size_t(9)}) {
        SCOPED_TRACE(index);
        const CRewardItem prize = PrizeAt(PAID_WHEEL, index);
        EXPECT_TRUE(home.touch.Tap(wheel.BtnStart));
        ASSERT_EQ(home.Take<CPData_PlayRouletteReq>().size(), 1u);
        // A spin costs 20. The amount is taken off before the acknowledgement and the prize is
        // added after the label is read, so the first round must show 480 whatever was won.
        cash -= 20;
        EXPECT_FALSE(screen->BtnClose->IsActive());
        DeliverPrize(PAID_WHEEL, prize);
        EXPECT_EQ(screen->labelCash->text, Format("{0:n0}", cash)) << "the spin must be paid before the wheel turns";
        if (prize.ItemType == EItemType::Cash) cash += prize.ItemValue;
        if (prize.ItemType == EItemType::Gold) gold += prize.ItemValue;
        // The server's balance now includes the prize, though the wheel hasn't stopped. The labels
        // are compared with it after the prize is accepted.
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = gold, .Cash = cash});
        home.Run(1.5f);
        Look(*home.world, "roulette-turns");
        // The key must not close the screen during a spin. If it did, BtnAccept would never appear
        // below.
        home.touch.PressKey(Key::Escape);
        ASSERT_TRUE(UntilShown(screen->BtnAccept));
        Look(*home.world, Format("roulette-won-{0}", int(index)));
        // Slots are 36 degrees apart, so index 7 must stop at 252 degrees and index 9 at 324.
        EXPECT_NEAR(DeltaAngle(wheel.trSlot->LocalAngles().z, 36 * float(index)), 0, 0.1f);
        EXPECT_NE(wheel.m_resultInfo.labelInfo->text.find(Format("x{0:n0}", prize.ItemValue)), std::string::npos);
        EXPECT_EQ(wheel.m_resultInfo.objLegend->IsActive(), prize.ItemType == EItemType::Equip);

        EXPECT_TRUE(home.touch.Tap(screen->BtnAccept));
        home.Run(0.4f);
        Look(*home.world, "roulette-taken");
        ASSERT_TRUE(UntilShown(screen->BtnClose));
        // BtnClose may return before the balances have finished counting, so the labels get two
        // more seconds.
        home.Run(2);
        EXPECT_EQ(screen->labelCash->text, Format("{0:n0}", cash));
        EXPECT_EQ(screen->labelGold->text, Format("{0:n0}", gold));
    }
    EXPECT_TRUE(home.touch.Tap(screen->BtnClose));
    ExpectTouchesAccepted();
}

TEST_F(Roulette, CanListAllPrizesBeforeTheWonPrizeIsAccepted) {
    // An ASSERT inside a helper leaves just that helper. This macro ends the test too, so it
    // doesn't go on without a prize.
    ASSERT_NO_FATAL_FAILURE(WinFreePrize());
    EXPECT_TRUE(home.touch.Tap(screen->BtnSlotInfo));
    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(PrefabManager::Get<PanelRoulettePrizePopup>()->BtnClose));
    home.Run(1);
    // Opening and closing the list must leave the won prize waiting to be accepted.
    EXPECT_TRUE(home.touch.Tap(screen->BtnAccept));
}

TEST_F(Roulette, ShowsThePaidWheelAfterAFreeSpin) {
    ASSERT_NO_FATAL_FAILURE(WinFreePrize());
    EXPECT_NEAR(DeltaAngle(Wheel(FREE_WHEEL).trSlot->LocalAngles().z, 36 * 4), 0, 0.1f);
    // The message with 1,150 has already arrived, but the label must wait until the prize is
    // accepted.
    EXPECT_EQ(screen->labelGold->text, "1,000");
    EXPECT_TRUE(home.touch.Tap(screen->BtnAccept));
    // Accepting a free prize brings in the paid wheel on the same screen, without opening it
    // again.
    ASSERT_TRUE(UntilShown(Wheel(PAID_WHEEL).Host()));
    // Stops partway through the change, so that the picture shows both wheels moving.
    home.Run(0.75f);
    Look(*home.world, "roulette-changes");
    ASSERT_TRUE(UntilShown(screen->BtnClose));
    home.Run(2);
    Look(*home.world, "roulette-changed");
    EXPECT_EQ(screen->labelGold->text, "1,150");
    EXPECT_FALSE(Wheel(FREE_WHEEL).Host()->IsActive());
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    EXPECT_EQ(home.Take<CPData_PlayRouletteReq>().at(0).RouletteID, 2);
}

TEST_F(Roulette, PaidWheelCanSpinWhileItMovesIntoView) {
    Open(FREE_WHEEL);
    EXPECT_TRUE(home.touch.Tap(Wheel(FREE_WHEEL).BtnStart));
    // An empty prize leaves nothing to accept, so 0.6 seconds later the paid wheel is on its way
    // in and its button already takes a tap.
    DeliverPrize(FREE_WHEEL, {});
    home.Run(0.6f);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    DeliverPrize(PAID_WHEEL, PrizeAt(PAID_WHEEL, 0));
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1300, .Cash = 30});
    home.Run(2);
    // The paid spin began before the change of wheels was over. The end of that change must not
    // bring BtnClose back while the spin runs.
    EXPECT_FALSE(screen->BtnClose->IsActive());
    EXPECT_EQ(screen->labelGold->text, "1,000") << "the balance must not reveal the prize early";
    EXPECT_EQ(screen->labelTitle->text, "Lucky Wheel");
}

// The button of the next, paid spin appears where the player has just accepted a prize.
TEST_F(Roulette, HastyTapsDoNotPayForASpin) {
    for (const bool isFree : {true, false}) {
        SCOPED_TRACE(isFree);
        Open(isFree);
        EXPECT_TRUE(home.touch.Tap(Wheel(isFree).BtnStart));
        EXPECT_EQ(home.Take<CPData_PlayRouletteReq>().size(), 1u);
        DeliverPrize(isFree, PrizeAt(isFree, 1));
        ASSERT_TRUE(UntilShown(screen->BtnAccept));
        // The position is noted now because the button disappears with the first touch. The later
        // touches hit whatever has taken its place, which Tap on a given button couldn't do.
        const Vector2 place = PixelOf(screen->BtnAccept);
        for (int tap = 0; tap < 5; ++tap) {
            home.touch.Touch(place);
            home.touch.Release();
            // Five touches, 0.3 seconds apart, cover 1.5 seconds. The first accepts the prize and
            // the others must not start a spin.
            home.Run(0.3f);
        }
        EXPECT_TRUE(home.Take<CPData_PlayRouletteReq>().empty());
        // The protection must end by itself: one second later the same button has to work.
        home.Run(1);
        EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
        EXPECT_EQ(home.Take<CPData_PlayRouletteReq>().size(), 1u);
        // The last spin gets no answer, so the screen is closed by force and the touch block is
        // lifted by hand. Otherwise the next round couldn't begin normally.
        screen->OutNow();
        UIPopupPanelManager::Instance().CloseTouchDefence();
        home.Run(0.5f);
    }
}

// The table may list more prizes than the wheel shows, or lack the prize that the server sends.
TEST_F(Roulette, ShowsWonPrizesThatAreNotOnTheWheel) {
    // This changes the table itself, not a copy. The old rows are kept so that they can be put
    // back before the second half.
    auto& prizes = MutableRow(PrizesOf(PAID_WHEEL));
    const std::vector<CRefRouletteRewardGroup> oldPrizes = prizes;
    // The wheel has 360 / 36 = 10 slots, so an eleventh prize has no slot of its own and must
    // borrow one.
    prizes.push_back(
        {.ID = 2, .ItemType = int32_t(EItemType::Equip), .ItemID = GOLDEN_CROSSBOW, .ItemValue = 7, .SortID = 11});
    Open(PAID_WHEEL);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    DeliverPrize(PAID_WHEEL, {.ItemType = EItemType::Equip, .ItemID = GOLDEN_CROSSBOW, .ItemValue = 7});
    ASSERT_TRUE(UntilShown(screen->BtnAccept));
    // Turns the angle back into a slot number: 180 / 36 = 5. Rounding absorbs small deviations in
    // the angle.
    const auto number = size_t(std::lround(Wheel(PAID_WHEEL).trSlot->LocalAngles().z / 36));
    ASSERT_TRUE(number >= 4 && number <= 6) << number;
    // The same slot is checked twice. It shows the borrowed prize until that is accepted, and then
    // its own again.
    const auto& slot = Wheel(PAID_WHEEL).m_listSlot[number];
    EXPECT_EQ(slot.labelNum->text, "7");
    EXPECT_TRUE(slot.objBGLegend->IsActive());
    EXPECT_TRUE(home.touch.Tap(screen->BtnAccept));
    ASSERT_TRUE(UntilShown(screen->BtnClose));
    EXPECT_NE(slot.labelNum->text, "7");
    EXPECT_FALSE(slot.objBGLegend->IsActive()) << "the slot must show its own prize again, which isn't legendary";
    prizes = oldPrizes;

    // Now the prize is in neither table. The money message also comes before the acknowledgement
    // here, the reverse of the other tests.
    for (const bool isFree : {false, true}) {
        SCOPED_TRACE(isFree);
        Open(isFree);
        EXPECT_TRUE(home.touch.Tap(Wheel(isFree).BtnStart));
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 60, .Cash = 30});
        DeliverPrize(isFree, {.ItemType = EItemType::Chest, .ItemID = 1, .ItemValue = 1});
        // Nothing can be accepted, so BtnClose must come back within 2 seconds, sooner than the
        // usual limit of 10.
        ASSERT_TRUE(UntilShown(screen->BtnClose, 2));
        EXPECT_EQ(screen->labelCash->text, "30");
        home.Run(0.5f);
        // The paid wheel is next in both rounds, as it also follows a free spin.
        EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart)) << "the next spin must be possible";
        EXPECT_FALSE(screen->BtnClose->IsActive());
        screen->OutNow();
        UIPopupPanelManager::Instance().CloseTouchDefence();
        home.Run(0.5f);
    }
}

TEST_F(Roulette, CanBePaidWithTheLastGems) {
    // Exactly the price of one spin: 20 must be enough, while the next test shows that 19 is not.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 20});
    Open(PAID_WHEEL);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    EXPECT_EQ(home.Take<CPData_PlayRouletteReq>().size(), 1u);
    EXPECT_FALSE(PrefabManager::Shown<PanelShopCashPopup>());
}

TEST_F(Roulette, OffersGemsWhenTheyAreMissing) {
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 19});
    Open(PAID_WHEEL);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    // Without enough gems the tap must not reach the server, and the wheel must stay still so that
    // the player can buy gems first.
    EXPECT_TRUE(home.Take<CPData_PlayRouletteReq>().empty());
    EXPECT_FALSE(Wheel(PAID_WHEEL).IsPlaying());
    EXPECT_TRUE(PrefabManager::Shown<PanelShopCashPopup>());
}

TEST_F(Roulette, BalanceButtonOpensTheShopUnlessTheWheelSpins) {
    Open(PAID_WHEEL);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    DeliverPrize(PAID_WHEEL, PrizeAt(PAID_WHEEL, 3));
    home.Run(1);
    // The tap does land on the button while the wheel turns, but it must neither close the screen
    // nor open the shop.
    EXPECT_TRUE(home.touch.Tap(screen->BtnGameMoney));
    home.Run(1);
    EXPECT_TRUE(screen->IsActive());
    EXPECT_FALSE(PrefabManager::Shown<PanelShop>());
    ASSERT_TRUE(UntilShown(screen->BtnAccept));
    EXPECT_TRUE(home.touch.Tap(screen->BtnAccept));
    ASSERT_TRUE(UntilShown(screen->BtnClose));
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(screen->BtnGameMoney));
    home.Run(1);
    EXPECT_FALSE(screen->IsActive());
    EXPECT_TRUE(PrefabManager::Shown<PanelShop>());
}

TEST_F(Roulette, CannotSpinWhileItCloses) {
    // With 50 gems a spin is affordable, so a missing request can't be due to the price.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 50});
    Open(PAID_WHEEL);
    home.touch.PressKey(Key::Escape);
    // No time passes after the key, so the touch falls in the moment when the screen starts to
    // close. It goes to the pixel, since whether the button still reacts is the question here.
    home.touch.Touch(PixelOf(Wheel(PAID_WHEEL).BtnStart));
    home.touch.Release();
    EXPECT_TRUE(home.Take<CPData_PlayRouletteReq>().empty()) << "the player wouldn't see the prize";
    ExpectTouchesAccepted();
    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    EXPECT_EQ(home.Take<CPData_PlayRouletteReq>().size(), 1u);
}

// The screen may close at any moment of a spin. Afterwards it opens as usual, and the lobby accepts touches.
TEST_F(Roulette, ResetsWhenClosedDuringASpin) {
    // The times spread over the whole spin, from the moment the prize arrives until after the
    // wheel has stopped.
    for (const float seconds : {0.f, 2.f, 4.f, 6.2f, 8.f}) {
        SCOPED_TRACE(seconds);
        Open(PAID_WHEEL);
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1000, .Cash = 50});
        ASSERT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
        DeliverPrize(PAID_WHEEL, PrizeAt(PAID_WHEEL, 9));
        home.Run(seconds);
        // Where the prize is already waiting it is accepted first, so the screen also closes while
        // the prize is being paid out.
        if (screen->BtnAccept->IsActive()) home.touch.Tap(screen->BtnAccept);
        // Closed from outside, because BtnClose is hidden during a spin.
        UIPopupPanelManager::Instance().ClosePopup();
        ExpectTouchesAccepted();
        home.Run(1);
        // ExpectTouchesAccepted has opened the paid wheel again. It must look new, with no prize
        // button or winning effect left from the interrupted spin.
        EXPECT_TRUE(screen->IsActive() && screen->BtnClose->IsActive());
        EXPECT_FALSE(screen->BtnAccept->IsActive() || Wheel(PAID_WHEEL).objReusltEffect->IsActive());
        EXPECT_TRUE(home.touch.Tap(screen->BtnClose));
        home.Run(0.5f);
    }
}

TEST_F(Roulette, CanBeClosedAfterARefusedSpinAndReportsALostOne) {
    Open(FREE_WHEEL);
    EXPECT_TRUE(home.touch.Tap(Wheel(FREE_WHEEL).BtnStart));
    // A refusal carries an error and no prize. Confirming the message must also close the wheel,
    // which ExpectTouchesAccepted checks.
    home.Deliver(CPData_PlayRouletteAck{.ErrorCode = EErrorCode::ROULETTE_HAVE_NOT_FREE_CHANCE});
    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(PrefabManager::Get<PanelCommonPopup>()->m_CenterOkBtn));
    ExpectTouchesAccepted();

    home.Run(1);
    EXPECT_TRUE(home.touch.Tap(Wheel(PAID_WHEEL).BtnStart));
    // The session ends between the request and its answer, so the screen can't learn the result
    // and has to say so.
    home.LoseSession();
    home.Run(0.5f);
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>()) << "the spin may have been paid";
}

TEST_F(Roulette, ListsAllPrizesInRowsOfSeven) {
    Open(PAID_WHEEL);
    EXPECT_TRUE(home.touch.Tap(screen->BtnSlotInfo));
    home.Run(1.5f);
    const Ref<PanelRoulettePrizePopup> list = PrefabManager::Shown<PanelRoulettePrizePopup>();
    ASSERT_TRUE(list);
    Look(*home.world, "roulette-prizes");
    const auto cells = list->uiGrid->Host()->AllBelow<UISpinPrizeContents>(ONLY_SHOWN);
    // Ten prizes need two rows of seven, which makes 14 cells. Cells 10 to 13 only fill up the
    // second row and must stay blank.
    ASSERT_EQ(cells.size(), 14u);
    EXPECT_EQ(cells[0]->labelNum->text, "1") << "the best prize must come first";
    EXPECT_EQ(cells[9]->labelName->text, "Coins");
    // Joining the two texts checks both at once: the result is empty only if neither cell shows
    // anything.
    EXPECT_EQ(cells[10]->labelName->text + cells[13]->labelNum->text, "");
    EXPECT_FALSE(cells[10]->icon->Host()->IsActive());
    EXPECT_TRUE(home.touch.Tap(list->BtnClose));
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(screen->BtnClose));
    ExpectTouchesAccepted();
}

// The free wheel can open by itself after the other popups of the home screen.
TEST(AutomaticRoulette, LeavesTheHomeScreenUsableHoweverItIsClosed) {
    for (const bool isClosedByKey : {true, false}) {
        SCOPED_TRACE(isClosedByKey);
        // Each round needs a new world, since the wheel opens by itself while the home screen
        // opens.
        HomeWorld home;
        HomeWorld::Configure("FreeRouletteSessionCount", "0");
        home.LogIn();
        // The free chance must be known before the home screen opens, or there would be no reason
        // to show the wheel.
        home.Deliver(CPData_NotifyRouletteInfo{.IsFreeChance = true});
        home.Open();
        const Ref<PanelRoulette> screen = PrefabManager::Shown<PanelRoulette>();
        ASSERT_TRUE(screen);
        if (isClosedByKey)
            home.touch.PressKey(Key::Escape);
        else
            home.touch.Tap(screen->BtnClose);
        home.Run(1);
        EXPECT_FALSE(PrefabManager::Shown<PanelRoulette>());
        // The tap succeeds only if closing the wheel has left nothing in front of the home screen.
        EXPECT_TRUE(home.touch.Tap(home.screen->BtnFreeRoulette));
        EXPECT_TRUE(PrefabManager::Shown<PanelRoulette>());
    }
}
