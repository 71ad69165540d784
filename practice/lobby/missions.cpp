#include "core/random.h"
#include "game/refdata/data_manager.h"
#include "practice/lobby/rules.h"

namespace Practice {
using namespace NORQ::ReferenceTable;

static std::optional<CMissionInfo> Choose(const Account& account) {
    std::vector<const CRefDailyMissionInfo*> open;
    for (const CRefDailyMissionInfo& one : DataManager::DicRefDailyMissionInfo()) {
        const bool isTaken =
            std::ranges::count(account.missions.Missions, EMissionType(one.MissionType), &CMissionInfo::Type);
        if (one.ArenaID <= account.maxArena && !isTaken) open.push_back(&one);
    }
    if (open.empty()) return {};
    const CRefDailyMissionInfo& chosen = *open[size_t(Random::Int(0, int(open.size())))];
    return CMissionInfo{.ID = chosen.ID, .Type = EMissionType(chosen.MissionType), .State = EMissionState::Progress};
}

void RefreshMissions(Account& account, DateTime now) {
    CDailyMissionInfo& daily = account.missions;
    if (daily.NextRefreshTime > now) return;
    daily = {.NextRefreshTime = NextMidnight(now)};
    const auto count = size_t(DataManager::GetRefCommonconfigValueToInt("DailyMissionMaxCount"));
    while (daily.Missions.size() < count) {
        const auto mission = Choose(account);
        if (!mission) return;
        daily.Missions.push_back(*mission);
    }
}

}  // namespace Practice
