// When the free chest and the one for kills can be had again.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshChests(Account& account, DateTime now);

}  // namespace Practice
