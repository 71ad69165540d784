// The inventory's grids, one for each slot; one of them is seen. Their cells are kept and filled anew.
#pragma once
#include <map>

#include "game/ui/lobby/equipment/ui_outgame_equip_slot.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"

class UIOutgameEquipCategory : public Component {
public:
    struct EquipCategory {
        EEquipSlot slotType{};
        Ref<Object> objRoot;
        Ref<Grid> grid;
        Ref<UIOutgameEquipSlot> Contents;  // the cell that is copied
        FIELDS(slotType, objRoot, grid, Contents)
    };
    std::vector<EquipCategory> m_equipCategory;
    Ref<ScrollView> m_uiScrollview;
    FIELDS(m_equipCategory, m_uiScrollview)

    void Play(EEquipSlot slot, std::vector<CEquipInfo> items, bool isRefresh);  // a refresh stays where it was scrolled
    Ref<UIOutgameEquipSlot> GetCategorySlot(EEquipSlot slot, int32_t id) const;  // none: not shown so far, or not there

protected:
    void OnEnable() override { m_isFirst = true; }

private:
    using Cells = std::vector<Ref<UIOutgameEquipSlot>>;
    bool m_isFirst = true;
    std::map<EEquipSlot, Cells> m_categorySlots;
};
