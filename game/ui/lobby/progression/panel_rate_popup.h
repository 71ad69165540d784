// Asks for a rating in the store.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

class PanelRatePopup : public UIPopupPanel {
public:
    virtual void SetCallBack(std::function<void()> /*onOut*/) {}
};
