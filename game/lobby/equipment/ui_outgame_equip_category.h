// The inventory's grids, one for each slot, of which one is visible. Each has only as many cells as the window shows,
// and refills them while the player scrolls.
#pragma once
#include <map>

#include "game/lobby/equipment/ui_outgame_equip_slot.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

class UIOutgameEquipCategory : public Component {
public:
    struct EquipCategory {
        EEquipSlot slotType{};
        Ref<Object> objRoot;  // its widget grows to the size of the whole grid
        Ref<Grid> grid;
        Ref<UIOutgameEquipSlot> Contents;  // the cell that the others are copied from
        FIELDS(slotType, objRoot, grid, Contents)
    };
    std::vector<EquipCategory> m_equipCategory;
    Ref<ScrollView> m_uiScrollview;
    FIELDS(m_equipCategory, m_uiScrollview)

    void Play(EEquipSlot slot, std::vector<CEquipInfo> items, bool isRefresh);   // isRefresh: keeps the scroll position
    Ref<UIOutgameEquipSlot> GetCategorySlot(EEquipSlot slot, int32_t id) const;  // null if no cell has the item

protected:
    void OnWake() override;
    void OnEnable() override { m_isFirst = true; }

private:
    struct Cell {
        Ref<UIOutgameEquipSlot> slot;
        size_t itemIndex = 0;  // index in m_items
        bool isOutdated = true;
    };
    void FillVisibleCells();
    void FillCells(const EquipCategory& category, std::vector<Cell>& cells);

    bool m_isFirst = true;
    EEquipSlot m_slot{};
    std::vector<CEquipInfo> m_items;  // the visible grid's items
    std::map<EEquipSlot, std::vector<Cell>> m_categorySlots;
};
