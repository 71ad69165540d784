// Gold that friends send each other: a tab of the lobby.
#pragma once
#include "game/ui/framework/ui_popup_panel.h"

class PanelGiftbox : public UIPopupPanel {
public:
    Callback<> RefreshSendRequestBadge;  // the page was changed
};
