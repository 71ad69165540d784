// Explains the rules of each ranking.
#pragma once
#include "game/lobby/progression/rankings/rank_tab.h"
#include "game/net/protocol/enums.h"
#include "game/screens/ui_popup_panel.h"

// Holds one tab for each of three rankings and two buttons that both close the popup; choosing a
// tab deactivates the other two.
class PanelRankRulePopup : public UIPopupPanel {
public:
    using Button = RankTab;
    Button btnGoldRush, btnLeague, btnGlobal;
    Ref<Object> btnOK, btnClose;
    FIELDS(btnGoldRush, btnLeague, btnGlobal, btnOK, btnClose)

protected:
    void OnWake() override;

private:
    void SelectRankRule(ERankingType rankingType);
};
