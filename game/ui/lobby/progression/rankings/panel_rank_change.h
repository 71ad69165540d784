// The player's new place after a battle.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelRankChange : public UIPopupPanel {
public:
    ERankingType rankingType{};
    Next onClose;
};
