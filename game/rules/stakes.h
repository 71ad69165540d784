// Rewards of a match, as paid by the server and shown on screens.
#pragma once
#include "game/refdata/arena_rows.h"
#include "game/rules/amounts.h"

// The losers' fees go to the winners: each gets back the entry fee, plus that of one loser.
inline int32_t FeesPerWinner(const NORQ::ReferenceTable::CRefArena& arena) { return 2 * arena.EntryFee; }
// The gold for a victory: FeesPerWinner plus the arena's random reward.
AmountRange PrizeOf(const NORQ::ReferenceTable::CRefArena& arena);

// The change of the player's trophies after a battle. They neither fall below 0 nor rise above the arena's limit.
int32_t TrophyChange(const NORQ::ReferenceTable::CRefArena& arena, int32_t trophies, bool isWon);
