// Shown if the connection stays interrupted.
#pragma once
#include "game/screens/ui_popup_panel.h"

class PanelUnHappyNetwork : public UIPopupPanel {
public:
    void OnBackButton() override {}
};
