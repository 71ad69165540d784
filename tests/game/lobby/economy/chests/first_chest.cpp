// The tutorial for the first chest that is won.
#include "game/lobby/economy/chests/panel_box_popup.h"
#include "game/lobby/economy/chests/panel_open_chest.h"
#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"
#include "game/lobby/economy/chests/ui_win_chest_box.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/screens/open_popup.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/look.h"

namespace {

// Tests the hint that leads a player through the first chest: tap the slot, start the unlocking,
// tap the slot again and open the chest. The hint takes the object to be tapped out of its parent
// and puts it below itself, so the tests check that the right object is lifted at each step and
// that the slot returns to its old place. The fixture delivers the tutorial's chest before the
// lobby opens, and its tests play the server's part by hand; the last test lets a ServedHome
// answer.
class FirstChest : public testing::Test {
protected:
    // The empty time means that the unlocking hasn't begun. The chest has to arrive before Open(),
    // because the tests expect the hint as soon as the lobby is open.
    FirstChest() {
        home.AddInstalledBundles();
        home.LogIn();
        DeliverChest({});
        home.Open();
        slot = home.screen->uiWinChestInfos[0];
    }

    // Sends both slots anew, with the second one empty. Tests call it again with a real time to
    // report that the unlocking has begun.
    void DeliverChest(DateTime openTime) {
        const int32_t chestID = DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
        home.Deliver(CPData_NotifyWinChestInfo{
            .WinChestInfos = {{.Slot = 1, .ChestID = chestID, .OpenTime = openTime}, {.Slot = 2}}});
    }
    // Null while the hint isn't shown, so the result also serves as the check for that.
    Ref<PanelTutorialWinChest> Hint() { return PrefabManager::Shown<PanelTutorialWinChest>(); }
    // True if the hint shows this object above the rest of the screen and points at it.
    bool IsHighlighted(const Ref<Object>& object) {
        // The object is above the rest if it has become a child of the hint's own object, and the
        // finger must be found below the object itself. Hint() is tested first because its Host()
        // is needed next.
        return Hint() && object->Parent() == Ref<Object>(Hint()->Host()) && object->Find("TutorialFinger");
    }
    // Works only while the chest can't be opened yet, because a tap on a finished chest sends the
    // request to open it instead of showing the popup.
    void TapChest() {
        ASSERT_TRUE(home.touch.Tap(slot->Host()));
        home.Run(0.5f);
        popup = PrefabManager::Shown<PanelBoxPopup>();
        ASSERT_TRUE(popup);
    }
    void DeliverChestContent() {
        const CRewardItem gold{.ItemType = EItemType::Gold, .ItemValue = 10};
        home.Deliver(CPData_OpenChestAck{.ChestRewardInfo = CChestRewardInfo{.ChestID = 5, .RewardItems = {gold}}});
        home.Run(0.5f);
    }

    // Declared before the two references, so it is built first and destroyed last, after they have
    // let go of their objects.
    HomeWorld home;
    Ref<UIWinChestBox> slot;
    Ref<PanelBoxPopup> popup;
};

TEST_F(FirstChest, CanBeOpenedByFollowingItsHints) {
    const Ref<Object> slotObject = slot->Host();
    ASSERT_TRUE(IsHighlighted(slotObject));
    Look(*home.world, "hint-chest-1");
    TapChest();
    // The hint must give the slot back to its own parent before it moves on to the start button.
    EXPECT_FALSE(slotObject->Parent() == Ref<Object>(Hint()->Host()));
    ASSERT_TRUE(IsHighlighted(popup->BtnStartUnlock));
    Look(*home.world, "hint-chest-2");
    ASSERT_TRUE(home.touch.Tap(popup->BtnStartUnlock));
    EXPECT_EQ(home.Take<CPData_UnlockWinChestReq>().size(), 1u);
    // The open time is delivered before the answer that closes the popup, so the hint finds the
    // slot already counting down when it returns to it.
    DeliverChest(home.now + TimeSpan::OfSeconds(60));
    home.Deliver(CPData_UnlockWinChestAck{});
    home.Run(0.5f);
    ASSERT_TRUE(IsHighlighted(slotObject));
    Look(*home.world, "hint-chest-3");
    TapChest();
    // Which of the two buttons carries the price depends on the configuration: without videos it
    // is BtnOnlyCash.
    const Ref<Object> openButton = popup->BtnCash->IsActive() ? popup->BtnCash : popup->BtnOnlyCash;
    ASSERT_TRUE(IsHighlighted(openButton));
    Look(*home.world, "hint-chest-4");
    ASSERT_TRUE(home.touch.Tap(openButton));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
    // The tutorial is over once the request is sent, before the contents arrive.
    EXPECT_FALSE(Hint());
    EXPECT_TRUE(PanelTutorialWinChest::IsCompleted());
    DeliverChestContent();
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    EXPECT_FALSE(PanelTutorialWinChest::IsTutorial());
}

// If the player waits until the chest is unlocked, the tutorial's hand still points at it.
TEST_F(FirstChest, EndsTheTutorialIfOpenedAfterItsUnlockTime) {
    // The neighbour shows where the slot belongs: both must have the same parent, with the first
    // slot in front of the second.
    const Ref<Object> slotObject = slot->Host(), nextSlot = home.screen->uiWinChestInfos[1]->Host();
    TapChest();
    ASSERT_TRUE(home.touch.Tap(popup->BtnStartUnlock));
    DeliverChest(home.now + TimeSpan::OfSeconds(2));
    home.Deliver(CPData_UnlockWinChestAck{});
    // Runs past the two seconds, so the next tap opens the chest directly, without the popup in
    // between.
    home.Run(3);
    ASSERT_TRUE(IsHighlighted(slotObject));
    ASSERT_TRUE(home.touch.Tap(slotObject));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
    DeliverChestContent();
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    EXPECT_FALSE(Hint());
    EXPECT_TRUE(PanelTutorialWinChest::IsCompleted());
    EXPECT_EQ(slotObject->Parent(), nextSlot->Parent());
    // Putting the slot back as the last child would give it the right parent but the wrong order.
    EXPECT_LT(slotObject->Index(), nextSlot->Index());
}

TEST_F(FirstChest, ReturnsToItsPlaceWhenTheHintIsClosed) {
    // Read while the hint holds the slot, so the check after closing shows that the change of
    // parent doesn't shift it on the screen.
    const Vector3 oldPosition = slot->Host()->Position();
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_FALSE(Hint());
    EXPECT_EQ(slot->Host()->Position(), oldPosition);
    DeliverChest(home.now + TimeSpan::OfSeconds(60));  // its unlocking has begun
    home.Run(0.5f);
    // The update must neither hide nor move the slot that the hint has given back.
    EXPECT_TRUE(slot->Host()->IsActive());
    EXPECT_EQ(slot->Host()->Position(), oldPosition);
}

// If the time runs out while the popup is open, the tutorial's hand points at the button that opens the chest.
TEST_F(FirstChest, CanBeOpenedFromThePopupWhenItsTimeIsUp) {
    TapChest();
    ASSERT_TRUE(home.touch.Tap(popup->BtnStartUnlock));
    DeliverChest(home.now + TimeSpan::OfSeconds(4));
    home.Deliver(CPData_UnlockWinChestAck{});
    home.Run(0.5f);
    // About one of the four seconds has passed when the popup is open, so it still counts down.
    // The five seconds that follow let the time run out in front of the player.
    TapChest();
    home.Run(5);
    ASSERT_TRUE(IsHighlighted(popup->BtnOpen));
    ASSERT_TRUE(home.touch.Tap(popup->BtnOpen));
    EXPECT_EQ(home.Take<CPData_OpenChestReq>().size(), 1u);
    DeliverChestContent();
    EXPECT_TRUE(PrefabManager::Shown<PanelOpenChest>());
    EXPECT_FALSE(Hint());
}

// After the player has closed the hint, it doesn't return during this visit to the lobby.
TEST_F(FirstChest, ShowsNoHintAgainAfterItWasClosed) {
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    TapChest();
    EXPECT_FALSE(Hint());
    EXPECT_TRUE(home.touch.Tap(popup->BtnClose));
    home.Run(0.5f);
    // A chest in the shop uses the same popup and must not bring back the hint either. As it is
    // the same panel, popup can still be used to close it below.
    OpenPopup<PanelBoxPopup>([](PanelBoxPopup& chestPopup) {
        chestPopup.SetInfo(5, 100, 4001, 0, EChestType::Shop, PanelBoxPopup::Type::SHOP);
    });
    home.Run(0.5f);
    EXPECT_FALSE(Hint());
    EXPECT_TRUE(home.touch.Tap(popup->BtnClose));
}

// The server reports the empty slot before it sends the chest's contents.
TEST(FirstChestFromServer, EndsItsHintWhenOpened) {
    ServedHome home;
    const int32_t chestID = DataManager::GetRefCommonconfigValueToInt("TutorialChestRewardID");
    // The open time is five seconds in the past, so the chest can be opened at once and the popup
    // isn't needed.
    home.Account().winChests[0] = {.Slot = 1, .ChestID = chestID, .OpenTime = home.now + TimeSpan::OfSeconds(-5)};
    home.Account().privacy = {};
    ASSERT_TRUE(home.LogInToServer());
    ShopManager::PrevArenaID(101);  // marks this arena's offer as shown
    home.Open();
    const auto hint = [] { return PrefabManager::Shown<PanelTutorialWinChest>(); };
    // The server answers in its own time, so the test polls for up to five seconds instead of
    // running for a fixed time.
    ASSERT_TRUE(home.Until([&] { return bool(hint()); }, 5));
    home.Run(1);
    ASSERT_TRUE(home.touch.Tap(home.screen->uiWinChestInfos[0]->BtnOpen));
    ASSERT_TRUE(home.Until([] { return bool(PrefabManager::Shown<PanelOpenChest>()); }, 5));
    // The slot that the hint pointed at has been emptied before the contents came, and the hint
    // has to end all the same.
    EXPECT_FALSE(PrefabManager::Shown<PanelTutorialWinChest>());
    EXPECT_TRUE(PanelTutorialWinChest::IsCompleted());
    EXPECT_EQ(home.screen->uiWinChestInfos[0]->GetBoxState(), CommonDefine::WinChestBoxState::EMPTY);
}

}  // namespace
