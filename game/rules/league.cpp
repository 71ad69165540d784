/*
 * Tries promotion first and relegation second; each needs a neighbouring division in the reference
 * data.
 */
#include "game/rules/league.h"

#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

ELeagueMove LeagueMoveOf(const CRefLeagueDivision& division, int32_t rank, int64_t score) {
    const auto exists = [](int32_t id) { return DataManager::GetRefLeagueDivision(id) != nullptr; };
    if (score > 0 && rank <= division.PromotionRank && exists(division.DivisionID + 1)) return ELeagueMove::Up;
    // A DemotionRank of 0 switches off relegation by rank, so only a score of 0 or less demotes.
    const bool isDemoted = score <= 0 || (division.DemotionRank && rank >= division.DemotionRank);
    return isDemoted && exists(division.DivisionID - 1) ? ELeagueMove::Down : ELeagueMove::Remain;
}
