// Chooses players' daily missions and counts their progress.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshMissions(Account& account, DateTime now);
void AdvanceMissions(Account& account, EMissionType type, int32_t count, int32_t item = 0);

}  // namespace Practice
