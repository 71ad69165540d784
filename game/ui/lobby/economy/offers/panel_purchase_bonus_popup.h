// A gift that came with a purchase.
#pragma once
#include <string>

#include "game/net/protocol/enums.h"
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelPurchaseBonusPopup : public UIPopupPanel {
public:
    virtual void Init(EItemType, EGiftType, int32_t /*id*/, int32_t /*amount*/, const std::string& /*descriptionTerm*/,
                      int64_t /*offset*/, Next /*onClose*/) {}
};
