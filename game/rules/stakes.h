// What a match is played for.
#pragma once
#include "game/refdata/arena_rows.h"

// The losers' fees go to the winners: each gets his own back, and one more. What the arena adds is drawn at the end.
inline int32_t WinnersShare(const NORQ::ReferenceTable::CRefArena& arena) { return 2 * arena.EntryFee; }
