// How a season ended.
#pragma once
#include <functional>

#include "game/net/protocol/enums.h"
#include "game/ui/framework/ui_popup_panel.h"

// A result popup that carries the ranking it concerns and an onClose callback.
class PanelResultWeekRankPopup : public UIPopupPanel {
public:
    ERankingType rankingType{};
    std::function<void()> onClose;
};
