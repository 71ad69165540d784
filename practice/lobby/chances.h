// What comes back with time: the free chest, the one for kills, and the free turn of the wheel.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshChances(Account& account, DateTime now);

}  // namespace Practice
