// IDs of the shop's products in the tables.
#pragma once
#include <cstdint>

inline constexpr int32_t CASH_80 = 1001, CASH_500 = 1002, GOLD_200 = 2001, GOLD_1100 = 2002, SILVER_CHEST = 4001,
                         GOLDEN_CHEST = 4002;
// Packages of money and items. The second one also contains a chest, the third one is offered to players who have
// just reached the first arena.
inline constexpr int32_t STARTER_PACKAGE = 5001, PIT_CREW_PACKAGE = 5002, ARENA_PACKAGE = 5101;
