/*
 * Keeps the lobby figure equal to the player's equipment by comparing instead of listening for
 * events. `Initialize` fills each place in `LOAD_ORDER`, with `NO_ITEM` for an empty slot; after
 * that `OnLateFrame` compares IDs and equips just the places that differ.
 */
#include "game/lobby/equipment/select_equipment_viewer.h"

#include "game/lobby/equipment/panel_equip.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/screens/prefab_manager.h"

COMPONENT(SelectEquipmentViewer, EquipmentFigure)

void SelectEquipmentViewer::Initialize() {
    SetPlayer(AccountManager::Instance().PID());
    for (const Place place : LOAD_ORDER) {
        const auto item = EquipmentManager::Instance().GetMyEquipment(SLOTS[size_t(place)]);
        Equip(place, item ? item->ID : NO_ITEM);
    }
}

void SelectEquipmentViewer::OnLateFrame() {
    for (const Place place : {VEHICLE, HELMET, ARMOR, SHIELD, WEAPON1, WEAPON2, THROWN}) {
        const auto item = EquipmentManager::Instance().GetMyEquipment(SLOTS[size_t(place)]);
        // Without the comparison, each frame would equip every item again.
        if (item && item->ID != EquippedID(place)) Equip(place, item->ID);
    }
    Show(vehicleEffects, bool(GetTrVehicle()));  // hidden while the vehicle loads
}

// If a weapon slot is selected in the inventory, the other slot's weapon isn't loaded.
bool SelectEquipmentViewer::ShouldLoad(Place weapon) const {
    const Ref<PanelEquip> inventory = PrefabManager::Get<PanelEquip>();
    // Without an inventory panel the slot is `None` and both weapons may load. With Weapon1
    // selected, which is also the panel's initial value, WEAPON2 is held back and WEAPON1 loads.
    const EEquipSlot slot = inventory ? inventory->CurrentSlottype() : EEquipSlot::None;
    return !(slot == EEquipSlot::Weapon1 && weapon == WEAPON2) && !(slot == EEquipSlot::Weapon2 && weapon == WEAPON1);
}
