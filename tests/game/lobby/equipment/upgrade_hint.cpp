// The pointing hand at an item that can be upgraded.
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/equipment/tutorial_upgrade_click.h"
#include "game/net/protocol/lobby_messages.h"
#include "io/preferences.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

TEST(UpgradeHint, PointsAtOneItemUntilItIsTapped) {
    TutorialUpgradeClick::IsFirst = false;
    HomeWorld home;
    home.AddInstalledBundles();
    home.LogIn();
    const auto deliverItem = [&](int32_t id, EEquipType type, EEquipSlot slot) {
        home.Deliver(
            CPData_NotifyEquipInfo{.Equips = {{.ID = id, .Type = type, .Slot = slot, .Level = 1, .Count = 500}}});
    };
    deliverItem(CROSSBOW, EEquipType::Weapon, EEquipSlot::Weapon1);
    deliverItem(AXE, EEquipType::Weapon, EEquipSlot::Weapon2);
    home.Open();
    ASSERT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Equip)));
    home.Run(0.5f);
    const Ref<PanelEquip> screen = PrefabManager::Shown<PanelEquip>();
    ASSERT_TRUE(screen);
    Look(*home.world, "hint-upgrade");
    const auto hints = [&] { return screen->Host()->AllBelow<TutorialUpgradeClick>(); };
    ASSERT_EQ(hints().size(), 1u);
    const Ref<Object> hintedCell = hints()[0]->Host();
    EXPECT_TRUE(hintedCell->Find("TutorialFingerEquip"));
    EXPECT_TRUE(TutorialUpgradeClick::IsCompleteTutorial()) << "no other item must get the hint in this run";
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE", "none"), "none");
    EXPECT_TRUE(home.touch.Tap(hintedCell->Get<UIOutgameEquipSlot>()->BtnSlot));
    EXPECT_FALSE(hintedCell->Find("TutorialFingerEquip"));
    EXPECT_EQ(Preferences::GetText("TUTO_UPGRADE"), "yes");
}
