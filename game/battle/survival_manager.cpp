#include "game/battle/survival_manager.h"

COMPONENT(SurvivalManager, Component)

void SurvivalManager::DeathEnemy() {}
