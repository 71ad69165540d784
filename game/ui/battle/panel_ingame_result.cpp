/*
 * Accepts the result, the info and the scores, and keeps nothing.
 */
#include "game/ui/battle/panel_ingame_result.h"

COMPONENT(PanelIngameResult, UIPopupPanel)

void PanelIngameResult::SetResultInfo(bool, const CBattlePlayerResultInfo&, const std::map<ETeam, int32_t>&) {}
