// The dark over the view of whoever has died.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelDeath : public UIPopupPanel {
public:
    void FadeIn();
    void FadeOut();
};
