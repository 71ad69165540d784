// Shown while the connection is being restored.
#pragma once
#include "game/screens/ui_popup_panel.h"

class PanelUnHappyNetwork : public UIPopupPanel {
public:
    void OnBackButton() override {}
};
