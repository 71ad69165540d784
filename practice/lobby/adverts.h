// Rewards for watching adverts.
#pragma once
#include "practice/account.h"

namespace Practice {

void RefreshVideoRewards(Account& account, DateTime now);

}  // namespace Practice
