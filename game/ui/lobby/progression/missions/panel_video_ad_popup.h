// The ladder of rewards for videos.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelVideoAdPopup : public UIPopupPanel {
public:
    Next onOut;
    virtual void SetPreMoney(double /*gold*/, double /*cash*/) {}  // before the reward
};
