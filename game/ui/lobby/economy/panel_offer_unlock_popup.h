// The offer that comes with a new arena.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

class PanelOfferUnlockPopup : public UIPopupPanel {
public:
    std::function<void()> onOut;
};
