// The weapons that a new arena brings.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelUnlockBonusPopup : public UIPopupPanel {
public:
    virtual void SetCallBack(Next /*onClose*/) {}
};
