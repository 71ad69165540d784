// The home screen.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelBattle : public UIPopupPanel {
public:
    virtual void PlayPopup(bool /*isFirst*/) {}  // the next step of those that greet the player
};
