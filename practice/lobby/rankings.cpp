#include "game/refdata/data_manager.h"
#include "practice/lobby/operations.h"
#include "practice/lobby/rules.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

static double SecondsOf(const CRefRankingSeason& season) {
    static constexpr double UNITS[] = {0, 60, 3600, 86400, 30 * 86400};
    return UNITS[std::clamp(season.RepeatType, 0, 4)] * season.RepeatDuration;
}

std::vector<CRankingSeasonInfo> SeasonsAt(DateTime now) {
    std::vector<CRankingSeasonInfo> all;
    for (const auto& [name, rows] : CReferenceManager::Instance().GetRefRankingSeasons())
        for (const CRefRankingSeason& row : rows) {
            const double length = SecondsOf(row);
            if (length <= 0 || now < row.FirstSeasonTime) continue;
            const auto passed = int32_t((now - row.FirstSeasonTime).TotalSeconds() / length);
            const DateTime start = row.FirstSeasonTime + Span::OfSeconds(passed * length);
            all.push_back({ERankingType(row.SubType), passed + 1, start, start + Span::OfSeconds(length),
                           ERankingSeasonState::Running});
        }
    return all;
}

CPData_SearchRankingRecordAck SearchRankingRecord(Player& player, const CPData_SearchRankingRecordReq& request) {
    const Account& account = player.account;
    CSearchRankingRecordInfo found{.RankingType = request.RankingType, .DivisionID = account.division, .LeagueID = 1};
    found.RankingRecordInfos.push_back({.Rank = 1, .PID = account.PID, .CountryCode = account.country});
    return {.SearchRankingRecordInfo = found};
}

}  // namespace Practice
