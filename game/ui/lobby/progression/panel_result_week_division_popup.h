// The division after a season.
#pragma once
#include <functional>

#include "game/ui/framework/ui_popup_panel.h"

class PanelResultWeekDivisionPopup : public UIPopupPanel {
public:
    std::function<void()> onClose;
};
