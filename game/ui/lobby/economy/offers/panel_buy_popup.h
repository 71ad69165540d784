// What a purchase has brought: one product, or one entry of a package.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelBuyPopup : public UIPopupPanel {
public:
    virtual void Init(int32_t /*productID*/, Next /*onClose*/) {}
    // The offset is what later entries still add to the same currency.
    virtual void Init(EItemType, int32_t /*id*/, int32_t /*amount*/, int64_t /*offset*/, Next /*onClose*/) {}
};
