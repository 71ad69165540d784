// The wheel of fortune.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelRoulette : public UIPopupPanel {
public:
    virtual void SetType(bool /*isFree*/) {}  // before it opens
};
