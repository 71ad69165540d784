// The lobby's menu of five tabs.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelOutgameBottom : public UIPopupPanel {
public:
    virtual void InitButton(int, bool) {}  // selects a tab, and opens its screen when asked to
};
