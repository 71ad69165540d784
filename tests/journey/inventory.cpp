// Tests the inventory against the practice server.
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/lobby/equipment/panel_equip.h"
#include "tests/game/items.h"
#include "tests/journey/lobby_journey.h"

// Swaps the worn helmet for another owned one through the inventory: a tap on the helmet slot and
// one on the other helmet's cell open the comparison, whose equip button completes the change.
TEST_F(LobbyJourney, PlayerCanEquipAnotherHelmetInInventory) {
    PreparePlayer([](Practice::Account& account) {
        // The helmet is added beside the starting items and stays unworn, so the slot still shows
        // the first one when the inventory opens.
        account.equips.push_back({.ID = VIKING_HELMET, .Type = EEquipType::Helmet, .Level = 2, .Count = 1});
    });
    OpenLobby();
    TapTab(Menu::Equip);
    const Ref<PanelEquip> inventory = UntilShown<PanelEquip>();
    ASSERT_TRUE(inventory);
    // The cell is found by its slot type, so its position in the list doesn't matter. The same
    // cell is asked again after the change.
    const auto helmet = std::ranges::find(inventory->m_uiEquippedEquipmentSlot, EEquipSlot::Helmet,
                                          [](const auto& cell) { return cell->SlotType; });
    EXPECT_EQ((*helmet)->GetEquipID(), BUCKET_HELMET);
    EXPECT_TRUE(touch.Tap((*helmet)->BtnSlot));
    Wait(0.3f);
    EXPECT_TRUE(touch.Tap(inventory->m_uiEquipCategory->GetCategorySlot(EEquipSlot::Helmet, VIKING_HELMET)->BtnSlot));
    const Ref<PanelEquipComparePopup> comparison = UntilShown<PanelEquipComparePopup>();
    ASSERT_TRUE(comparison);
    EXPECT_TRUE(touch.Tap(comparison->uiEquipCompare->BtnEquip));
    EXPECT_TRUE(Until([&] { return (*helmet)->GetEquipID() == VIKING_HELMET; }));
    EXPECT_TRUE(UntilTouchable());
    EXPECT_TRUE(inventory->m_uiEquipCategory->GetCategorySlot(EEquipSlot::Helmet, VIKING_HELMET)
                    ->UISlotEquipInfo.objSelect->IsActive());
}
