// The popup that shows a chest's contents.
#include "core/flag.h"
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/managers/state/chest_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Tests the popup of a chest slot in the lobby, from starting the unlocking to opening the chest.
// No server runs here: a test delivers a list of slots, opens the lobby and taps a slot, then
// checks labels and sent requests and delivers the answers by hand. A slot's OpenTime decides what
// the popup offers: without one the chest is locked, with a future one it counts down, and with a
// past one it can be opened. The chest list lives in the ChestManager singleton, so the fixture
// clears it before each test.
struct BoxPopup : testing::Test {
    HomeWorld home;
    Ref<PanelBoxPopup> popup;

    BoxPopup() {
        home.AddInstalledBundles();
        home.LogIn();
        ChestManager::Instance().Clear();
    }
    // The list is delivered before the lobby opens, so the slots are filled from the start. In the
    // messages, the tapped slot 0 is Slot 1.
    void Open(const std::vector<CWinChestInfo>& chests) {
        home.Deliver(CPData_NotifyWinChestInfo{.WinChestInfos = chests});
        home.Open();
        TapSlot(0);
    }
    // Counts from 0, unlike the Slot field of the messages: TapSlot(1) would tap Slot 2.
    void TapSlot(size_t number) {
        EXPECT_TRUE(home.touch.Tap(home.screen->uiWinChestInfos[number]->BtnOpen));
        home.Run(1);
        popup = PrefabManager::Shown<PanelBoxPopup>();
        ASSERT_TRUE(popup);
    }
};

TEST_F(BoxPopup, StartsUnlockingAChest) {
    Open({{.Slot = 1, .ChestID = 304}, {.Slot = 2}});
    Look(*home.world, "box-unlock");
    EXPECT_EQ(Read(FindByField(popup, "labelChestName")), "Trophy Cabinet");
    EXPECT_EQ(Read(FindByField(popup, "labelStartUnlockTime")), "8h 0m");
    EXPECT_TRUE(home.touch.Tap(popup->BtnStartUnlock));
    EXPECT_EQ(home.Take<CPData_UnlockWinChestReq>().size(), 1u);
    // The request is still unanswered, so the back key must have no effect. Further down, the same
    // key closes the error notice.
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive()) << "the popup must stay open until the answer arrives";
    home.Deliver(CPData_UnlockWinChestAck{.ErrorCode = UNKNOWN_ERROR});
    home.Run(0.5f);
    ASSERT_TRUE(PrefabManager::Shown<PanelCommonPopup>());
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);

    EXPECT_TRUE(home.touch.Tap(popup->BtnStartUnlock)) << "the player must be able to try again";
    // The new open time comes before the answer, so the slot is already UNLOCKING when the answer
    // closes the popup.
    home.Deliver(CPData_NotifyWinChestInfo{
        .WinChestInfos = {{.Slot = 1, .ChestID = 4, .OpenTime = home.now + TimeSpan::OfSeconds(3600)}}});
    home.Deliver(CPData_UnlockWinChestAck{});
    home.Run(0.1f);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_EQ(home.screen->uiWinChestInfos[0]->GetBoxState(), CommonDefine::WinChestBoxState::UNLOCKING);
}

TEST_F(BoxPopup, ShowsAtMostTheFullPriceWhenClocksDiffer) {
    // Leaves 310 seconds, ten more than five minutes, as if the server's clock were ahead. The
    // extra seconds must not raise the price above 3.
    Open({{.Slot = 1, .ChestID = 1, .OpenTime = home.now + TimeSpan::OfSeconds(5 * 60 + 10)}, {.Slot = 2}});
    EXPECT_EQ(Read(FindByField(popup, "labelOpenCash")), "3");
}

TEST_F(BoxPopup, CountsDownAndOpensTheChest) {
    Open({{.Slot = 1, .ChestID = 2, .OpenTime = home.now + TimeSpan::OfSeconds(4000)}, {.Slot = 2}});
    Look(*home.world, "box-unlocking");
    // 4000 seconds are 1 hour, 6 minutes and 40 seconds. The seconds are cut off, not rounded up
    // to 7 minutes.
    EXPECT_EQ(Read(FindByField(popup, "labelUnlockingTime")), "1h 6m");
    // The player has watched a video, so the server sends a shorter time.
    home.Deliver(CPData_NotifyWinChestInfo{
        .WinChestInfos = {{.Slot = 1, .ChestID = 2, .OpenTime = home.now + TimeSpan::OfSeconds(1)}}});
    // Runs past the new open time while the popup stays open, so the popup has to switch by itself
    // from the countdown to the open button.
    home.Run(1.2f);
    EXPECT_EQ(Read(FindByField(popup, "labelUnlockingTime")), "-");
    EXPECT_TRUE(home.touch.Tap(popup->BtnOpen));
    const auto requests = home.Take<CPData_OpenChestReq>();
    ASSERT_EQ(requests.size(), 1u);
    // Retry alone, because the time is up. For a chest that is still locked, the test with gems
    // below expects ReduceOpenTime as well.
    EXPECT_EQ(requests[0].Options, EOpenChestOptions::Retry);
    const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 35};
    home.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 2, .RewardItems = {gold}}});
    EXPECT_FALSE(popup->IsActive());
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    // No new chest list was delivered, so the client itself has to empty the slot when the answer
    // arrives.
    EXPECT_EQ(ChestManager::Instance().GetListWinChestInfo()[0].ChestID, 0);
}

TEST_F(BoxPopup, ShowsNoPriceOnceTheChestCanBeOpened) {
    home.Configure("Chest_Time_Reduce_By_Ad_OnOff", "0");  // without videos, BtnOnlyCash shows the price
    Open({{.Slot = 1, .ChestID = 2, .OpenTime = home.now + TimeSpan::OfSeconds(9)}, {.Slot = 2}});
    EXPECT_TRUE(popup->BtnOnlyCash->IsActive());
    // One of the nine seconds has already passed in Open(), so this runs about a second past the
    // open time.
    home.Run(9);
    EXPECT_FALSE(popup->BtnOnlyCash->IsActive());
    EXPECT_TRUE(home.touch.Tap(popup->BtnOpen));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
}

TEST_F(BoxPopup, OffersToOpenAChestForGemsWhileAnotherUnlocks) {
    Open({{.Slot = 1, .ChestID = 3}, {.Slot = 2, .ChestID = 1, .OpenTime = home.now + TimeSpan::OfSeconds(4000)}});
    Look(*home.world, "box-now");
    EXPECT_TRUE(home.touch.Tap(popup->BtnWinChestOpenNow));
    const auto requests = home.Take<CPData_OpenChestReq>();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].Options, EOpenChestOptions::Retry | EOpenChestOptions::ReduceOpenTime);
    home.Deliver(CPData_OpenChestAck{.ErrorCode = EErrorCode::NOT_ENOUGH_CASH});
    home.Run(0.5f);
    EXPECT_TRUE(popup->IsActive());
}

TEST_F(BoxPopup, ShowsTheTwoBestGuaranteedGrades) {
    home.Open();
    popup = PrefabManager::Get<PanelBoxPopup>();
    for (const CRefChestInfo& chest : DataManager::DicRefChestInfo()) {
        popup->SetInfo(chest.ChestID, PanelBoxPopup::Type::CONFIRM);
        UIPopupPanelManager::PlayPopup(popup, SILENTLY);
        // Each comparison adds 1 if that grade is guaranteed. With minimums of 10 rare, 2 epic and
        // 0 legendary cards the count is 2 and both fields must be shown; with all three grades it
        // is 3, and the lowest grade gets no field.
        const int guaranteedGradeCount =
            (chest.MinRareAmount > 0) + (chest.MinEpicAmount > 0) + (chest.MinLegendAmount > 0);
        EXPECT_EQ(popup->m_minGuarantee_1.objContents->IsActive(), guaranteedGradeCount >= 1) << chest.ChestID;
        EXPECT_EQ(popup->m_minGuarantee_2.objContents->IsActive(), guaranteedGradeCount >= 2) << chest.ChestID;
        // The better of two grades stands in the second field. If legendary is the only guaranteed
        // grade, the count is 1 and the second field is hidden, so its label isn't checked.
        if (chest.MinLegendAmount > 0 && guaranteedGradeCount >= 2) {
            EXPECT_EQ(popup->m_minGuarantee_2.labelGrade->text, "Legendary") << chest.ChestID;
        }
        // Closes the popup and lets one step pass, so that the next chest starts from a closed
        // popup.
        popup->OutNow();
        home.Step();
    }
}
