// What a match is played for: the server pays it, and screens show it.
#pragma once
#include "game/refdata/arena_rows.h"
#include "game/rules/amounts.h"

// The losers' fees go to the winners: each gets his own back, and one more.
inline int32_t WinnersShare(const NORQ::ReferenceTable::CRefArena& arena) { return 2 * arena.EntryFee; }
// The coins of a victory: that share, and what the arena adds by chance.
Amounts PrizeOf(const NORQ::ReferenceTable::CRefArena& arena);

// The change of the player's trophies after a battle. They stay between 0 and the arena's limit.
int32_t TrophiesFor(const NORQ::ReferenceTable::CRefArena& arena, int32_t trophies, bool isWon);
