// The trophy road: where it opens, collecting rewards, and scrolling.
#include <set>

#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_reward_popup.h"
#include "game/managers/state/chest_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/reference_manager.h"
#include "game/refdata/rows.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Step 0 gives coins at 10 trophies, step 1 thrown weapons at 25, step 2 a chest at 40, step 3 gems at 60.
struct TrophyRoad : testing::Test {
    HomeWorld home;
    Ref<PanelMissionTrophyPopup> popup;

    TrophyRoad() { home.AddInstalledBundles(); }
    // Sends the full list of claimed rewards, not just the new ones. The IDs count from 1 and the
    // steps from 0, so step 3 has the ID 4.
    void Deliver(int32_t trophies, std::vector<int32_t> claimedIDs = {}) {
        home.Deliver(CPData_NotifyTrophyCollectRewardInfo{.RewardIDs = std::move(claimedIDs)});
        home.Deliver(CPData_NotifyTrophyCollectInfo{.TrohpyCollectCount = trophies});
    }
    // Can be called several times in a test, since the home screen is opened just once. An earlier
    // popup must be closed first, or the tap on the trophy button would not get through.
    void Open(int32_t trophies, std::vector<int32_t> claimedIDs = {}) {
        if (!home.screen) home.Open();
        home.Deliver(CPData_NotifyEquipInfo{
            .Equips = {{.ID = BUGGY, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle}}});
        Deliver(trophies, std::move(claimedIDs));
        EXPECT_TRUE(home.touch.Tap(home.top->btnTrophy));
        popup = PrefabManager::Shown<PanelMissionTrophyPopup>();
        ASSERT_TRUE(popup);
        // The road scrolls to the player's step after opening and ignores taps until it has
        // stopped. Tests that tap right after Open depend on this wait.
        home.Run(1.5f);
        EXPECT_FALSE(popup->IsPlaying());
    }
    // Look the cell up again after scrolling, because the index of a cell tells which step it
    // shows at the moment. A hidden cell may still carry an index, so it is skipped.
    Ref<UIMissionTrophyContents> Step(int index) {  // null if no cell shows this step
        for (const auto& cell : popup->m_listMissionTrophyContents)
            if (cell->Host()->IsActive() && cell->Index() == index) return cell;
        return {};
    }
    // The step must have a visible cell, since the result of Step is used without a check. Scroll
    // there first if it may be out of sight.
    bool Tap(int index) { return home.touch.Tap(Step(index)->Box().objReward); }
    std::vector<CPData_RewardTrophyCollectReq> TakeRequests() { return home.Take<CPData_RewardTrophyCollectReq>(); }
    // Sends the new state before the answer, so the client already knows the claimed rewards when
    // the answer arrives. Tests that need the answer alone deliver it themselves.
    void DeliverAnswer(int32_t trophies, std::vector<int32_t> claimedIDs) {
        Deliver(trophies, std::move(claimedIDs));
        home.Deliver(CPData_RewardTrophyCollectAck{});
        home.Run(0.1f);
    }
    // Works only while the first waiting reward is out of sight to the left, because otherwise the
    // shortcut is hidden. The wait lets the scrolling end before the next tap.
    void GoToFirstReward() {
        EXPECT_TRUE(home.touch.Tap(popup->ShortcutLeft.BtnShortcutReward));
        home.Run(1.2f);
    }
    static constexpr float LAYOUT_SCALE = 320;  // layout units per world unit
    // Returns the x offset of the player's marker from the screen's middle, in layout units. Infinite if not shown.
    float MarkerOffset() {
        for (const auto& cell : popup->m_listMissionTrophyContents)
            if (cell->Host()->IsActive() && cell->objMyTrophy->IsActive())
                return cell->objMyTrophy->Position().x * LAYOUT_SCALE;
        // Infinity makes both EXPECT_NEAR and std::isfinite fail, so a missing marker cannot pass
        // as a position.
        return std::numeric_limits<float>::infinity();
    }
};

TEST_F(TrophyRoad, OpensAtThePlayersStep) {
    // In the middle of the road the view can centre the marker. At the ends it cannot scroll
    // further, so the marker moves to the side. 50000 trophies give the same place as 29999, since
    // the marker stops at the end of the road.
    const struct {
        int32_t trophies;
        float offset;  // expected MarkerOffset(), near 0 except at the ends of the road
    } cases[] = {{0, -456}, {9, -400}, {498, 64}, {29999, 456}, {50000, 456}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.trophies);
        Open(test.trophies, {1, 2, 3});
        EXPECT_NEAR(MarkerOffset(), test.offset, 80);
        Look(*home.world, "road-" + std::to_string(test.trophies));
        // Closes the popup so that the next round can tap the trophy button again.
        home.touch.PressKey(Key::Escape);
        home.Run(0.5f);
        EXPECT_FALSE(popup->IsActive());
    }
}

TEST_F(TrophyRoad, IgnoresTapsWhileItScrolls) {
    home.Open();
    // Repeats the steps of Open by hand, because Open would wait until the scrolling is over.
    Deliver(498);
    EXPECT_TRUE(home.touch.Tap(home.top->btnTrophy));
    popup = PrefabManager::Shown<PanelMissionTrophyPopup>();
    home.Run(0.3f);
    // Sends a bare touch and release to the object's pixel, without the success result of Tap, as
    // these taps are meant to have no effect.
    const auto tapAtOnce = [&](const Ref<Object>& object) {
        home.touch.Touch(PixelOf(object));
        home.touch.Release();
    };
    for (const auto& cell : popup->m_listMissionTrophyContents) tapAtOnce(cell->Box().objReward);
    tapAtOnce(popup->BtnClose);
    home.touch.PressKey(Key::Escape);
    home.Run(0.1f);
    EXPECT_TRUE(TakeRequests().empty() && popup->IsActive());
    popup->OutNow();  // closed while it scrolls
    home.Run(0.1f);
    // Scrolling blocks touches. Closing the popup in the middle must lift that block, or the home
    // screen would stay locked.
    EXPECT_FALSE(UIPopupPanelManager::IsActiveInputDefence());
    Open(498);
    EXPECT_TRUE(home.touch.Tap(popup->BtnClose));
}

TEST_F(TrophyRoad, MarksOnlyTheNextReward) {
    // 270 trophies reach at least the first four steps, and none is claimed. These waiting rewards
    // must not be marked as the next one.
    Open(270);
    GoToFirstReward();
    // The effect may be shown only in the cell that also has the player's marker. Both boards of a
    // cell are checked, so it does not matter which of them the cell uses.
    for (const auto& cell : popup->m_listMissionTrophyContents)
        for (const auto& board : {cell->uiSmallBoxType, cell->uiBigBoxType})
            EXPECT_FALSE(board.NextMissionEffect->IsActive() && !cell->objMyTrophy->IsActive()) << cell->Index();
}

TEST_F(TrophyRoad, GivesEachKindOfReward) {
    // 70 trophies reach the steps at 10, 25, 40 and 60, so coins, weapons, a chest and gems are
    // all waiting.
    Open(70);
    // The final balances are known before anything is collected. The labels are compared with them
    // only after the coins and gems have fallen.
    home.Deliver(CPData_NotifyMoneyInfo{.Gold = 1100, .Cash = 60});
    GoToFirstReward();
    // Among several waiting rewards, just the first one has the effect. It moves on to step 1 once
    // step 0 is claimed.
    EXPECT_TRUE(Step(0)->Box().objEffect->IsActive());
    EXPECT_FALSE(Step(1)->Box().objEffect->IsActive());
    EXPECT_TRUE(Tap(0));
    ASSERT_EQ(TakeRequests().size(), 1u);
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive()) << "the popup must stay open until the answer arrives";
    DeliverAnswer(70, {1});
    Look(*home.world, "road-coins");
    EXPECT_TRUE(UIPopupPanelManager::IsActiveInputDefence()) << "touches must be blocked until the coins have fallen";
    EXPECT_TRUE(Step(1)->Box().objEffect->IsActive());
    home.Run(2.5f);
    EXPECT_EQ(Read(FindByField(popup, "labelGold")), "1,100");
    EXPECT_TRUE(Step(0)->Box().objCheckMark->IsActive());
    // The result is ignored, since it does not matter whether the tap lands. What counts is that
    // no request follows.
    Tap(0);
    EXPECT_TRUE(TakeRequests().empty()) << "the request must be sent only once";

    EXPECT_TRUE(Tap(3)) << "rewards must be available in any order";
    EXPECT_EQ(TakeRequests().at(0).RewardID, 4);
    DeliverAnswer(70, {1, 4});
    home.Run(2.5f);
    EXPECT_EQ(Read(FindByField(popup, "labelCash")), "60");

    // The server sends a chest's contents before it answers the request. Contents of an earlier chest must not appear.
    const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 35};
    const CPData_OpenChestAck chestContent{.ChestRewardInfo = CChestRewardInfo{.ChestID = 2, .RewardItems = {gold}}};
    for (const bool isChestNew : {false, true}) {
        // Delivered before the tap in both rounds, as the contents of an earlier chest. Only the
        // second round sends contents again while the request is open.
        home.Deliver(chestContent);
        popup->OutNow();
        home.Run(0.1f);
        // The claimed IDs leave out 3 in both rounds, so the chest of step 2 can be collected
        // twice.
        Open(70, {1, 4});
        GoToFirstReward();
        EXPECT_TRUE(Tap(2));
        if (isChestNew) home.Deliver(chestContent);
        home.Deliver(CPData_RewardTrophyCollectAck{});
        home.Run(1);
        const Ref<PanelOpenChest> chestPanel = PrefabManager::Shown<PanelOpenChest>();
        EXPECT_EQ(bool(chestPanel), isChestNew);
        if (chestPanel) chestPanel->OutNow();
        home.Run(0.1f);
    }

    EXPECT_TRUE(Tap(1));
    // The weapons arrive before the answer, as in the chest's case. The popup opened by the answer
    // must show their count.
    home.Deliver(CPData_NotifyEquipInfo{.Equips = {{.ID = TOMATO_GRENADE, .Type = EEquipType::Weapon, .Count = 10}}});
    DeliverAnswer(70, {1, 2, 3, 4});
    home.Run(0.5f);
    Look(*home.world, "road-equip");
    const auto rewardPopup = PrefabManager::Shown<PanelMissionTrophyRewardPopup>();
    ASSERT_TRUE(rewardPopup);
    EXPECT_EQ(Read(FindByField(rewardPopup, "labelCount")), "10");
    EXPECT_TRUE(home.touch.Tap(rewardPopup->btnConfirm));
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(popup->BtnClose));
    home.Run(0.5f);
    // This tap reaches the home screen only if the popups have left no block on touches behind.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight));
}

TEST_F(TrophyRoad, UnblocksTouchesWhenClosedWhileCoinsFall) {
    // 20 trophies reach just step 0, which is in sight at the start of the road, so no shortcut is
    // needed.
    Open(20);
    EXPECT_TRUE(Tap(0));
    DeliverAnswer(20, {1});
    EXPECT_TRUE(UIPopupPanelManager::IsActiveInputDefence());
    // Closes the popup before the falling coins can lift the block themselves, so closing it has
    // to do that.
    popup->OutNow();
    home.Run(0.1f);
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight));
    Open(20, {1});
    // No coins fall this time, so the check mark must come from the claimed list alone.
    EXPECT_TRUE(Step(0)->Box().objCheckMark->IsActive());
    EXPECT_TRUE(home.touch.Tap(popup->BtnClose));
}

TEST_F(TrophyRoad, ShowsARewardAsTakenBeforeTheNewListArrives) {
    Open(70);
    GoToFirstReward();
    EXPECT_TRUE(Tap(0));
    // Sends the answer without a new list of claimed rewards. The client must mark the step as
    // taken by itself, or it would offer the same reward again.
    home.Deliver(CPData_RewardTrophyCollectAck{});
    home.Run(2.5f);
    EXPECT_TRUE(Step(0)->Box().objCheckMark->IsActive());
    EXPECT_FALSE(Step(0)->Box().objWaiting->IsActive());
    EXPECT_TRUE(Step(1)->Box().objEffect->IsActive());  // the next reward
}

TEST_F(TrophyRoad, GivesOtherRewardsAfterOneWasRefused) {
    Open(70);
    GoToFirstReward();
    EXPECT_TRUE(Tap(0));
    home.Deliver(CPData_RewardTrophyCollectAck{.Result = EErrorCode::REWARD_EXCEED_COUNT});
    home.Run(0.5f);
    home.touch.PressKey(Key::Escape);  // closes the notice
    home.Run(0.5f);
    // After the refusal, step 0 must be back to waiting.
    EXPECT_TRUE(Step(0)->Box().objWaiting->IsActive());
    EXPECT_TRUE(Tap(3));
    // Only ID 4 is claimed, so the later success must not put a check mark on the refused step 0
    // as well.
    DeliverAnswer(70, {4});
    home.Run(2.5f);
    EXPECT_FALSE(Step(0)->Box().objCheckMark->IsActive());
    EXPECT_TRUE(Step(3)->Box().objCheckMark->IsActive());
}

TEST_F(TrophyRoad, HasShortcutsToTheFirstRewardAndThePlayersStep) {
    // With IDs 1 to 3 claimed, the first waiting reward is that of step 3, at 60 trophies.
    Open(498, {1, 2, 3});
    const auto isShown = [](const Ref<Object>& button) { return button->IsActive(); };
    EXPECT_TRUE(isShown(popup->ShortcutLeft.BtnShortcutReward))
        << "a shortcut must lead to the first waiting reward, which is far to the left";
    // The player's own step is in view after opening, so neither side may offer a way to it.
    EXPECT_FALSE(isShown(popup->ShortcutLeft.BtnShortcutTrophy) || isShown(popup->ShortcutRight.BtnShortcutTrophy));
    GoToFirstReward();
    Look(*home.world, "road-shortcut");
    ASSERT_TRUE(Step(3));
    // The shortcut must disappear once its reward is in sight. The player's step is now far to the
    // right, so the other shortcut takes over.
    EXPECT_FALSE(isShown(popup->ShortcutLeft.BtnShortcutReward));
    EXPECT_TRUE(home.touch.Tap(popup->ShortcutRight.BtnShortcutTrophy));
    home.Run(1.2f);
    // The same offset as after opening with 498 trophies: the shortcut must stop where the opening
    // scroll does.
    EXPECT_NEAR(MarkerOffset(), 64, 80);
}

TEST_F(TrophyRoad, HasNoShortcutToARewardInSight) {
    Open(90, {1, 2, 3, 4});
    popup->uiScrollView->MoveTo({-456, 0});  // the start of the road, with half of the fifth reward at the right edge
    home.Run(0.1f);
    EXPECT_FALSE(popup->ShortcutRight.BtnShortcutReward->IsActive());
    // The view stays where it is. Claiming the fifth reward makes the sixth the first waiting one,
    // and that one lies beyond the right edge.
    Deliver(110, {1, 2, 3, 4, 5});
    home.Run(0.1f);
    EXPECT_TRUE(popup->ShortcutRight.BtnShortcutReward->IsActive()) << "the sixth reward must be out of sight";
}

// Swipes from one end to the other: every step is shown with its number of trophies.
TEST_F(TrophyRoad, ShowsEveryStepWhenSwiped) {
    Open(0);
    // Step 0 is entered by hand, because the first look at the cells comes after a swipe, when it
    // may already have left the screen.
    std::set<int> seenSteps{0};
    for (int swipes = 0; swipes < 40; ++swipes) {
        // The finger starts to the right of the popup's middle and moves 300 pixels to the left,
        // which pulls later steps into view.
        const Vector2 from = PixelOf(popup->Host()) + Vector2(200, -100);
        home.touch.Swipe(from, from - Vector2(300, 0), 0.2f);
        home.touch.Wait(0.2f);
        for (const auto& cell : popup->m_listMissionTrophyContents) {
            if (!cell->Host()->IsActive()) continue;
            // The index of a cell is also its position in the table, so the row gives the number
            // the cell must show.
            const CRefTrophyCollect& row = *DataManager::GetListTrophyCollect()[size_t(cell->Index())];
            // The first step uses the small bar, and the steps after it use the big one.
            const auto& bar = cell->Index() == 0 ? cell->smallBar : cell->bigBar;
            EXPECT_TRUE(bar.objBar->IsActive());
            EXPECT_EQ(bar.labelTrophy->text, Format("{0:n0}", row.Trophycount));
            seenSteps.insert(cell->Index());
        }
    }
    home.Run(2);
    // Holds only if no step was skipped, so a single swipe must not carry a step past the screen
    // between two looks.
    EXPECT_EQ(seenSteps.size(), DataManager::GetListTrophyCollect().size());
    Look(*home.world, "road-end");
    const int lastStep = int(DataManager::GetListTrophyCollect().size()) - 1;
    ASSERT_TRUE(Step(lastStep));
    EXPECT_GT(Step(lastStep)->_position().x * LAYOUT_SCALE, 200) << "the road must end at the edge of the screen";
}

// In a faulty table, a step may require as many trophies as the previous one, or fewer.
TEST_F(TrophyRoad, ToleratesStepsWithoutRisingTrophyCounts) {
    home.LogIn();
    // The counts 10, 10, 0, 50 contain a distance of zero and a negative one. Dividing by such a
    // distance could put a bar or the marker at an infinite or negative place.
    std::vector<CRefTrophyCollect> flatRoad;
    for (const int32_t trophies : {10, 10, 0, 50})
        flatRoad.push_back({.ID = int32_t(flatRoad.size()) + 1,
                            .Trophycount = trophies,
                            .Itemtype = 2,
                            .Amount = 5,
                            .OrderID = int32_t(flatRoad.size())});
    ASSERT_TRUE(CReferenceManager::Instance().RegistRefTrophyCollect(flatRoad));
    // Tests the player before the first step, on the two equal steps and at the last one.
    for (const int32_t trophies : {0, 10, 50}) {
        Open(trophies);
        // Fails both for a marker that is not shown, which gives infinity, and for a position that
        // came out as NaN.
        EXPECT_TRUE(std::isfinite(MarkerOffset()));
        // This short road must have a visible cell for each of its four steps, since the result of
        // Step is used without a check.
        for (int i = 0; i < 4; ++i) {
            const float barValue = (i ? Step(i)->bigBar : Step(i)->smallBar).sliderTrophy->value;
            // A NaN fails this check too, because comparisons with it are false.
            EXPECT_TRUE(barValue >= 0 && barValue <= 1) << i;
        }
        popup->OutNow();
        home.Run(0.1f);
    }
}
