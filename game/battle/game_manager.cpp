#include "game/battle/game_manager.h"

#include "game/battle/rider/arm.h"
#include "game/battle/survival_manager.h"
#include "game/battle/vehicle_coin.h"
#include "game/ui/battle/panel_ingame.h"
#include "game/weapons/weapon_system.h"

COMPONENT(GameManager, Component)

void GameManager::GameStart() {}
Ref<PanelIngame> GameManager::PanelIngameUI() { return {}; }
void GameManager::OnAwake() {}
void GameManager::OnStart() {}
void GameManager::OnEnable() {}
void GameManager::OnDisable() {}
void GameManager::OnFrame() {}
