// The day's news.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

// A popup that carries one callback, onOut, for its opener.
class PanelLoginNewsPopup : public UIPopupPanel {
public:
    std::function<void()> onOut;
};
