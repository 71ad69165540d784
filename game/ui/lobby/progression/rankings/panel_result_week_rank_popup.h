// How a season ended.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

// A result popup that carries the ranking it concerns and a Next for closing.
class PanelResultWeekRankPopup : public UIPopupPanel {
public:
    ERankingType rankingType{};
    Next onClose;
};
