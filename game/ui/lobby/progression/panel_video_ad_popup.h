// The ladder of rewards for videos.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

class PanelVideoAdPopup : public UIPopupPanel {
public:
    std::function<void()> onOut;
    virtual void SetPreMoney(double /*gold*/, double /*cash*/) {}  // before the reward
};
