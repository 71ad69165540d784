// Gives players the arenas, offers and rewards that their trophies unlock.
#pragma once
#include "practice/account.h"

namespace Practice {

void UnlockArenas(Account& account);  // unlocks the arenas for which the player has enough trophies
// Moves trophies above an arena's limit to the next arena. Accounts have them after a change of the tables. Those above
// the last arena's limit are removed: victories would bring no trophies until the player has lost them again.
void MoveExcessTrophies(Account& account);
void BeginOffer(Account& account, int32_t arena);  // offers the arena's package for a limited time

}  // namespace Practice
