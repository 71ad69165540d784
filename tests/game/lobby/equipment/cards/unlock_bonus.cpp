// The popup that presents new weapons when an arena is unlocked.
#include "cards_world.h"
#include "game/lobby/equipment/cards/panel_unlock_bonus_popup.h"
#include "game/managers/state/account_manager.h"
#include "game/refdata/rows.h"

// Opens the popup for new weapons and counts in closeCount how often it reports its end. The arena
// reaches the popup through AccountManager, so OpenForArena sets it before the popup opens. The
// tests check that the callback comes once for each opening, whether the popup is closed by the
// player, closed early or has nothing to show.
struct NewWeaponsPopup : CardsWorld {
    int closeCount = 0;
    Ref<PanelUnlockBonusPopup> OpenForArena(int32_t arenaID) {
        AccountManager::Instance().MaxUnlockArenaID = arenaID;
        OpenPopup<PanelUnlockBonusPopup>(
            [&](PanelUnlockBonusPopup& popup) { popup.SetCallBack([this] { ++closeCount; }); });
        return PrefabManager::Shown<PanelUnlockBonusPopup>();
    }
};

TEST_F(NewWeaponsPopup, ClosesOnlyAfterAllWeaponsHaveAppeared) {
    const Ref<PanelUnlockBonusPopup> popup = OpenForArena(102);
    ASSERT_TRUE(popup);
    home.Run(0.6f);
    // After 0.6 seconds weapons are still appearing, so Escape does nothing. A second later the
    // button works.
    home.touch.PressKey(Key::Escape);
    EXPECT_TRUE(popup->IsActive());
    home.Run(1);
    TakePicture("unlock-bonus");
    EXPECT_TRUE(home.touch.Tap(popup->BtnClose));
    // A second tap while the popup closes must not call back again.
    home.touch.Tap(popup->BtnClose);
    home.Run(0.5f);
    EXPECT_FALSE(popup->IsActive());
    EXPECT_EQ(closeCount, 1);

    OpenForArena(105);
    home.Run(1.5f);
    TakePicture("unlock-bonus-again");
    size_t visibleCellCount = 0;
    for (const auto& cell : popup->uiGrid->Host()->AllBelow<UIArenaUnlockRewardContents>())
        visibleCellCount += cell->Host()->IsActive();
    EXPECT_EQ(visibleCellCount, 1u) << "no cells of the first opening must be left";
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_EQ(closeCount, 2);
}

TEST_F(NewWeaponsPopup, CanBeClosedAsEarlyOnSlowMachines) {
    const Ref<PanelUnlockBonusPopup> popup = OpenForArena(103);
    // Ten long frames make 0.9 seconds. The button must depend on the time that has passed, not on
    // the number of frames.
    for (int frame = 0; frame < 10; ++frame) home.world->Step(0.09f);
    EXPECT_TRUE(popup->BtnClose->IsActive());
}

TEST_F(NewWeaponsPopup, CallsBackOnceWhenClosedEarly) {
    const Ref<PanelUnlockBonusPopup> popup = OpenForArena(102);
    home.Run(0.6f);
    UIPopupPanelManager::Instance().ClosePopup();
    home.Run(1);
    EXPECT_EQ(closeCount, 1);
    EXPECT_TRUE(AreTouchesAccepted());
    OpenForArena(102);
    home.Run(0.3f);
    // This is the reference from the first opening, so the same popup is used again and must hide
    // its button at the start.
    EXPECT_FALSE(popup->BtnClose->IsActive()) << "the popup must begin again";
}

TEST_F(NewWeaponsPopup, CallsBackAtOnceWithoutNewWeapons) {
    // Without new weapons no popup is shown, but the callback must still come, before OpenForArena
    // returns.
    EXPECT_FALSE(OpenForArena(177));
    EXPECT_EQ(closeCount, 1);
    home.Run(0.1f);
    EXPECT_TRUE(AreTouchesAccepted());
}
