// The popup that appears when the connection has been interrupted for some seconds.
#pragma once
#include "game/screens/ui_popup_panel.h"

class PanelUnHappyNetwork : public UIPopupPanel {
public:
    void OnBackButton() override {}
};
