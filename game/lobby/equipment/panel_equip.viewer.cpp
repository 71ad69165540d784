// PanelEquip: shows the selected slot in 3D, either an item or the vehicle with its rider, borrowed from the lobby.
#include "game/lobby/equipment/panel_equip.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/foundation/utility_objects.h"
#include "game/lobby/equipment/select_equipment_viewer.h"
#include "game/managers/state/equipment_manager.h"

void PanelEquip::Change3DViewer() {
    const bool isSlotSelected = m_currentSlotType >= EEquipSlot::Weapon1 && m_currentSlotType <= EEquipSlot::Consumable;
    Show(m_textureEquip, isSlotSelected);
    Show(m_textureCar, !isSlotSelected);
    if (!isSlotSelected) return;
    const bool hasViewer = m_equip3dViewer && CellOf(m_currentSlotType);
    if (m_currentSlotType == EEquipSlot::Vehicle) {
        if (hasViewer) ShowVehicle();
        return;
    }
    ReturnVehicle();
    const auto equippedItem = EquipmentManager::Instance().GetMyEquipment(m_currentSlotType);
    if (hasViewer) m_equip3dViewer->Play(equippedItem ? equippedItem->ID : 0);  // an empty slot empties the stage
}

void PanelEquip::ShowVehicle() {
    ReturnVehicle();
    if (const auto equippedVehicle = EquipmentManager::Instance().GetMyEquipment(EEquipSlot::Vehicle))
        goPos = m_equip3dViewer->Play(equippedVehicle->ID, Equip3DViewer::ONLY_STAGE);
    if (!goPos || !m_figure) return;
    BorrowVehicle(m_figure->GetTrVehicle());
    // The first vehicle may be a placeholder. The callback also borrows the vehicle that replaces it.
    m_figure->actionChagneVehicle = [this](Ref<Object> vehicle) { BorrowVehicle(vehicle); };
}

void PanelEquip::BorrowVehicle(Ref<Object> vehicle) {
    if (!vehicle || !goPos) return;
    m_vehicleTrans = vehicle;
    ChangeVehicleParent(goPos);
    if (m_figure) m_figure->PlayCharAnimation();
}

void PanelEquip::ReturnVehicle() {
    if (!m_figure) return;
    m_figure->actionChagneVehicle = {};
    if (!m_vehicleTrans) return;
    ChangeVehicleParent(m_figure->Host());
    m_vehicleTrans = {};
    m_figure->PlayCharAnimation();
}

void PanelEquip::ChangeVehicleParent(const Ref<Object>& parent) {
    m_vehicleTrans->SetParent(parent, Keep::Local);
    Utility::Reset(m_vehicleTrans);
    if (const Ref<VehicleObject> vehicle = m_vehicleTrans->Get<VehicleObject>()) {
        vehicle->PlayOutgameIdle();
        vehicle->RepositionOutgame({});
    }
}
