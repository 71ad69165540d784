// Opening a chest: what is shown, skipping, and accepting the rewards.
#include <set>

#include "core/flag.h"
#include "game/kit/money.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_reward_popup_reward_total.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/look.h"
#include "tests/game/models.h"

// Tests the panel that opens a chest: it drops in closed, turns up the rewards one by one, and
// ends with pages of totals, where the player accepts the contents or swaps them for others. The
// ChestReveal tests hand the contents straight to the panel and move time on in small steps.
// Delivered balances and card counts already include the rewards, so the panel has to start lower
// and climb to them. The ChestFromServer tests go through a ServedHome instead, to cover a lost
// session and a lost answer.
static CRewardItem Gold(int32_t amount) { return {.ItemType = EItemType::Gold, .ItemValue = amount}; }
// For equipment, ItemValue is the number of cards: Cards(CROSSBOW, 3) is one reward that is
// revealed as three cards.
static CRewardItem Cards(int32_t id, int32_t count) {
    return {.ItemType = EItemType::Equip, .ItemID = id, .ItemValue = count};
}

struct ChestReveal : testing::Test {
    HomeWorld home;
    Ref<PanelOpenChest> chestPanel;
    // Counts the calls of the callback that Open() gives to the panel. Each closed chest must add
    // exactly one.
    int closeCount = 0;

    ChestReveal() {
        home.AddInstalledBundles();
        home.Open();
    }
    // The 2 given to SetInfo() is the slot, which comes back in the request that accepts the
    // contents. Without retries left the rewards are final, and accepting them sends no request.
    void Open(std::vector<CRewardItem> items, int32_t retriesLeft = 0) {
        const CChestRewardInfo info{
            .ChestID = 3, .RemainRetryCnt = retriesLeft, .NextRetryCost = 10, .RewardItems = std::move(items)};
        OpenPopupSilently<PanelOpenChest>(
            [&](PanelOpenChest& popup) { popup.SetInfo(info, 2, EChestType::Win, [this] { ++closeCount; }); });
        chestPanel = PrefabManager::Shown<PanelOpenChest>();
        home.Run(1);  // the chest drops in
    }
    // Widgets are named by their field in the panel. A dot goes one level deeper, as in
    // "m_uiRewardBox.labelRewardNum".
    std::string Text(const char* widget) { return Read(FindByField(chestPanel, widget)); }
    // A null reference counts as not active, so callers needn't check for it first.
    static bool IsActive(const Ref<Object>& object) { return object && object->IsActive(); }
    bool IsShown(const char* widget) { return IsActive(FindByField(chestPanel, widget)); }
    bool Tap(const char* widget) { return home.touch.Tap(FindByField(chestPanel, widget)); }
    UIRewardPopupRewardTotal& Totals() { return *chestPanel->uiRewardPopupRewardTotal; }
    // Moves time on in steps of a tenth of a second and stops at the first one that shows the
    // widget, so callers see it soon after it appears. The default of 60 seconds allows about 600
    // steps. The widget is checked once more at the end, so one that appears in the last step
    // still counts.
    bool UntilShown(const char* widget, float seconds = 60) {
        for (; seconds > 0 && !IsShown(widget); seconds -= 0.1f) home.Run(0.1f);
        return IsShown(widget);
    }
};

TEST_F(ChestReveal, ShowsNoCardBeforeItsImage) {
    Open({Cards(VIKING_HELMET, 1)});
    WaitForModels(*home.world);
    EXPECT_TRUE(Tap("BtnOK"));
    // Steps of a hundredth of a second end the loop as soon as the card is shown, for ten seconds
    // at most. A longer step could let a late image arrive unnoticed.
    for (int frame = 0; frame < 1000 && !IsShown("objEquip"); ++frame) home.Run(0.01f);
    EXPECT_EQ(Text("textureEquipIcon"), "viking") << "the picture must be in the frame that shows the card";
}

// If the image came late, a wooden chest would drop in and turn into a toolbox on the ground.
TEST_F(ChestReveal, LoadsTheChestsImageBeforeTheCards) {
    const std::vector<int32_t> items{VIKING_HELMET, CROSSBOW, BUGGY};
    std::vector<CRewardItem> cards;
    for (const int32_t item : items) cards.push_back(Cards(item, 1));
    // Open() isn't used because it runs for a second, and this test has to look at the panel while
    // its images are still loading.
    OpenPopupSilently<PanelOpenChest>(
        [&](PanelOpenChest& popup) { popup.SetInfo({.ChestID = 3, .RewardItems = cards}, 2, EChestType::Win, {}); });
    chestPanel = PrefabManager::Shown<PanelOpenChest>();
    const auto isChestShown = [&] {
        // A step of zero updates the world without moving time on, so the lid can't appear merely
        // because an animation has advanced.
        home.world->Step(0);
        return Text("m_uiRewardBox.sprBoxTop") == "ChestToolLid";
    };
    ASSERT_TRUE(MainThreadQueue::RunUntil(isChestShown, 60));
    // When the lid appears, the card images must still be on their way. If they had already
    // arrived, they would have been loaded before the chest's image or together with it.
    for (const int32_t item : items)
        EXPECT_TRUE(AssetManager::Instance().IsFetching(LookOf(EItemType::Equip, item).image)) << item;
}

TEST_F(ChestReveal, ShowsOneRewardAfterTheOther) {
    // These counts already include the chest's cards. Of the 5 crossbow cards 3 come from the
    // chest, so the reveal starts from 2 and its first card shows 3. The helmet's only card comes
    // from the chest, so the helmet is new.
    home.Deliver(CPData_NotifyEquipInfo{
        .Equips = {
            {.ID = CROSSBOW, .Type = EEquipType::Weapon, .Level = 1, .Count = 5},
            {.ID = VIKING_HELMET, .Type = EEquipType::Helmet, .Level = 1, .Count = 1}}});  // the card from the chest
    Open({Gold(100), Cards(CROSSBOW, 3), Cards(VIKING_HELMET, 1), {.ItemType = EItemType::Exp, .ItemValue = 5}});
    Look(*home.world, "chest-closed");
    // The Exp reward adds nothing to the number, or it would be x6.
    EXPECT_EQ(Text("m_uiRewardBox.labelRewardNum"), "x5") << "the number must count four cards and the gold";
    EXPECT_TRUE(Tap("BtnOK"));
    home.Run(1.2f);
    Look(*home.world, "chest-gold");
    EXPECT_EQ(Text("labelGetEarn"), "+100");
    // The balance of 1,000 already includes the 100, so the total starts at 900 and climbs.
    EXPECT_EQ(Text("labelTotalEarn"), "900");
    home.Run(1.6f);
    EXPECT_EQ(Text("labelTotalEarn"), "1,000");
    home.Run(1);
    Look(*home.world, "chest-card");
    // Only the part up to the slash is compared, so the test doesn't depend on the number after
    // it.
    EXPECT_EQ(Text("labelEquipCount").substr(0, 2), "3/");
    // Waits up to five seconds for the third crossbow card.
    for (int i = 0; i < 50 && Text("labelDuplicationNum") != "x3"; ++i) home.Run(0.1f);
    EXPECT_EQ(Text("labelDuplicationNum"), "x3");
    ASSERT_TRUE(UntilShown("objNewEquip"));
    home.Run(0.3f);
    Look(*home.world, "chest-new");
    EXPECT_EQ(Text("labelRewardName"), "Soup Viking");
    ASSERT_TRUE(UntilShown("objRewardTotal"));
    home.Run(0.5f);
    Look(*home.world, "chest-totals");
    EXPECT_EQ(chestPanel->uiRewardPopupRewardTotal->uiGrid->Host()->AllBelow<TouchArea>(ONLY_SHOWN).size(), 1u)
        << "the rewards must fit on one page";
    EXPECT_TRUE(home.touch.Tap(Totals().BtnTotalCenterOK));
    home.Run(0.5f);
    EXPECT_EQ(closeCount, 1);
    EXPECT_TRUE(home.Take<CPData_OpenChestReq>().empty())
        << "rewards that are already credited must not be requested again";
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnMissionList));
}

TEST_F(ChestReveal, FillsTheGaugeEvenlyWithEachCard) {
    home.Deliver(
        CPData_NotifyEquipInfo{.Equips = {{.ID = CROSSBOW, .Type = EEquipType::Weapon, .Level = 1, .Count = 1}}});
    Open({Cards(CROSSBOW, 1)});
    EXPECT_TRUE(Tap("BtnOK"));
    std::set<float> gaugeValues;
    // Samples 2.5 seconds in steps of a hundredth. A gauge that jumps would leave only a few
    // different values in the set, while a moving one keeps adding new ones.
    for (int frame = 0; frame < 250; ++frame) {
        home.Run(0.01f);
        if (IsShown("objEquip")) gaugeValues.insert(chestPanel->sliderLevelGauge->value);
    }
    EXPECT_GT(gaugeValues.size(), 10u) << "the gauge must not jump";
}

TEST_F(ChestReveal, ShowsOnlyNewItemsWhenSkipped) {
    Open({Gold(100), Cards(CROSSBOW, 4), Cards(AXE, 2)}, 1);
    // The back key skips the reveal while the chest is still closed. The second press below comes
    // while a new item is shown, and must not end the panel.
    home.touch.PressKey(Key::Escape);
    ASSERT_TRUE(UntilShown("objNewEquip", 3));
    // The gold and the crossbow are passed over, so the first item shown is the axe. Its count
    // includes both cards although only one is turned up.
    EXPECT_EQ(Text("labelRewardName"), "Fire Axe");
    EXPECT_EQ(Text("labelEquipCount").substr(0, 2), "2/");
    EXPECT_FALSE(IsShown("labelDuplicationNum")) << "one card of each new item must be shown";
    EXPECT_FALSE(IsShown("objSkip"));
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(chestPanel->IsActive()) << "the back key must not close the chest";
    ASSERT_TRUE(UntilShown("objRewardTotal", 3));
}

TEST_F(ChestReveal, SkipsTheAnimationOfARewardOnTap) {
    Open({Gold(100), Gold(50), Gold(25)});
    EXPECT_TRUE(Tap("BtnOK"));
    home.Run(0.9f);
    EXPECT_TRUE(Tap("BtnTouchSkip"));
    home.Run(0.05f);
    // The three rewards add up to 175, so the total starts at 1,000 - 175 = 825. Skipping the
    // animation of the first must bring it to 825 + 100 = 925 at once.
    EXPECT_EQ(Text("labelTotalEarn"), "925");
    home.Run(0.2f);
    EXPECT_EQ(Text("labelGetEarn"), "+50");
    // BtnTouchSkip ends the animation of one reward and lets the next begin, while BtnSkip passes
    // over the remaining rewards and goes to the totals.
    EXPECT_TRUE(Tap("BtnSkip"));
    home.Run(0.3f);
    EXPECT_TRUE(IsShown("objRewardTotal"));
}

// The amount of the first reward drops into the total and fades out.
TEST_F(ChestReveal, ShowsTheAmountOfTheSecondRewardAtOnce) {
    Open({Gold(100), {.ItemType = EItemType::Cash, .ItemValue = 5}});
    EXPECT_TRUE(Tap("BtnOK"));
    for (int frame = 0; frame < 1000 && Text("labelGetEarn") != "+5"; ++frame) home.Run(0.01f);
    home.Run(0.4f);
    Look(*home.world, "chest-gems");
    EXPECT_EQ(Text("labelGetEarn"), "+5");
    // Both rewards use the same label. If the first amount's animation went on, it would fade or
    // scale the second amount as well.
    EXPECT_EQ(chestPanel->labelGetEarn->tint.a, 1);
    EXPECT_EQ(chestPanel->labelGetEarn->Host()->LocalScale(), Vector3(1));
}

TEST_F(ChestReveal, ShowsElevenRewardsOnTwoPages) {
    for (const bool isRevealSkipped : {false, true}) {
        SCOPED_TRACE(isRevealSkipped);
        Open(std::vector<CRewardItem>(11, Gold(10)));
        if (isRevealSkipped) {
            home.touch.PressKey(Key::Escape);
        } else {
            EXPECT_TRUE(Tap("BtnOK"));
        }
        ASSERT_TRUE(UntilShown("objRewardTotal"));
        home.Run(0.5f);
        const UIRewardPopupRewardTotal& totals = Totals();
        // After a skip, the player can accept from the first page. Otherwise BtnNext stands in the
        // place of the OK button, so the second page comes up before the rewards can be accepted
        // there.
        EXPECT_EQ(IsActive(totals.BtnTotalCenterOK), isRevealSkipped);
        EXPECT_EQ(IsActive(totals.BtnNext), !isRevealSkipped);
        EXPECT_EQ(totals.BtnNext->LocalPosition(), totals.BtnTotalCenterOK->LocalPosition());
        EXPECT_TRUE(home.touch.Tap(isRevealSkipped ? totals.BtnGuideArrowRight : totals.BtnNext));
        home.Run(1);
        Look(*home.world, "chest-pages");
        EXPECT_TRUE(IsActive(totals.BtnTotalCenterOK) && IsActive(totals.BtnArrowLeft));
        EXPECT_FALSE(IsActive(totals.BtnNext) || IsActive(totals.BtnArrowRight));
        EXPECT_TRUE(home.touch.Tap(totals.BtnTotalCenterOK));
        home.Run(0.5f);
    }
    // One call for each round of the loop.
    EXPECT_EQ(closeCount, 2);
}

TEST_F(ChestReveal, TappingThroughTheCardsNeverPaysForAReroll) {
    Open({Gold(100), Cards(VIKING_HELMET, 1)}, 2);
    // Touches the place of the reroll button whether or not the button is shown yet, like a player
    // who keeps tapping the same spot.
    const auto tap = [&] {
        home.touch.Touch(PixelOf(Totals().BtnRetry));
        home.touch.Release();
        home.Run(0.3f);
    };
    // 60 taps with 0.3 seconds after each give the reveal up to 18 seconds to reach the totals.
    for (int count = 0; count < 60 && !IsShown("objRewardTotal"); ++count) tap();
    ASSERT_TRUE(IsShown("objRewardTotal"));
    for (int count = 0; count < 3; ++count) tap();  // until the player notices
    EXPECT_TRUE(home.Take<CPData_OpenChestReq>().empty());
}

TEST_F(ChestReveal, RerollReplacesTheRewards) {
    Open({Gold(100)}, 2);
    home.touch.PressKey(Key::Escape);
    ASSERT_TRUE(UntilShown("objRewardTotal", 5));
    home.Run(0.5f);
    Look(*home.world, "chest-again");
    EXPECT_EQ(Totals().labelRetryCount->text, "Swap all (2 left)");
    const auto retry = [&] { return home.touch.Tap(Totals().BtnRetry); };
    EXPECT_TRUE(retry());
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
    // The refusal brings up the cash shop. The totals must still be there when it closes, and the
    // second attempt must work.
    home.Deliver(CPData_OpenChestAck{.ErrorCode = EErrorCode::NOT_ENOUGH_CASH});
    home.Run(0.5f);
    EXPECT_TRUE(IsShown("objRewardTotal")) << "a refusal must change nothing";
    home.touch.PressKey(Key::Escape);  // closes the cash shop
    home.Run(0.5f);

    EXPECT_TRUE(retry());
    // The answer brings two rewards in place of one, so the chest must drop in again with x2 and
    // be revealed anew.
    home.Deliver(CPData_OpenChestAck{
        .ChestRewardInfo = CChestRewardInfo{.ChestID = 3, .RemainRetryCnt = 1, .RewardItems = {Gold(7), Gold(8)}}});
    home.Run(1);
    EXPECT_EQ(Text("m_uiRewardBox.labelRewardNum"), "x2");
    home.touch.PressKey(Key::Escape);
    ASSERT_TRUE(UntilShown("objRewardTotal", 5));
    // Throws away the request of the second reroll, so that only what the next taps send is
    // counted.
    home.Take<CPData_OpenChestReq>();
    // Taps OK twice and then the reroll button, with no time in between. Only the first tap may
    // count: one request goes out, with None as its options, and the panel closes once.
    for (int taps = 0; taps < 2; ++taps) home.touch.Tap(Totals().BtnTotalOK);
    home.touch.Tap(Totals().BtnRetry);
    home.Run(0.5f);
    const auto requests = home.Take<CPData_OpenChestReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].Options, EOpenChestOptions::None);
    EXPECT_EQ(requests[0].Slot, 2);
    EXPECT_EQ(closeCount, 1);
}

TEST_F(ChestReveal, UnblocksTouchesWhenClosedEarly) {
    // Closes the panel before the chest is tapped and at two later moments, because touches may be
    // blocked differently at each.
    for (const float seconds : {0.f, 1.5f, 4.f}) {
        SCOPED_TRACE(seconds);
        closeCount = 0;
        Open({Gold(100), Cards(CROSSBOW, 2), Cards(AXE, 1)});
        if (seconds > 0) {
            EXPECT_TRUE(Tap("BtnOK"));
        }
        home.Run(seconds);
        chestPanel->OutNow();
        home.Run(0.1f);
        EXPECT_EQ(closeCount, 1);
        // The block isn't tied to one panel, so if it stayed on, it would stop touches on the
        // screen below too.
        EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
    }
}

TEST_F(ChestReveal, ShowsNoUpgradeForAnItemAtTheTopLevel) {
    home.Deliver(
        CPData_NotifyEquipInfo{.Equips = {{.ID = CROSSBOW, .Type = EEquipType::Weapon, .Level = 10, .Count = 105}}});
    Open({Cards(CROSSBOW, 5)});
    EXPECT_TRUE(Tap("BtnOK"));
    ASSERT_TRUE(UntilShown("objEquip", 5));
    // There is no level above this one to collect cards for, so the label shows Max instead of a
    // count, even though five cards have just been added.
    EXPECT_EQ(Text("labelEquipCount"), "Max");
    EXPECT_FALSE(IsShown("objUpgradeEffect"));
}

// The number in the chest, the card count and the totals must all include each card.
TEST_F(ChestReveal, ShowsEachOfManyCards) {
    home.Deliver(
        CPData_NotifyEquipInfo{.Equips = {{.ID = CROSSBOW, .Type = EEquipType::Weapon, .Level = 1, .Count = 12}}});
    // All 12 cards of the delivered count come from this chest, so the shown count has to climb
    // from 0 to 12, one for each card.
    Open({Cards(CROSSBOW, 12)});
    EXPECT_EQ(Text("m_uiRewardBox.labelRewardNum"), "x12");
    EXPECT_TRUE(Tap("BtnOK"));
    ASSERT_TRUE(UntilShown("objRewardTotal"));
    EXPECT_EQ(Text("labelDuplicationNum"), "x12");
    EXPECT_EQ(Text("labelEquipCount").substr(0, 3), "12/");
    EXPECT_EQ(Totals().uiGrid->Host()->AllBelow<UIRewardPopupRewardTotalGrid>(ONLY_SHOWN).size(), 2u)
        << "12 rewards need two pages";
}

// The server offers an opened chest's content until the player accepts it.
struct ChestFromServer : testing::Test {
    ServedHome home;
    Ref<PanelOpenChest> chestPanel;

    // Gives the account a finished chest, goes to the lobby, taps the slot and skips to the
    // totals. Returns false at the first step that fails; after true, chestPanel is set and the
    // totals offer a reroll.
    bool OpenUntilTotals() {
        home.Account().privacy = {};
        home.Account().winChests[0] = {.Slot = 1, .ChestID = 1, .OpenTime = home.now + TimeSpan::OfSeconds(-5)};
        if (!home.GoHome()) return false;
        home.Run(0.3f);  // the slot of the finished chest is bouncing
        home.touch.Tap(home.screen->uiWinChestInfos[0]->BtnOpen);
        const auto isClosedChestShown = [this] {
            // The panel appears only after the server has answered, so each poll looks it up
            // again. SkipToTotals() relies on chestPanel being set here.
            chestPanel = PrefabManager::Shown<PanelOpenChest>();
            return chestPanel && chestPanel->BtnOK->IsActive();
        };
        return home.Until(isClosedChestShown, 5) && SkipToTotals();
    }
    bool SkipToTotals() {
        // Waits for the closed chest first, so this also works after a reroll, when the chest
        // drops in again with new contents.
        if (!home.Until([this] { return chestPanel->BtnOK->IsActive(); }, 5)) return false;
        home.touch.PressKey(Key::Escape);
        // A chest that offers no reroll also makes this return false.
        return home.Until([this] { return Totals().IsBackButton(); }, 30) && Totals().BtnRetry->IsActive();
    }
    UIRewardPopupRewardTotal& Totals() { return *chestPanel->uiRewardPopupRewardTotal; }
    // Cuts the connection and restores it with the session gone. isSilent is reset in between, so
    // that answers get through again once the client is back; the second at the end gives it time
    // to recover.
    void LoseSession() {
        home.connection->StartOutage();
        home.connection->isSilent = false;
        home.connection->EndOutage(LocalConnection::SESSION_LOST);
        home.Run(1);
    }
};

TEST_F(ChestFromServer, CanBeRolledAgainAndAcceptedAfterTheSessionWasLost) {
    ASSERT_TRUE(OpenUntilTotals());
    LoseSession();
    // The chest was opened in the old session, but both the reroll and the acceptance have to work
    // in the new one.
    EXPECT_TRUE(home.touch.Tap(Totals().BtnRetry));
    ASSERT_TRUE(SkipToTotals());
    EXPECT_TRUE(home.touch.Tap(Totals().BtnTotalOK));
    // Long enough for a chest that is wrongly offered a second time, or for an error notice, to
    // show up before the checks.
    home.Run(5);
    EXPECT_FALSE(chestPanel->IsActive() || PrefabManager::Shown<PanelCommonGiftPopup>()) << "it must open once";
    EXPECT_TRUE(home.Account().gifts.empty());
    EXPECT_FALSE(PrefabManager::Shown<PanelCommonPopup>()) << "no error notice must open";
    EXPECT_EQ(home.screen->uiWinChestInfos[0]->Host()->LocalScale(), Vector3(1))
        << "the empty slot must have its normal size";
}

TEST_F(ChestFromServer, ShowsNoOldRewardsWhenTheAnswerToARerollIsLost) {
    ASSERT_TRUE(OpenUntilTotals());
    home.Run(1);
    // Silence begins before the tap, so the request still reaches the server but its answer is
    // lost. The server then holds new rewards while the panel shows the old ones, so the panel
    // must close when the connection is back.
    home.connection->isSilent = true;
    EXPECT_TRUE(home.touch.Tap(Totals().BtnRetry));
    LoseSession();
    EXPECT_FALSE(chestPanel->IsActive());
    EXPECT_EQ(home.Account().gifts.size(), 1u) << "the chest must open again, with the new rewards";
}
