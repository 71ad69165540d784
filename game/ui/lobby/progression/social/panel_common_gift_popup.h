// A gift that has been received.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelCommonGiftPopup : public UIPopupPanel {
public:
    virtual void Init(EItemType, EGiftType, int32_t /*id*/, int32_t /*amount*/, int64_t /*offset*/, Next /*onClose*/) {}
    virtual void Init(int32_t /*productID*/, EGiftType, EItemType, Next /*onClose*/) {}
};
