// What trophies open.
#pragma once
#include "practice/account.h"

namespace Practice {

void UnlockArenas(Account& account);               // that its trophies allow
void BeginOffer(Account& account, int32_t arena);  // of the arena's package, for some time

}  // namespace Practice
