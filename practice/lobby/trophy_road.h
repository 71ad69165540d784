// Arenas, offers and rewards that trophies unlock.
#pragma once
#include "practice/account.h"

namespace Practice {

void UnlockArenas(Account& account);               // those for which it has enough trophies
void BeginOffer(Account& account, int32_t arena);  // offers the arena's package for a limited time

}  // namespace Practice
