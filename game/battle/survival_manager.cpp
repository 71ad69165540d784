/*
 * Takes one off the number of people at each call and shows the result.
 */
#include "game/battle/survival_manager.h"

#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"

COMPONENT(SurvivalManager, Component)

void SurvivalManager::DeathEnemy() {
    --m_startPeople;
    GameManager::Instance().PanelIngameUI()->SetSurvival(m_startPeople);
}
