#include "game/battle/survival_manager.h"

#include "game/battle/game_manager.h"
#include "game/ui/battle/panel_ingame.h"

COMPONENT(SurvivalManager, Component)

void SurvivalManager::DeathEnemy() {
    --m_startPeople;
    GameManager::Instance().PanelIngameUI()->SetSurvival(m_startPeople);
}
