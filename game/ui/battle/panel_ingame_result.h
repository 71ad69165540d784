// Who has won, what it has brought, and the way back to the lobby.
#pragma once
#include <map>

#include "game/net/protocol/shared_records.h"
#include "game/ui/framework/ui_popup_panel.h"

class PanelIngameResult : public UIPopupPanel {
public:
    void SetResultInfo(bool isWin, const CBattlePlayerResultInfo& info, const std::map<ETeam, int32_t>& scores);
};
