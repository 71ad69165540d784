// The inventory tab, operated by simulated taps.
#include "core/flag.h"
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/equipment/equip_3d_viewer.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/panel_common_popup.h"
#include "tests/game/game_tables.h"
#include "tests/game/items.h"
#include "tests/game/lobby/equipment/many_weapons.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"
#include "ui/texts.h"
#include "world/screen.h"

using CellView = CommonDefine::eEquipLevelViewType;

// Gives the player one equipped item for each slot except the consumable one, and drives the
// inventory by taps. Tests deliver further items before or after they call Open, depending on
// whether they check how the lists are built or how they are updated. The screen member is empty
// until the inventory has been opened.
class Inventory : public testing::Test {
protected:
    Inventory() {
        home.AddInstalledBundles();
        home.LogIn();
        DeliverItem({.ID = CROSSBOW, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 5, .Count = 3});
        DeliverItem({.ID = AXE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon2, .Level = 2, .Count = 1});
        DeliverItem(
            {.ID = GRENADE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Level = 1, .Count = 20});
        DeliverItem(
            {.ID = VIKING_HELMET, .Type = EEquipType::Helmet, .Slot = EEquipSlot::Helmet, .Level = 2, .Count = 1});
        DeliverItem({.ID = VEST, .Type = EEquipType::Armor, .Slot = EEquipSlot::Armor, .Level = 3, .Count = 1});
        DeliverItem({.ID = LID_SHIELD, .Type = EEquipType::Shield, .Slot = EEquipSlot::Shield, .Level = 1, .Count = 1});
        DeliverItem({.ID = BUGGY, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 2, .Count = 1});
    }
    // The body of a destructor runs before the members are destroyed, so home and screen still
    // exist during the reset.
    ~Inventory() override { AssetManager::Reset(); }

    void DeliverItem(const CEquipInfo& item) { home.Deliver(CPData_NotifyEquipInfo{.Equips = {item}}); }
    void Open() {
        home.Open();
        OpenInventory();
    }
    // Also serves for a second visit, after a test has gone to another tab. It fetches the screen
    // anew each time.
    void OpenInventory() {
        EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Equip)));
        home.Run(0.5f);
        screen = PrefabManager::Shown<PanelEquip>();
        ASSERT_TRUE(screen);
    }
    // Gives an empty reference if no cell has this slot.
    Ref<UIOutgameEquipSlot> EquippedCell(EEquipSlot slot) {
        for (const auto& cell : screen->m_uiEquippedEquipmentSlot)
            if (cell->SlotType == slot) return cell;
        return {};
    }
    // Finds the cell of an item in the list below a slot. The result is empty if the item isn't
    // listed, and also if its cell doesn't exist yet because it is far outside the window.
    Ref<UIOutgameEquipSlot> Cell(EEquipSlot slot, int32_t id) {
        return screen->m_uiEquipCategory->GetCategorySlot(slot, id);
    }
    // Call this only for a slot that isn't selected yet: a second tap on a selected slot opens the
    // card of its item. The slot must also be visible.
    void Select(EEquipSlot slot) {
        EXPECT_TRUE(home.touch.Tap(EquippedCell(slot)->BtnSlot));
        home.Run(0.3f);
        EXPECT_EQ(screen->CurrentSlottype(), slot);
    }
    // Members are destroyed in reverse order, so screen lets go of the panel before home goes
    // away.
    HomeWorld home;
    Ref<PanelEquip> screen;
};

TEST_F(Inventory, EverySlotCanBeSelected) {
    // The consumable slot is hidden while the player has nothing for it, so it needs an item
    // before it can be tapped.
    DeliverItem({.ID = CAR_WASH, .Type = EEquipType::Weapon, .Level = 1, .Count = 5});
    Open();
    EXPECT_EQ(home.Take<CPData_NotifyClientPosInfo4LS>().back().Pos, EClientPos::Inventory);
    EXPECT_EQ(screen->CurrentSlottype(), EEquipSlot::Weapon1);
    // Weapon1 is selected at the start and therefore comes last. A tap on it at the beginning
    // would open a card.
    for (const EEquipSlot slot :
         {EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon, EEquipSlot::Consumable, EEquipSlot::Helmet, EEquipSlot::Armor,
          EEquipSlot::Shield, EEquipSlot::Vehicle, EEquipSlot::Weapon1}) {
        Select(slot);
        WaitForModels(*home.world);
        home.Run(1);
        EXPECT_FALSE(PrefabManager::Shown<PanelEquipPopup>());
        Look(*home.world, "inventory-" + std::to_string(int(slot)));
    }
}

TEST_F(Inventory, SharesItsVehicleModelWithTheHomeScreen) {
    Open();
    WaitForModels(*home.world);
    const Ref<SelectEquipmentViewer> character = home.world->Find<SelectEquipmentViewer>();
    const Ref<Object> stage = screen->m_equip3dViewer->m_tweenRotation->Host();
    // Gives an empty reference unless the stage has exactly one child, so an old model that was
    // left there makes the test fail.
    const auto shownObject = [&] { return stage->Count() == 1 ? stage->Child(0) : Ref<Object>(); };
    Select(EEquipSlot::Vehicle);
    ASSERT_TRUE(shownObject());
    // There is one vehicle model for both screens. While the vehicle slot is selected, it hangs
    // below the object on the stage instead of below the character.
    EXPECT_EQ(character->GetTrVehicle()->Parent(), shownObject());

    // One message takes the buggy out of the slot and puts the chopper in, while the inventory
    // shows the vehicle.
    home.Deliver(CPData_NotifyEquipInfo{
        .Equips = {{.ID = BUGGY, .Type = EEquipType::Vehicle, .Level = 2, .Count = 1},
                   {.ID = CHOPPER, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 1, .Count = 1}}});
    home.Run(0.1f);
    WaitForModels(*home.world);
    home.Run(0.3f);
    EXPECT_EQ(character->GetTrVehicle()->name, "chopper");
    EXPECT_EQ(character->GetTrVehicle()->Parent(), shownObject()) << "the new vehicle must replace the old one";

    Select(EEquipSlot::Helmet);
    // The character gets its vehicle back as soon as another slot is selected, not just when the
    // player leaves the tab.
    EXPECT_EQ(character->GetTrVehicle()->Parent(), character->Host());
    Select(EEquipSlot::Vehicle);
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
    home.Run(0.5f);
    EXPECT_EQ(character->GetTrVehicle()->Parent(), character->Host()) << "the home screen must show the vehicle again";
    Look(*home.world, "home-again");
}

TEST_F(Inventory, FrameOfTheSelectedSlotFitsAfterAQuickVisit) {
    Open();
    EXPECT_TRUE(home.touch.Tap(EquippedCell(EEquipSlot::Helmet)->BtnSlot));
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));  // the frame is still growing
    home.Run(0.5f);
    OpenInventory();
    // Leaving interrupts the growth of the frame. If it kept the scale that it had then, it would
    // be too small at the next visit.
    EXPECT_EQ(EquippedCell(EEquipSlot::Helmet)->UISlotEquipInfo.objSelect->LocalScale(), Vector3(1, 1, 1));
}

// -- cells

static CEquipInfo Item(int32_t id, int32_t level, int64_t count, EEquipSlot slot = EEquipSlot::None) {
    // The type follows from the ID, so a test can't give an item a type that doesn't fit.
    const ItemLook look = ItemLook::Of(id);
    return {.ID = id, .Type = look.type, .Slot = slot, .Level = level, .Count = count};
}

TEST_F(Inventory, CellsShowOwnedAndMissingItems) {
    // The crossbow has 3 cards. With 40 needed, its gauge must read "3/40" and offer no upgrade,
    // whatever the table said before.
    MutableRow(DataManager::GetRefWeaponLVup(CROSSBOW, 5)).LevelupCardAmount = 40;
    DeliverItem(Item(AXE, 10, 5, EEquipSlot::Weapon2));
    DeliverItem(Item(RIFLE, 1, 400));
    DeliverItem(Item(BUCKET_HELMET, 1, 0));
    DeliverItem(Item(CAR_WASH, 1, 1234));
    Open();
    struct Case {
        EEquipSlot slot;
        int32_t id;
        CellView viewType;
        const char *gaugeText, *arenaText;  // empty if hidden
        bool isUpgradable, isLocked;
    };
    // Both weapon slots share a list, so the axe is found under Weapon1 although Weapon2 has it.
    // At level 10 its gauge shows "Max" instead of numbers. The shotgun and the bow aren't owned:
    // the bow's arena is still locked, the shotgun's isn't. The bucket helmet was delivered with
    // count 0 at level 1, which looks the same as an item that was never owned.
    const Case cases[] = {
        {EEquipSlot::Weapon1, CROSSBOW, CellView::LEVEL, "3/40", "", false, false},
        {EEquipSlot::Weapon1, RIFLE, CellView::LEVEL, "400/1", "", true, false},
        {EEquipSlot::Weapon1, AXE, CellView::LEVEL, "Max", "", false, false},
        {EEquipSlot::Weapon1, SHOTGUN, CellView::ARENA_NO_COUNT, "", "Arena 1", false, false},
        {EEquipSlot::Weapon1, BOW, CellView::ARENA, "", "Arena 2", false, true},
        {EEquipSlot::ThrowWeapon, GRENADE, CellView::AMOUNT, "", "x20", false, false},
        {EEquipSlot::Consumable, CAR_WASH, CellView::AMOUNT, "", "x1,234", false, false},
        {EEquipSlot::ThrowWeapon, TOMATO_GRENADE, CellView::ARENA_NO_COUNT, "", "Buy now!", false, false},
        {EEquipSlot::Helmet, BUCKET_HELMET, CellView::ARENA_NO_COUNT, "", "Arena 1", false, false},
    };
    for (const Case& test : cases) {
        // Cases for the slot that is already selected skip the tap, which would open a card over
        // the list.
        if (screen->CurrentSlottype() != test.slot) Select(test.slot);
        const Ref<UIOutgameEquipSlot> cell = Cell(test.slot, test.id);
        ASSERT_TRUE(cell) << test.id;
        const auto& ui = cell->UISlotEquipInfo;
        // A hidden label may keep an old text, so it counts as empty here.
        const auto visibleText = [](const Ref<Label>& label) { return label->Host()->IsActive() ? label->text : ""; };
        EXPECT_EQ(cell->ViewType(), test.viewType) << test.id;
        EXPECT_EQ(visibleText(ui.labelAmount), test.gaugeText) << test.id;
        EXPECT_EQ(visibleText(ui.labelArenaNum), test.arenaText) << test.id;
        EXPECT_EQ(ui.objEffectUpgrade->IsActive(), test.isUpgradable) << test.id;
        EXPECT_EQ(ui.objLock->IsActive(), test.isLocked) << test.id;
        EXPECT_FALSE(ui.objEmpty->IsActive()) << test.id;
    }
    // If an equipped throwable with Haveview=1 is used up, its slot looks empty.
    MutableRow(DataManager::GetRefWeapon(GRENADE)).Haveview = 1;
    Select(EEquipSlot::ThrowWeapon);
    // The grenade stays equipped with no pieces left. The slot then shows both the empty look and
    // the count "x0".
    DeliverItem(Item(GRENADE, 1, 0, EEquipSlot::ThrowWeapon));
    const Ref<UIOutgameEquipSlot> thrownCell = EquippedCell(EEquipSlot::ThrowWeapon);
    EXPECT_EQ(thrownCell->ViewType(), CellView::HAVE_VIEW_NO_COUNT);
    EXPECT_TRUE(thrownCell->UISlotEquipInfo.objEmpty->IsActive());
    EXPECT_EQ(thrownCell->UISlotEquipInfo.labelArenaNum->text, "x0");
}

// Items with Haveview=1 are hidden while their count is 0. A weapon above level 1 is still listed, a throwable isn't.
TEST_F(Inventory, SomeItemsAreListedOnlyIfOwned) {
    MutableRow(DataManager::GetRefWeapon(TOMATO_GRENADE)).Haveview = 1;
    // At level 1 with no pieces, the golden crossbow counts as not owned and must be missing from
    // the list.
    DeliverItem(Item(GOLDEN_CROSSBOW, 1, 0));
    Open();
    EXPECT_FALSE(Cell(EEquipSlot::Weapon1, GOLDEN_CROSSBOW));
    DeliverItem(Item(GOLDEN_CROSSBOW, 2, 0));
    home.Run(0.1f);
    home.touch.Wait(0.1f);
    // The list creates cells only near the window, so the test scrolls to the end, where the new
    // entry is expected.
    screen->m_uiEquipCategory->m_uiScrollview->ScrollToFraction(0, 1);
    home.Run(0.1f);
    EXPECT_TRUE(Cell(EEquipSlot::Weapon1, GOLDEN_CROSSBOW));

    Select(EEquipSlot::ThrowWeapon);
    EXPECT_FALSE(Cell(EEquipSlot::ThrowWeapon, TOMATO_GRENADE));
    const auto cellCount = [&] {
        // Hidden cells don't count, since a list may keep cells that it has no use for at the
        // moment.
        return screen->m_uiEquipCategory->m_uiScrollview->Host()->AllBelow<UIOutgameEquipSlot>(ONLY_SHOWN).size();
    };
    const size_t oldCellCount = cellCount();
    DeliverItem(Item(TOMATO_GRENADE, 1, 3));
    EXPECT_TRUE(Cell(EEquipSlot::ThrowWeapon, TOMATO_GRENADE));
    // Exactly one more cell shows that the new item was added without a second copy of another
    // one.
    EXPECT_EQ(cellCount(), oldCellCount + 1);
    // Level 5 would keep a weapon such as the golden crossbow in the list, but not a thrown one.
    DeliverItem(Item(TOMATO_GRENADE, 5, 0));
    EXPECT_FALSE(Cell(EEquipSlot::ThrowWeapon, TOMATO_GRENADE))
        << "a thrown weapon without pieces must disappear, whatever its level";
    EXPECT_EQ(cellCount(), oldCellCount) << "no other item must appear twice";
}

TEST_F(Inventory, EmptySlotLooksEmptyAndCanBeFilled) {
    Open();
    const Ref<UIOutgameEquipSlot> snackCell = EquippedCell(EEquipSlot::Consumable);
    EXPECT_FALSE(snackCell->Host()->IsActive())
        << "the slot must be hidden while the player has nothing that fits there";
    DeliverItem(Item(CAR_WASH, 1, 5));
    // The snack arrived while the inventory was open. The test leaves and returns, after which the
    // slot must be visible but empty.
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
    home.Run(0.5f);
    OpenInventory();
    EXPECT_TRUE(snackCell->UISlotEquipInfo.objEmpty->IsActive());
    EXPECT_EQ(snackCell->GetEquipID(), -1);
    Select(EEquipSlot::Consumable);
    // The slot is already selected, so this tap would open a card if the slot had an item.
    EXPECT_TRUE(home.touch.Tap(snackCell->BtnSlot));
    EXPECT_FALSE(PrefabManager::Shown<PanelEquipPopup>()) << "an empty slot must open no card";
    DeliverItem(Item(CAR_WASH, 1, 5, EEquipSlot::Consumable));
    EXPECT_FALSE(snackCell->UISlotEquipInfo.objEmpty->IsActive());
    EXPECT_EQ(snackCell->UISlotEquipInfo.labelArenaNum->text, "x5");
    // With count 0 the snack still names its slot, so the slot keeps showing it. Only the next
    // message, which names no slot, empties the cell.
    DeliverItem(Item(CAR_WASH, 1, 0, EEquipSlot::Consumable));
    EXPECT_TRUE(snackCell->Host()->IsActive()) << "a snack that has run out must stay in its slot";
    EXPECT_EQ(snackCell->UISlotEquipInfo.labelArenaNum->text, "x0");
    DeliverItem(Item(CAR_WASH, 1, 5));
    EXPECT_TRUE(snackCell->UISlotEquipInfo.objEmpty->IsActive());
    EXPECT_FALSE(snackCell->UISlotEquipInfo.spEquipIcon->Host()->IsActive());
}

// -- taps

TEST_F(Inventory, TappedItemIsComparedWithTheEquippedOne) {
    Open();
    // Taps a cell and names what opened: "card", "both" for the comparison, or nothing. It closes
    // the popup at once, so that the next tap reaches the inventory again.
    const auto popupsOpenedBy = [&](const Ref<UIOutgameEquipSlot>& cell) {
        EXPECT_TRUE(home.touch.Tap(cell->BtnSlot));
        home.Run(1);
        Look(*home.world, "over-the-inventory");
        const Ref<UIPopupPanel> card = PrefabManager::Shown<PanelEquipPopup>(),
                                comparison = PrefabManager::Shown<PanelEquipComparePopup>();
        for (const Ref<UIPopupPanel>& popup : {card, comparison})
            if (popup) popup->OutNow();
        home.Run(0.1f);
        return std::string(card ? "card" : "") + (comparison ? "both" : "");
    };
    EXPECT_EQ(popupsOpenedBy(EquippedCell(EEquipSlot::Weapon1)), "card")
        << "a second tap on a selected slot must open the card";
    EXPECT_EQ(popupsOpenedBy(Cell(EEquipSlot::Weapon1, CROSSBOW)), "card")
        << "an item that this slot has must open its card";
    EXPECT_EQ(popupsOpenedBy(Cell(EEquipSlot::Weapon1, AXE)), "both")
        << "an item that another slot has must open the comparison";
    // The helmet slot isn't selected yet, unlike Weapon1 at the start. The same tap therefore has
    // a different result the second time.
    EXPECT_EQ(popupsOpenedBy(EquippedCell(EEquipSlot::Helmet)), "") << "the first tap must only select the slot";
    EXPECT_EQ(popupsOpenedBy(EquippedCell(EEquipSlot::Helmet)), "card");
    EXPECT_EQ(popupsOpenedBy(Cell(EEquipSlot::Helmet, BUCKET_HELMET)), "both");
    // With the comparison switched off, an item that isn't equipped opens its card too.
    LobbyWorld::Configure("EquipmentCompareOnOff", "0");
    EXPECT_EQ(popupsOpenedBy(Cell(EEquipSlot::Helmet, BUCKET_HELMET)), "card");
}

TEST_F(Inventory, OtherTabOpensAtTheFirstTapWhileACardIsOpen) {
    Open();
    EXPECT_TRUE(home.touch.Tap(Cell(EEquipSlot::Weapon1, CROSSBOW)->BtnSlot));
    home.Run(1);
    ASSERT_TRUE(PrefabManager::Shown<PanelEquipPopup>());
    // One tap must do both: close the card and change the tab. If the card took the tap for
    // itself, the player would have to tap twice.
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
    home.Run(0.5f);
    Look(*home.world, "other-tab");
    EXPECT_TRUE(home.screen->IsActive());
    EXPECT_FALSE(PrefabManager::Shown<PanelEquipPopup>());
}

TEST_F(Inventory, OpenedItemIsNoLongerNew) {
    DeliverItem(Item(RIFLE, 2, 1));
    Open();
    // The count is read before the tap, because opening the item lowers it by one.
    const int newItemCount = EquipmentManager::Instance().NewEquipCount();
    const Ref<UIOutgameEquipSlot> cell = Cell(EEquipSlot::Weapon1, RIFLE);
    EXPECT_TRUE(cell->UISlotEquipInfo.objNew->IsActive());
    EXPECT_TRUE(home.touch.Tap(cell->BtnSlot));
    EXPECT_FALSE(cell->UISlotEquipInfo.objNew->IsActive());
    EXPECT_EQ(Read(home.menu->labelNewEquipBadge->Host()), std::to_string(newItemCount - 1));

    // Sets the mark again through the screen. The two calls after it have no cell to change and
    // must do no harm.
    screen->SetNewMark(EEquipSlot::Weapon1, RIFLE, true);
    EXPECT_TRUE(cell->UISlotEquipInfo.objNew->IsActive());
    screen->SetNewMark(EEquipSlot::Weapon1, 77, true);  // no such cell
    screen->SetNewMark(EEquipSlot::Armor, VEST, true);  // this list hasn't been opened

    // That the rifle was opened must outlast a restart, or old items would look new again.
    home.Restart();
    EXPECT_FALSE(EquipmentManager::Instance().IsNewEquip(RIFLE));
}

// Both weapon slots use the same list, so their badges disappear and return together.
TEST_F(Inventory, SelectedSlotShowsNoBadges) {
    DeliverItem(Item(RIFLE, 1, 400));  // new, and ready for its next level
    Open();
    // Joins both badges into one text: "new 1" means that the list has a new item and one that is
    // ready for its next level.
    const auto badgeText = [&](EEquipSlot slot) {
        const auto& ui = EquippedCell(slot)->UISlotEquipInfo;
        return std::string(ui.objNew->IsActive() ? "new " : "") +
               (ui.objLvUpBadge->IsActive() ? ui.labelLvUpBadge->text : "");
    };
    // Weapon1 is selected at the start, so the badges of both weapon slots are hidden. They stay
    // hidden for Weapon2.
    EXPECT_EQ(badgeText(EEquipSlot::Weapon1) + badgeText(EEquipSlot::Weapon2), "");
    Select(EEquipSlot::Weapon2);
    EXPECT_EQ(badgeText(EEquipSlot::Weapon1) + badgeText(EEquipSlot::Weapon2), "");
    Select(EEquipSlot::Helmet);
    // The rifle alone causes both badges, and both weapon slots show them because it is in their
    // common list.
    EXPECT_EQ(badgeText(EEquipSlot::Weapon1), "new 1");
    EXPECT_EQ(badgeText(EEquipSlot::Weapon2), "new 1");
    EXPECT_EQ(badgeText(EEquipSlot::Helmet), "");
}

// All weapons have the same type, so the count for it also includes the weapons of the first two slots.
TEST_F(Inventory, SlotsForThrownWeaponsAndSnacksOfferNoUpgrades) {
    DeliverItem(Item(GRENADE, 1, 20, EEquipSlot::ThrowWeapon));
    DeliverItem(Item(CAR_WASH, 1, 5, EEquipSlot::Consumable));
    // The rifle can be upgraded and is a weapon like the grenade and the snack, so a count by type
    // alone would wrongly give their slots a badge.
    DeliverItem(Item(RIFLE, 1, 400));
    Open();
    const auto offersUpgrade = [&](EEquipSlot slot) {
        // The badge is looked up by name, and a cell without such an object offers no upgrade.
        const Ref<Object> badge = EquippedCell(slot)->Host()->Find("objLvUpBadge");
        return badge && badge->IsActive();
    };
    const auto expectNoUpgrades = [&](const char* moment) {
        EXPECT_FALSE(offersUpgrade(EEquipSlot::ThrowWeapon)) << moment;
        EXPECT_FALSE(offersUpgrade(EEquipSlot::Consumable)) << moment;
    };
    expectNoUpgrades("opened");
    // The vehicle comes last, so that no weapon slot is selected and Weapon1 may show its badge.
    // That it does proves that there was an upgrade to offer.
    for (const EEquipSlot slot : {EEquipSlot::ThrowWeapon, EEquipSlot::Consumable, EEquipSlot::Vehicle}) Select(slot);
    EXPECT_TRUE(offersUpgrade(EEquipSlot::Weapon1));
    expectNoUpgrades("other slots were selected");
    DeliverItem(Item(CHOPPER, 1, 1, EEquipSlot::Vehicle));
    home.Run(0.5f);
    expectNoUpgrades("the vehicle was changed");
}

// A player can collect rewards while the inventory is open.
TEST_F(Inventory, AllSlotsShowNewItemsAtOnce) {
    Open();
    // The selected slot shows no badges, so a slot without new items is selected before the rifle
    // arrives.
    Select(EEquipSlot::Helmet);
    DeliverItem(Item(GRENADE, 1, 36, EEquipSlot::ThrowWeapon));
    DeliverItem(Item(RIFLE, 1, 400));
    home.Run(0.5f);
    EXPECT_EQ(Read(EquippedCell(EEquipSlot::ThrowWeapon)->UISlotEquipInfo.labelArenaNum->Host()), "x36");
    EXPECT_TRUE(EquippedCell(EEquipSlot::Weapon1)->UISlotEquipInfo.objNew->IsActive());
    // The update must neither move the selection nor give the helmet slot a mark for the new
    // weapon.
    EXPECT_TRUE(EquippedCell(EEquipSlot::Helmet)->UISlotEquipInfo.objSelect->IsActive());
    EXPECT_FALSE(EquippedCell(EEquipSlot::Helmet)->UISlotEquipInfo.objNew->IsActive());
}

TEST_F(Inventory, OpensFromHomeAndUnblocksTouchesWhenLeft) {
    home.Open();
    // The button on the home screen leads to the slot for thrown weapons instead of the usual
    // first slot.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnThrowing));
    screen = PrefabManager::Shown<PanelEquip>();
    ASSERT_TRUE(screen);
    EXPECT_EQ(screen->CurrentSlottype(), EEquipSlot::ThrowWeapon);
    home.Run(0.5f);
    EXPECT_TRUE(home.touch.Tap(EquippedCell(EEquipSlot::Vehicle)->BtnSlot));
    home.Run(0.05f);  // the animations after the tap are still running
    EXPECT_TRUE(home.touch.Tap(home.Tab(HomeWorld::Menu::Battle)));
    home.Run(0.5f);
    EXPECT_FALSE(PrefabManager::Shown<PanelEquip>());
    // If leaving in the middle of the animations left touches blocked, this tap would fail.
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnArrowRight)) << "touches must be free again";

    DeliverItem(Item(CHOPPER, 1, 1));  // the closed screen isn't notified
    OpenInventory();
    // The screen remembers the slot of the last visit. It must read the items again when it opens,
    // or the chopper would still look like one that isn't owned.
    EXPECT_EQ(screen->CurrentSlottype(), EEquipSlot::Vehicle);
    EXPECT_EQ(Cell(EEquipSlot::Vehicle, CHOPPER)->ViewType(), CellView::LEVEL);
    // Escape leads to the question, while the inventory stays open behind it.
    home.touch.PressKey(Key::Escape);
    home.Run(0.5f);
    EXPECT_TRUE(PrefabManager::Shown<PanelCommonPopup>()) << "the game must ask whether to quit";
    EXPECT_TRUE(PrefabManager::Shown<PanelEquip>());
}

TEST_F(Inventory, FullListFollowsLanguageAndScreenSize) {
    AccountManager::Instance().MaxUnlockArenaID = 102;
    int32_t count = 0;
    for (const CRefEquipInfo& row : DataManager::DicRefEquipInfo()) {
        // The count goes up only for items that the player doesn't own yet, because || stops at
        // the first true condition. One in seven of those is left out, so the list has missing
        // items too.
        if (EquipmentManager::Instance().GetMyEquipment(row.ID) || ++count % 7 == 0) continue;
        // Spreads levels from 1 to 10 and counts from 1 to 17. For count 8, the level is 9 and the
        // number of pieces is 1 + 64 % 17 = 14.
        DeliverItem(Item(row.ID, 1 + count % 10, 1 + count * count % 17));
        if (count % 5) EquipmentManager::Instance().SetNewEquip(row.ID);
    }
    DeliverItem(Item(CAR_WASH, 1, 5, EEquipSlot::Consumable));
    DeliverItem(Item(GRENADE, 1, 2000, EEquipSlot::ThrowWeapon));
    for (const CEquipInfo& item : EquipmentManager::Instance().GetListMyEquipment())
        if (item.Slot != EEquipSlot::None) EquipmentManager::Instance().SetNewEquip(item.ID);
    Open();
    WaitForModels(*home.world);
    home.Run(1);
    Look(*home.world, "full");
    EXPECT_EQ(Read(EquippedCell(EEquipSlot::Helmet)->UISlotEquipInfo.labelCategory->Host()), "Helmet");
    ASSERT_TRUE(Texts::SetLanguage("German"));
    home.Run(0.1f);
    Look(*home.world, "full-german");
    EXPECT_EQ(Read(EquippedCell(EEquipSlot::Helmet)->UISlotEquipInfo.labelCategory->Host()), "Helm");
    // German separates thousands with a point, so the count is formatted again when the language
    // changes.
    EXPECT_EQ(EquippedCell(EEquipSlot::ThrowWeapon)->UISlotEquipInfo.labelArenaNum->text, "x2.000");

    Screen::Set(2160, 1080, 0, Screen::Orientation());
    home.Run(0.1f);
    const auto rowY = [&](int32_t id) { return Cell(EEquipSlot::Weapon1, id)->Host()->LocalPosition().y; };
    // Two cells at the same height are in the same row. The spring punch moves up beside the
    // crossbow only if the row has room for a sixth cell.
    EXPECT_EQ(rowY(CROSSBOW), rowY(SPRING_PUNCH)) << "a wide window must have a sixth column";
    // Screen isn't part of the fixture, so the test sets the size back itself.
    Screen::Set(1136, 640, 0, Screen::Orientation());
}

TEST_F(Inventory, WideScreenHasMoreColumnsFromTheStart) {
    // The size is set before the inventory opens, so this checks the first layout, not the change
    // of an open one.
    Screen::Set(2160, 1080, 0, Screen::Orientation());
    Open();
    const auto rowY = [&](int32_t id) { return Cell(EEquipSlot::Weapon1, id)->Host()->LocalPosition().y; };
    EXPECT_EQ(rowY(CROSSBOW), rowY(SPRING_PUNCH));
    Screen::Set(1136, 640, 0, Screen::Orientation());
}

TEST_F(Inventory, ShortListIsUpdatedAfterTheWindowWasMadeNarrower) {
    Screen::Set(2160, 1080, 0, Screen::Orientation());
    Open();
    Select(EEquipSlot::ThrowWeapon);
    // The list was laid out for the wide window and now has fewer columns. The new count must
    // still reach the grenade's cell in the new layout.
    Screen::Set(1136, 640, 0, Screen::Orientation());
    home.Run(0.1f);
    DeliverItem({.ID = GRENADE, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Level = 1, .Count = 30});
    EXPECT_EQ(Cell(EEquipSlot::ThrowWeapon, GRENADE)->UISlotEquipInfo.labelArenaNum->text, "x30");
}

TEST_F(Inventory, CanBeEmpty) {
    // Works on a copy of the list and sends it back as a message. Level 1, count 0 and no slot
    // together make an item look as if it was never owned.
    std::vector<CEquipInfo> items = EquipmentManager::Instance().GetListMyEquipment();
    for (CEquipInfo& item : items) {
        item.Slot = EEquipSlot::None;
        item.Count = 0;
        item.Level = 1;
    }
    home.Deliver(CPData_NotifyEquipInfo{.Equips = items});
    Open();
    home.Run(1);
    Look(*home.world, "empty");
    // The consumable slot is itself hidden without items, so the check asks for the state of the
    // empty look alone.
    for (const auto& cell : screen->m_uiEquippedEquipmentSlot)
        EXPECT_TRUE(cell->UISlotEquipInfo.objEmpty->IsActiveSelf());
    // Selecting a slot must also work when there is no vehicle to show on the stage.
    Select(EEquipSlot::Vehicle);
}

// -- long lists

TEST_F(Inventory, ScrollsThroughFiveHundredItems) {
    constexpr int COPY_COUNT = 49;
    // The larger tables must be in place before the items that refer to them arrive and before the
    // lists are built.
    UseTables(TablesWithCopies(home.device.folder, COPY_COUNT));
    home.Deliver(CPData_NotifyEquipInfo{.Equips = ItemsWithCopies(COPY_COUNT)});
    Open();
    WaitForModels(*home.world);
    const Ref<ScrollView> scrollView = screen->m_uiEquipCategory->m_uiScrollview;
    // The number of visible cells depends on the window, not on the length of the list.
    EXPECT_LE(scrollView->Host()->AllBelow<UIOutgameEquipSlot>(ONLY_SHOWN).size(), 30u);
    // This is the ID of the last copy of the first weapon: 49 steps above the original.
    EXPECT_FALSE(Cell(EEquipSlot::Weapon1, FIRST_WEAPON_ID + COPY_COUNT * COPY_ID_STEP))
        << "cells far below the window must not exist yet";
    home.touch.Swipe({900, 200}, {900, 500}, 0.2f);
    home.Run(1);
    Look(*home.world, "five-hundred");
    scrollView->ScrollToFraction(0, 1);
    home.Run(0.5f);
    // After the scroll to the end, the last cell must exist and lie where a tap can reach it.
    EXPECT_TRUE(home.touch.Tap(Cell(EEquipSlot::Weapon1, FIREWORK_LARGE)->BtnSlot))
        << "the last item of the list must be within reach";
}
