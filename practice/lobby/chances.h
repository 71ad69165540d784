// Makes free chests, kill chests and free roulette spins available again after some time.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshChances(Account& account, DateTime now);

}  // namespace Practice
