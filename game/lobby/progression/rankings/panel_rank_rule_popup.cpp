#include "game/lobby/progression/rankings/panel_rank_rule_popup.h"

#include "ui/touch_area.h"

COMPONENT(PanelRankRulePopup, UIPopupPanel)

void PanelRankRulePopup::OnWake() {
    for (const Ref<Object>& button : {btnOK, btnClose}) Clicked(button).Set(this, [this] { Out(); });
    for (const auto& [tab, kind] : {std::pair(&btnGoldRush, ERankingType::GoldRush),
                                    {&btnLeague, ERankingType::League},
                                    {&btnGlobal, ERankingType::Global}})
        Clicked(tab->ButtonObject).Set(this, [this, kind = kind] { SelectRankRule(kind); });
}

void PanelRankRulePopup::SelectRankRule(ERankingType kind) {
    btnGoldRush.Active(kind == ERankingType::GoldRush);
    btnLeague.Active(kind == ERankingType::League);
    btnGlobal.Active(kind == ERankingType::Global);
}
