/*
 * Activates the tab of the ranking that the player picks, and closes on either button.
 */
#include "game/lobby/progression/rankings/panel_rank_rule_popup.h"

#include "ui/touch_area.h"

COMPONENT(PanelRankRulePopup, UIPopupPanel)

void PanelRankRulePopup::OnWake() {
    for (const Ref<Object>& button : {btnOK, btnClose}) Clicked(button).Set(this, [this] { Out(); });
    // The list holds pointers so that the handlers are set on the panel's own tabs, not on copies.
    for (const auto& [tab, rankingType] : {std::pair(&btnGoldRush, ERankingType::GoldRush),
                                           {&btnLeague, ERankingType::League},
                                           {&btnGlobal, ERankingType::Global}})
        Clicked(tab->ButtonObject).Set(this, [this, rankingType = rankingType] { SelectRankRule(rankingType); });
}

// Sets all three tabs on each call, so the previous one is switched off.
void PanelRankRulePopup::SelectRankRule(ERankingType rankingType) {
    btnGoldRush.Active(rankingType == ERankingType::GoldRush);
    btnLeague.Active(rankingType == ERankingType::League);
    btnGlobal.Active(rankingType == ERankingType::Global);
}
