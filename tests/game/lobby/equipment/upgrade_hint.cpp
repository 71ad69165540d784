// The pointing hand at an item that can be upgraded.
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/equipment/tutorial_upgrade_click.h"
#include "game/net/protocol/lobby_messages.h"
#include "io/preferences.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Tests which item the upgrade hint chooses and which tap completes it. Weapons must be delivered
// before OpenInventory, which opens the screen, expects exactly one hint and remembers its cell.
// The tests then tap that cell and read the stored preference.
class UpgradeHint : public testing::Test {
protected:
    UpgradeHint() {
        // The flag is static and outlives the fixture, so a hint given in an earlier test would
        // otherwise count here.
        TutorialUpgradeClick::IsFirst = false;
        home.AddInstalledBundles();
        home.LogIn();
    }
    void DeliverWeapon(int32_t id, EEquipSlot slot, int64_t cardCount) {
        home.Deliver(CPData_NotifyEquipInfo{
            .Equips = {{.ID = id, .Type = EEquipType::Weapon, .Slot = slot, .Level = 1, .Count = cardCount}}});
    }
    void OpenInventory() {
        home.Open();
        ASSERT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Equip)));
        home.Run(0.5f);
        screen = PrefabManager::Shown<PanelEquip>();
        ASSERT_TRUE(screen);
        const auto hints = screen->Host()->AllBelow<TutorialUpgradeClick>();
        ASSERT_EQ(hints.size(), 1u);
        hintedCell = hints[0]->Host()->Get<UIOutgameEquipSlot>();
    }
    HomeWorld home;
    Ref<PanelEquip> screen;
    Ref<UIOutgameEquipSlot> hintedCell;
};

TEST_F(UpgradeHint, PointsAtOneItemUntilItIsTapped) {
    DeliverWeapon(CROSSBOW, EEquipSlot::Weapon1, 500);
    DeliverWeapon(AXE, EEquipSlot::Weapon2, 500);
    OpenInventory();
    Look(*home.world, "hint-upgrade");
    EXPECT_TRUE(hintedCell->Host()->Find("TutorialFingerEquip"));
    EXPECT_TRUE(TutorialUpgradeClick::IsCompleteTutorial()) << "no other item must get the hint in this run";
    // Having shown the hint isn't enough to store it as done; only the tap below does that.
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE", "none"), "none");
    EXPECT_TRUE(home.touch.Tap(hintedCell->BtnSlot));
    EXPECT_FALSE(hintedCell->Host()->Find("TutorialFingerEquip"));
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE"), "yes");
}

TEST_F(UpgradeHint, StaysWhenAnItemFurtherDownIsTapped) {
    // One card doesn't get the crossbow the hint, so it goes to the shotgun with its 500.
    DeliverWeapon(CROSSBOW, EEquipSlot::Weapon1, 1);
    DeliverWeapon(SHOTGUN, EEquipSlot::None, 500);
    OpenInventory();
    EXPECT_EQ(hintedCell->GetEquipID(), SHOTGUN);
    screen->m_uiEquipCategory->m_uiScrollview->ScrollToFraction(0, 1);
    home.Run(0.5f);
    // The cell is reused for another item while scrolling, so a tap on it must not complete the
    // shotgun's hint.
    EXPECT_NE(hintedCell->GetEquipID(), SHOTGUN) << "the cell must now show another item";
    EXPECT_TRUE(home.touch.Tap(hintedCell->BtnSlot));
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE", "none"), "none");
}
