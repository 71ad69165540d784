// Makes free chests and kill chests available again after some time.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshFreeChances(Account& account, DateTime now);

}  // namespace Practice
