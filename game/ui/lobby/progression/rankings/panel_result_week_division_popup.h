// The division after a season.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelResultWeekDivisionPopup : public UIPopupPanel {
public:
    Next onClose;
};
