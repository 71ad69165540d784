// What points at a control of the lobby until it was used once.
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/hints/panel_tutorial_win_chest.h"
#include "game/lobby/hints/tutorial_arena_click.h"
#include "game/lobby/hints/tutorial_trophy_click.h"
#include "game/lobby/hints/tutorial_upgrade_click.h"
#include "game/managers/state/chest_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "io/preferences.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

namespace {

// -- the first match, the trophy road

TEST(StartHint, StaysWithTheFirstArenaUntilAMatchWasStarted) {
    HomeWorld home;
    home.Open();
    // The reference becomes empty when the finger is destroyed, which the check after the tap
    // relies on.
    const Ref<Object> finger = home.screen->BtnStart->Find("TutorialFinger");
    ASSERT_TRUE(finger);
    EXPECT_TRUE(finger->IsActive());
    const Ref<TutorialArenaClick> hint = home.screen->Host()->Get<TutorialArenaClick>();
    // Another arena only hides the finger. It must stay alive, because it is shown again when the
    // index returns to 0.
    AccountManager::Instance().SelectArenaIndex = 1;
    hint->CheckHighlight();
    EXPECT_FALSE(finger->IsActive());
    AccountManager::Instance().SelectArenaIndex = 0;
    hint->CheckHighlight();
    EXPECT_TRUE(finger->IsActive());
    EXPECT_FALSE(TutorialArenaClick::IsCompleteTutorial());
    EXPECT_TRUE(home.hand.Tap(home.screen->BtnStartKill));
    EXPECT_TRUE(TutorialArenaClick::IsCompleteTutorial());
    EXPECT_FALSE(finger);

    // The completed hint must outlast a restart, so the new home screen gets no finger.
    home.Restart();
    Interface::Attach(*home.world);
    home.Open();
    EXPECT_FALSE(home.screen->BtnStart->Find("TutorialFinger"));
}

TEST(TrophyHint, PointsAtTheFirstReadyReward) {
    HomeWorld home;
    home.LogIn();
    home.Open();
    // Without a reward to collect there is no finger; it comes only after the message below and
    // SetTutorialTrophy.
    EXPECT_FALSE(home.top->objTutorialTrophy->Find("TutorialFingerTrophy"));
    home.Tell(CPData_NotifyTrophyCollectInfo{.TrohpyCollectCount = 10});
    home.top->SetTutorialTrophy();
    const Ref<Object> finger = home.top->objTutorialTrophy->Find("TutorialFingerTrophy");
    ASSERT_TRUE(finger);
    Look(*home.world, "hint-trophy");
    EXPECT_TRUE(home.hand.Tap(home.top->btnTrophy));
    EXPECT_FALSE(finger);
    EXPECT_TRUE(TutorialTrophyClick::IsCompleteTutorial());
}

// -- the first chest that was won

class FirstChest : public testing::Test {
protected:
    FirstChest() {
        home.ShipBundles();
        home.LogIn();
        // The chest must be known before the home screen opens, because the tests expect the hint
        // right away. The empty time means that unlocking hasn't begun.
        TellChest({});
        home.Open();
        slot = home.screen->uiWinChestInfos[0];
    }
    // The flag is static, so a test that ends in the middle of the hint would pass it on to the
    // next one.
    ~FirstChest() override { PanelTutorialWinChest::IsTutorial = false; }

    // Plays the server's part: slot 1 has the tutorial chest from the tables and slot 2 has none.
    // A later call with a time tells the client that the chest is being unlocked.
    void TellChest(DateTime opens) {
        const int32_t chest = DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
        home.Tell(CPData_NotifyWinChestInfo{
            .WinChestInfos = {{.Slot = 1, .ChestID = chest, .OpenTime = opens}, {.Slot = 2}}});
    }
    // Looked up at each call, because the hint disappears during the tests.
    Ref<PanelTutorialWinChest> Hint() { return PrefabManager::Shown<PanelTutorialWinChest>(); }
    // The hint holds it, and a finger points there.
    bool IsShownNow(const Ref<Object>& object) {
        // The hint moves the object it points at below itself, so the parent shows which object it
        // holds now. Hint() comes first because the parent can't be compared without it.
        return Hint() && object->Parent() == Ref<Object>(Hint()->Host()) && object->Find("TutorialFinger");
    }
    // Also replaces popup with the one now shown, so it must be called again before the buttons of
    // the next step are used.
    void TapChest() {
        ASSERT_TRUE(home.hand.Tap(slot->Host()));
        home.Run(0.5f);
        popup = PrefabManager::Shown<PanelBoxPopup>();
        ASSERT_TRUE(popup);
    }
    // The server's answer to the request to open a chest. It should follow the tap that sends the
    // request.
    void Answer() {
        const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 10};
        home.Tell(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 5, .RewardItems = {gold}}});
        home.Run(0.5f);
    }

    HomeWorld home;
    Ref<UIWinChestBox> slot;
    Ref<PanelBoxPopup> popup;
};

// The hint moves four times between the home screen and the popup: chest, unlock button, chest
// again, pay button. After each step it must hold the next object.
TEST_F(FirstChest, IsOpenedStepByStep) {
    const Ref<Object> place = slot->Host();
    ASSERT_TRUE(IsShownNow(place));
    Look(*home.world, "hint-chest-1");
    TapChest();
    // While the popup is open, the chest must be out of the hint, or the hint would hold two
    // objects.
    EXPECT_FALSE(place->Parent() == Ref<Object>(Hint()->Host()));
    ASSERT_TRUE(IsShownNow(popup->BtnStartUnlock));
    Look(*home.world, "hint-chest-2");
    ASSERT_TRUE(home.hand.Tap(popup->BtnStartUnlock));
    EXPECT_EQ(home.Take<CPData_UnlockWinChestReq>().size(), 1u);
    // The new state of the chest is sent before the acknowledgement, so the client already knows
    // the opening time when the acknowledgement arrives.
    TellChest(home.now + Span::OfSeconds(60));
    home.Tell(CPData_UnlockWinChestAck{});
    home.Run(0.5f);
    ASSERT_TRUE(IsShownNow(place));
    Look(*home.world, "hint-chest-3");
    TapChest();
    // The popup has two buttons for paying, and the hint must hold the one that is active.
    const Ref<Object> open = popup->BtnCash->IsActive() ? popup->BtnCash : popup->BtnOnlyCash;
    ASSERT_TRUE(IsShownNow(open));
    Look(*home.world, "hint-chest-4");
    ASSERT_TRUE(home.hand.Tap(open));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
    // The tap itself ends the hint and marks it as completed, before the server has answered.
    // IsTutorial is checked only after the answer.
    EXPECT_FALSE(Hint());
    EXPECT_TRUE(PanelTutorialWinChest::IsCompleted());
    Answer();
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    EXPECT_FALSE(PanelTutorialWinChest::IsTutorial);
}

// Whoever waits for a minute finds it open, with the finger still there.
TEST_F(FirstChest, LetsThePlayerGoWhenItOpensByItself) {
    const Ref<Object> place = slot->Host(), next = home.screen->uiWinChestInfos[1]->Host();
    TapChest();
    ASSERT_TRUE(home.hand.Tap(popup->BtnStartUnlock));
    // Two seconds are over within the three that run below, so the chest is ready without payment.
    TellChest(home.now + Span::OfSeconds(2));
    home.Tell(CPData_UnlockWinChestAck{});
    home.Run(3);
    ASSERT_TRUE(IsShownNow(place));
    // A ready chest sends the request straight from the slot, without the popup.
    ASSERT_TRUE(home.hand.Tap(place));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
    Answer();
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    EXPECT_FALSE(Hint());
    EXPECT_TRUE(PanelTutorialWinChest::IsCompleted());
    // The chest must return to its old parent and its old place among the slots. Appended at the
    // end, it would have a higher index than its neighbour.
    EXPECT_EQ(place->Parent(), next->Parent());
    EXPECT_LT(place->Index(), next->Index());
}

TEST_F(FirstChest, StaysWhereItIsWhenThePlayerClosesTheHint) {
    // Taken while the hint still holds the chest, so the hint must neither move it on screen nor
    // leave it elsewhere when it closes.
    const Vector3 before = slot->Host()->Position();
    home.hand.Strike(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(Hint());
    EXPECT_EQ(slot->Host()->Position(), before);
    TellChest(home.now + Span::OfSeconds(60));  // is drawn anew, with nobody to hold it
    home.Run(0.5f);
    EXPECT_TRUE(slot->Host()->IsActive());
    EXPECT_EQ(slot->Host()->Position(), before);
}

// -- an item that can be upgraded

TEST(UpgradeHint, PointsAtOneItemARunUntilItIsTapped) {
    // Static, so it must be cleared before the inventory opens, or a hint from an earlier test
    // would prevent this one.
    TutorialUpgradeClick::IsFirst = false;
    HomeWorld home;
    home.ShipBundles();
    home.LogIn();
    // With 500 cards each, both weapons below can be upgraded, so the single finger shows that a
    // choice was made.
    const auto own = [&](int32_t id, EEquipType type, EEquipSlot slot) {
        home.Tell(CPData_NotifyEquipInfo{.Equips = {{.ID = id, .Type = type, .Slot = slot, .Level = 1, .Count = 500}}});
    };
    own(1000000, EEquipType::Weapon, EEquipSlot::Weapon1);
    own(1000002, EEquipType::Weapon, EEquipSlot::Weapon2);
    home.Open();
    ASSERT_TRUE(home.hand.Tap(home.menu->m_buttons[1].Trans));
    home.Run(0.5f);
    const Ref<PanelEquip> screen = PrefabManager::Shown<PanelEquip>();
    ASSERT_TRUE(screen);
    Look(*home.world, "hint-upgrade");
    const auto fingers = [&] { return screen->Host()->AllBelow<TutorialUpgradeClick>(); };
    ASSERT_EQ(fingers().size(), 1u);
    // The item is kept because the checks after the tap need it when the finger is gone.
    const Ref<Object> item = fingers()[0]->Host();
    EXPECT_TRUE(item->Find("TutorialFingerEquip"));
    EXPECT_TRUE(TutorialUpgradeClick::IsCompleteTutorial()) << "nobody else gets it in this run";
    // The hint is used up for this run, but the preference is stored only when the item is tapped.
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE", "none"), "none");
    EXPECT_TRUE(home.hand.Tap(item->Get<UIOutgameEquipSlot>()->BtnSlot));
    EXPECT_FALSE(item->Find("TutorialFingerEquip"));
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE"), "yes");
}

}  // namespace
