// The inventory tab, by taps.
#include "game/lobby/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/ui/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/ui/lobby/equipment/cards/panel_equip_popup.h"
#include "game/ui/lobby/equipment/equip_3d_viewer.h"
#include "game/ui/lobby/equipment/panel_equip.h"
#include "game/ui/lobby/equipment/select_equipment_viewer.h"
#include "tests/game/look.h"
#include "tests/game/ui/lobby/home/home_world.h"

using View = CommonDefine::eEquipLevelViewType;

// A logged-in player with one item for each slot except Consumable, for which nothing is handed
// out here.
class Inventory : public testing::Test {
protected:
    Inventory() {
        home.ShipBundles();
        home.LogIn();
        // Comes after the login, because the items arrive as messages from the server.
        Own({.ID = 1000000, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon1, .Level = 5, .Count = 3});
        Own({.ID = 1000002, .Type = EEquipType::Weapon, .Slot = EEquipSlot::Weapon2, .Level = 2, .Count = 1});
        Own({.ID = 1000010, .Type = EEquipType::Weapon, .Slot = EEquipSlot::ThrowWeapon, .Level = 1, .Count = 20});
        Own({.ID = 2000001, .Type = EEquipType::Helmet, .Slot = EEquipSlot::Helmet, .Level = 2, .Count = 1});
        Own({.ID = 3000011, .Type = EEquipType::Armor, .Slot = EEquipSlot::Armor, .Level = 3, .Count = 1});
        Own({.ID = 4000000, .Type = EEquipType::Shield, .Slot = EEquipSlot::Shield, .Level = 1, .Count = 1});
        Own({.ID = 5000000, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 2, .Count = 1});
    }
    // Runs while home still exists, as members are destroyed after this body, and keeps loaded
    // assets from reaching the next test.
    ~Inventory() override { AssetManager::Reset(); }

    void Own(const CEquipInfo& item) { home.Tell(CPData_NotifyEquipInfo{.Equips = {item}}); }
    void Open() {
        home.Open();
        Enter();
    }
    // Taps the inventory's tab, gives it half a second to open and then fetches the screen. The
    // other helpers read that field, so this has to come before them.
    void Enter() {
        EXPECT_TRUE(home.hand.Tap(home.menu->m_buttons[1].Trans));
        home.Run(0.5f);
        screen = PrefabManager::Shown<PanelEquip>();
        ASSERT_TRUE(screen);
    }
    // Finds the cell by its slot type and not by its position; an empty reference means that the
    // screen has no such cell.
    Ref<UIOutgameEquipSlot> Worn(EEquipSlot slot) {
        for (const auto& cell : screen->m_uiEquippedEquipmentSlot)
            if (cell->SlotType == slot) return cell;
        return {};
    }
    Ref<UIOutgameEquipSlot> Cell(EEquipSlot slot, int32_t id) {
        return screen->m_uiEquipCategory->GetCategorySlot(slot, id);
    }
    // Needs an open screen with a cell for the slot. It checks the selection itself, so callers
    // can go on directly.
    void Choose(EEquipSlot slot) {
        EXPECT_TRUE(home.hand.Tap(Worn(slot)->BtnSlot));
        home.Run(0.3f);
        EXPECT_EQ(screen->CurrentSlottype(), slot);
    }
    HomeWorld home;
    Ref<PanelEquip> screen;
};

TEST_F(Inventory, EverySlotShowsWhatIsWornAndAllThatFits) {
    Open();
    // Earlier places may have been reported too, so the last message counts.
    EXPECT_EQ(home.Take<CPData_NotifyClientPosInfo4LS>().back().Pos, EClientPos::Inventory);
    EXPECT_EQ(screen->CurrentSlottype(), EEquipSlot::Weapon1);
    // Weapon1 is selected when the screen opens, so it comes last, where choosing it is a real
    // change. Consumable covers a slot for which the fixture gives no item.
    for (const EEquipSlot slot :
         {EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon, EEquipSlot::Consumable, EEquipSlot::Helmet, EEquipSlot::Armor,
          EEquipSlot::Shield, EEquipSlot::Vehicle, EEquipSlot::Weapon1}) {
        Choose(slot);
        WaitForModels(*home.world);
        home.Run(1);
        // A tap on a worn item selects its slot and must not open the item's card.
        EXPECT_FALSE(PrefabManager::Shown<PanelEquipPopup>());
        Look(*home.world, "inventory-" + std::to_string(int(slot)));
    }
}

TEST_F(Inventory, TheVehicleComesOverAndGoesBack) {
    Open();
    WaitForModels(*home.world);
    const Ref<SelectEquipmentViewer> figure = home.world->Find<SelectEquipmentViewer>();
    const Ref<Object> stage = screen->m_equip3dViewer->m_tweenRotation->Host();
    // Gives the one object on the stage, or nothing if the stage is empty or holds several. A
    // vehicle left behind after a change therefore fails the comparisons below.
    const auto stands = [&] { return stage->Count() == 1 ? stage->Child(0) : Ref<Object>(); };
    Choose(EEquipSlot::Vehicle);
    ASSERT_TRUE(stands());
    // The figure's own vehicle is moved to the stage; it isn't a second copy.
    EXPECT_EQ(figure->GetTrVehicle()->Parent(), stands());

    // One message changes vehicles: 5000000 comes without a slot, so it is no longer worn, and
    // 5000002 takes the Vehicle slot.
    home.Tell(CPData_NotifyEquipInfo{
        .Equips = {{.ID = 5000000, .Type = EEquipType::Vehicle, .Level = 2, .Count = 1},
                   {.ID = 5000002, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 1, .Count = 1}}});
    // First the message is handled, then the new model loads, and then it gets time to take its
    // place.
    home.Run(0.1f);
    WaitForModels(*home.world);
    home.Run(0.3f);
    EXPECT_EQ(figure->GetTrVehicle()->name, "chopper");
    EXPECT_EQ(figure->GetTrVehicle()->Parent(), stands()) << "the one that was there is gone";

    // Any other slot sends the vehicle back under the figure.
    Choose(EEquipSlot::Helmet);
    EXPECT_EQ(figure->GetTrVehicle()->Parent(), figure->Host());
    // Goes back to the vehicle first, so that the tab is left while the vehicle stands on the
    // stage.
    Choose(EEquipSlot::Vehicle);
    EXPECT_TRUE(home.hand.Tap(home.menu->m_buttons[2].Trans));
    home.Run(0.5f);
    EXPECT_EQ(figure->GetTrVehicle()->Parent(), figure->Host()) << "home shows it again";
    Look(*home.world, "home-again");
}
