#include "game/battle/back_ground_manager.h"

COMPONENT(BackGroundManager, Component)

Routine BackGroundManager::CreateGround(int) { co_return; }
void BackGroundManager::CreateBGM() {}
void BackGroundManager::SetSpeed(float) {}
void BackGroundManager::SetSuperPowerBGM(bool) {}
