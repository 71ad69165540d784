/*
 * Equips the figure place by place in LOAD_ORDER, from the equipment manager or from a given list,
 * and passes NO_ITEM for a slot without an item.
 */
#include "game/battle/display/ingame_result_equipment_viewer.h"

#include <algorithm>

#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/state/equipment_manager.h"

COMPONENT(IngameResultEquipmentViewer, EquipmentFigure)

void IngameResultEquipmentViewer::Initialize() {
    m_isShield = true;
    for (const Place place : LOAD_ORDER) {
        const auto item = EquipmentManager::Instance().GetMyEquipment(SLOTS[size_t(place)]);
        Equip(place, item ? item->ID : NO_ITEM);
    }
}

void IngameResultEquipmentViewer::Initialize(const std::vector<CBattleEquipInfo>& equips) {
    m_isShield = true;
    // An empty list equips nothing at all, not even NO_ITEM, although m_isShield is already set.
    if (equips.empty()) return;
    for (const Place place : LOAD_ORDER) {
        const CBattleEquipInfo* item = QueltoNetworkExtension::Get(equips, SLOTS[size_t(place)]);
        Equip(place, item ? item->ID : NO_ITEM);
    }
}
