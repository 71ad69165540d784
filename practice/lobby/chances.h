// Free chests, kill chests and free roulette spins, which become available again with time.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshChances(Account& account, DateTime now);

}  // namespace Practice
