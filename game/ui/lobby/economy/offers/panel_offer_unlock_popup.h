// The offer that comes with a new arena.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelOfferUnlockPopup : public UIPopupPanel {
public:
    Next onOut;
};
