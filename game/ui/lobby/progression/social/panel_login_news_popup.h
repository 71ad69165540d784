// The day's news.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

// A popup that carries one Next, onOut, for its opener.
class PanelLoginNewsPopup : public UIPopupPanel {
public:
    Next onOut;
};
