// Gives players the arenas, offers and rewards that their trophies unlock.
#pragma once
#include "practice/account.h"

namespace Practice {

void UnlockArenas(Account& account);  // unlocks the arenas for which the player has enough trophies
// Moves trophies above an arena's limit to the next unlocked arena. Accounts have them after a change of the tables.
void MoveExcessTrophies(Account& account);
void BeginOffer(Account& account, int32_t arena);  // offers the arena's package for a limited time

}  // namespace Practice
