// Promotion and relegation at the end of a league season.
#pragma once
#include <cstdint>

namespace NORQ::ReferenceTable {
struct CRefLeagueDivision;
}

enum class ELeagueMove { Remain, Up, Down };
// The move of the player at a rank. Players without points are relegated at any rank. Nobody is promoted from the top
// division or relegated from the lowest one.
ELeagueMove LeagueMoveOf(const NORQ::ReferenceTable::CRefLeagueDivision& division, int32_t rank, int64_t score);
