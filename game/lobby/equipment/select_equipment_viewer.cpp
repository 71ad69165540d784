#include "game/lobby/equipment/select_equipment_viewer.h"

#include "game/lobby/equipment/panel_equip.h"
#include "game/managers/state/equipment_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/prefab_manager.h"

COMPONENT(SelectEquipmentViewer, EquipmentFigure)

float SelectEquipmentViewer::ScaleOf(int32_t vehicle) {
    const CRefVehicle* row = DataManager::GetRefVehicle(vehicle);
    return row && (row->VehicleType == "Helicopter" || row->VehicleType == "Dinosaur") ? 0.84f : 1;
}

void SelectEquipmentViewer::Initialize() {
    for (const Place place : LOAD_ORDER) {
        const auto item = EquipmentManager::Instance().GetMyEquipment(SLOTS[size_t(place)]);
        Equip(place, item ? item->ID : NO_ITEM);
    }
}

void SelectEquipmentViewer::OnLateFrame() {
    for (const Place place : {VEHICLE, HELMET, ARMOR, SHIELD, WEAPON1, WEAPON2, THROWN}) {
        const auto item = EquipmentManager::Instance().GetMyEquipment(SLOTS[size_t(place)]);
        if (item && item->ID != EquippedID(place)) Equip(place, item->ID);
    }
    const Ref<Object> vehicle = GetTrVehicle();
    if (!vehicle || vehicle->Parent() != Ref<Object>(Host())) return;  // the inventory has borrowed it
    const float scale = ScaleOf(EquippedID(VEHICLE));
    if (vehicle->LocalScale().x != scale) vehicle->SetLocalScale(Vector3(scale));
}

// If a weapon slot is selected in the inventory, the other slot's weapon isn't loaded.
bool SelectEquipmentViewer::ShouldLoad(Place weapon) const {
    const Ref<PanelEquip> inventory = PrefabManager::Get<PanelEquip>();
    const EEquipSlot slot = inventory ? inventory->CurrentSlottype() : EEquipSlot::None;
    return !(slot == EEquipSlot::Weapon1 && weapon == WEAPON2) && !(slot == EEquipSlot::Weapon2 && weapon == WEAPON1);
}
