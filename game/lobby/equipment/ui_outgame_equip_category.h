// The inventory's grids, one for each slot; one of them is seen. There are only as many cells as the window shows: they
// are filled anew as others come into sight.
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
        Ref<UIOutgameEquipSlot> Contents;  // the cell that is copied
        FIELDS(slotType, objRoot, grid, Contents)
    };
    std::vector<EquipCategory> m_equipCategory;
    Ref<ScrollView> m_uiScrollview;
    FIELDS(m_equipCategory, m_uiScrollview)

    void Play(EEquipSlot slot, std::vector<CEquipInfo> items, bool isRefresh);  // a refresh stays where it was scrolled
    Ref<UIOutgameEquipSlot> GetCategorySlot(EEquipSlot slot, int32_t id) const;  // none: not there, or out of sight

protected:
    void OnWake() override;
    void OnEnable() override { m_isFirst = true; }

private:
    struct Cell {
        Ref<UIOutgameEquipSlot> slot;
        size_t item = 0;  // its place in the list
        bool isOld = true;
    };
    void DropIn();
    void FillWindow();
    void Fill(const EquipCategory& category, std::vector<Cell>& cells);

    bool m_isFirst = true;
    EEquipSlot m_slot{};
    std::vector<CEquipInfo> m_items;  // of the grid that is seen
    std::map<EEquipSlot, std::vector<Cell>> m_categorySlots;
};
