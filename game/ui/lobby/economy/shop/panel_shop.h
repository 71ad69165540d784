// The shop, as far as other screens lead there.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelShop : public UIPopupPanel {
public:
    virtual void OnSelectTap(EShopType) {}  // scrolls to a section
    virtual void Refresh(EShopType) {}      // fills a section anew
};
