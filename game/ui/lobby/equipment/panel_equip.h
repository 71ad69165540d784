// The inventory: a tab of the lobby.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelEquip : public UIPopupPanel {
public:
    virtual void SetCategoryType(EEquipSlot) {}  // what it shows when it opens
    virtual EEquipSlot CurrentSlottype() const { return EEquipSlot::None; }
};
