// The weapons that a new arena brings.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

class PanelUnlockBonusPopup : public UIPopupPanel {
public:
    virtual void SetCallBack(std::function<void()> /*onClose*/) {}
};
