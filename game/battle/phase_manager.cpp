#include "game/battle/phase_manager.h"

COMPONENT(PhaseManager, Component)

void PhaseManager::MoveToCombatLine() {}
void PhaseManager::OnAwake() {}
void PhaseManager::OnStart() {}
void PhaseManager::OnEnable() {}
void PhaseManager::OnDisable() {}
