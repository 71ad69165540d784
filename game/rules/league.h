// Who rises and who falls when a season of the league ends.
#pragma once
#include <cstdint>

namespace NORQ::ReferenceTable {
struct CRefLeagueDivision;
}

enum class ELeagueMove { Remain, Up, Down };
// Of whoever holds that rank now. The top division leads nowhere, and nobody falls out of the lowest one; who has no
// points falls, whatever his rank.
ELeagueMove LeagueMoveOf(const NORQ::ReferenceTable::CRefLeagueDivision& division, int32_t rank, int64_t score);
