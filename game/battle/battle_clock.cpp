#include "game/battle/battle_clock.h"

void BattleClock::SetEndTime(DateTime) {}
void BattleClock::SyncGameTime() {}
void BattleClock::StepClock(float) {}
