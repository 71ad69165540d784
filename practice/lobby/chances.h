// Chances that come back with time: free chest, kill chest and free roulette.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshChances(Account& account, DateTime now);

}  // namespace Practice
