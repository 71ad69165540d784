// What a season's place has brought.
#pragma once
#include "game/net/protocol/enums.h"
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelLeagueRewardPopup : public UIPopupPanel {
public:
    ERankingType rankingType{};
    Next onClose;
};
