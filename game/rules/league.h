// Promotion and relegation at the end of a league season.
#pragma once
#include <cstdint>

namespace NORQ::ReferenceTable {
struct CRefLeagueDivision;
}

enum class ELeagueMove { Remain, Up, Down };
// Returns whether a player moves up or down at the season's end. Players without points move down at any rank. The top
// division has no promotion, the lowest one no relegation.
ELeagueMove LeagueMoveOf(const NORQ::ReferenceTable::CRefLeagueDivision& division, int32_t rank, int64_t score);
