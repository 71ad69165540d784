// What is in a chest, and how it can be opened.
#pragma once
#include <functional>

#include "core/datetime.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/common_enums.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelBoxPopup : public UIPopupPanel {
public:
    using Type = CommonDefine::ChestBoxPopupType;
    virtual void SetInfo(DateTime /*openTime*/, int32_t /*chestID*/, uint8_t /*slot*/, EChestType, Type,
                         std::function<void()> /*onUnlock*/) {}
    virtual void SetInfo(int32_t /*chestID*/, uint8_t /*slot*/, EChestType, Type, std::function<void()> /*onUnlock*/) {}
};
