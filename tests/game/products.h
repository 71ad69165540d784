// What the shop sells, by its numbers in the tables.
#pragma once
#include <cstdint>

inline constexpr int32_t CASH_80 = 1001, CASH_500 = 1002, GOLD_200 = 2001, SILVER_CHEST = 4001, GOLDEN_CHEST = 4002;
// Of cash, gold and items; the second one with a chest, the third one for those who have just come into the first
// arena.
inline constexpr int32_t STARTER_PACKAGE = 5001, PIT_CREW_PACKAGE = 5002, ARENA_PACKAGE = 5101;
