/*
 * Fills the grid of one equipment slot with sorted items, shows it and hides the other grids. Play
 * keeps the cells in a map by slot, and GetCategorySlot searches that map, so a slot that Play has
 * not filled yields an empty reference.
 */
#include "game/ui/lobby/equipment/ui_outgame_equip_category.h"

#include <algorithm>

#include "game/refdata/data_manager.h"
#include "game/ui/kit/rows.h"

COMPONENT(UIOutgameEquipCategory, Component)

void UIOutgameEquipCategory::Play(EEquipSlot slot, std::vector<CEquipInfo> items, bool isRefresh) {
    // Stable, so items with equal sort keys stay in the order in which they came.
    std::ranges::stable_sort(items, {},
                             [](const CEquipInfo& item) { return DataManager::RefDataListSort(item.Type, item.ID); });
    for (const EquipCategory& category : m_equipCategory) {
        Show(category.objRoot, category.slotType == slot);
        if (category.slotType != slot) continue;
        FillRows(m_categorySlots[slot], category.Contents, category.grid, items.size(),
                 [&](UIOutgameEquipSlot& cell, size_t i) { cell.Init(items[i], {}, true); });
    }
    if (!m_uiScrollview) return;
    if (!isRefresh || m_isFirst)
        m_uiScrollview->ResetPosition();
    else
        m_uiScrollview->RestrictWithinBounds(true);  // the list may have become shorter
    // A plain Play leaves the flag set, so the first refresh after enabling also jumps to the top;
    // later refreshes keep their position.
    if (isRefresh) m_isFirst = false;
}

Ref<UIOutgameEquipSlot> UIOutgameEquipCategory::GetCategorySlot(EEquipSlot slot, int32_t id) const {
    const auto cells = m_categorySlots.find(slot);
    if (cells == m_categorySlots.end()) return {};
    // Inactive cells are passed over, since a kept cell may still hold the ID of an earlier item.
    const auto found = std::ranges::find_if(
        cells->second, [=](const auto& cell) { return cell->_activeSelf() && cell->GetEquipID() == id; });
    return found == cells->second.end() ? Ref<UIOutgameEquipSlot>() : *found;
}
