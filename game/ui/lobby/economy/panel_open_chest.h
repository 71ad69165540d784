// A chest opens, and shows what was in it.
#pragma once
#include <functional>

#include "game/net/protocol/shared_records.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelOpenChest : public UIPopupPanel {
public:
    virtual void SetInfo(const CChestRewardInfo&, uint8_t /*slot*/, EChestType, std::function<void()> /*onEnd*/) {}
};
