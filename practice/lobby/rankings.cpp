#include "practice/lobby/rankings.h"

#include <algorithm>

#include "core/text.h"
#include "game/rules/league.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/friends.h"
#include "practice/lobby/gifts.h"
#include "practice/lobby/goods.h"
#include "practice/lobby/operations.h"

namespace Practice {

static double SeasonSeconds(const CRefRankingSeason& season) {
    static constexpr double UNIT_SECONDS[] = {0, 60, 3600, 86400, 30 * 86400};
    return UNIT_SECONDS[std::clamp(season.RepeatType, 0, 4)] * season.RepeatDuration;
}

std::vector<CRankingSeasonInfo> SeasonsAt(DateTime now) {
    std::vector<CRankingSeasonInfo> seasons;
    for (const auto& group : CReferenceManager::Instance().GetRefRankingSeasons())
        for (const CRefRankingSeason& row : group.rows) {
            const double seasonSeconds = SeasonSeconds(row);
            if (seasonSeconds <= 0 || now < row.FirstSeasonTime) continue;
            const auto finishedSeasons = int32_t((now - row.FirstSeasonTime).TotalSeconds() / seasonSeconds);
            const DateTime start = After(row.FirstSeasonTime, finishedSeasons * seasonSeconds);
            seasons.push_back({ERankingType(row.SubType), finishedSeasons + 1, start, After(start, seasonSeconds),
                               ERankingSeasonState::Running});
        }
    return seasons;
}

Season& SeasonOf(Account& account, ERankingType type) {
    const auto found = std::ranges::find(account.seasons, type, &Season::type);
    return found == account.seasons.end() ? account.seasons.emplace_back(Season{type}) : *found;
}

// -- ranking lists

static constexpr size_t LEAGUE_SEATS = 25;   // bots fill a league up to this size; other rankings contain all bots
static constexpr int32_t LISTED_RANKS = 50;  // lower ranks are only listed next to the player's own

// A bot's score when the share `elapsedShare` of the season is over. A few bots play often, most play rarely. In the
// gold rush, a player with ten matches a day in the last arena takes about the eighth place.
static int64_t BotScore(int64_t pid, ERankingType type, int32_t season, double elapsedShare, int32_t division) {
    const int32_t topic = season * 10 + int32_t(type), effort = TraitOf(pid, topic, 100);
    const double fullScore =
        type == ERankingType::League ? effort * effort * division / 25.0 : effort * effort * effort / 125.0;
    return int64_t(fullScore * elapsedShare);
}

// Players who have been away since a change of the tables may have more trophies than the arenas allow.
static int32_t WorldScoreOf(const Account& player) {
    int32_t limit = 0;
    for (const CRefArena& arena : DataManager::DicRefArena()) limit += arena.MaxTrophy;
    return std::min(player.Totals().Trophy, limit);
}

// Returns the player's score in `season`, even if that season has already ended for the player. Returns 0 if the player
// has won nothing in that season, or was in another division of the league than `viewer`.
static int64_t ScoreOf(const Account& player, const Account& viewer, const Season& season) {
    if (season.type == ERankingType::Global) return WorldScoreOf(player);
    const auto findSeason = [&](const std::vector<Season>& seasons) {
        return std::ranges::find_if(
            seasons, [&](const Season& entry) { return entry.type == season.type && entry.number == season.number; });
    };
    const auto runningSeason = findSeason(player.seasons), endedSeason = findSeason(player.endedSeasons);
    const bool isRunning = runningSeason != player.seasons.end();
    if (!isRunning && endedSeason == player.endedSeasons.end()) return 0;
    const int32_t division = isRunning ? player.division : endedSeason->division;
    if (season.type == ERankingType::League && division != viewer.division) return 0;
    return isRunning ? runningSeason->score : endedSeason->score;
}

struct Place {
    int64_t pid, score;
};

static CRankingRecordInfo RecordOf(const Place& place, int32_t rank, const Account& viewer, const Accounts* accounts) {
    CRankingRecordInfo record{.Rank = rank, .PID = place.pid, .Score = place.score};
    if (IsBot(place.pid)) {
        const CRefAIProfile& bot = *DataManager::GetRefAIProfile(int32_t(place.pid));
        record.CountryCode = Upper(bot.CountryCode);
        record.FacebookFirstName = bot.Name;
    } else {
        const Account& player = place.pid == viewer.PID ? viewer : *accounts->Find(place.pid);
        record.CountryCode = player.country;
        record.FacebookUserID = SocialIDFor(viewer, player);
        record.FacebookFirstName = ShownName(player);
    }
    return record;
}

static std::vector<CRankingRecordInfo> Rank(const Account& account, const Season& season, double elapsedShare,
                                            const Accounts* accounts) {
    std::vector<Place> places{{account.PID, season.score}};
    if (accounts)
        for (const auto& [pid, player] : accounts->All())
            if (const int64_t score = ScoreOf(player, account, season); score > 0 && pid != account.PID)
                places.push_back({pid, score});
    std::ranges::sort(places, {}, &Place::pid);  // all players see the same order of equal scores
    const bool isLeague = season.type == ERankingType::League;
    for (const CRefAIProfile& bot : DataManager::DicRefAIProfile()) {
        if (isLeague && places.size() >= LEAGUE_SEATS) break;
        places.push_back({bot.ID, season.type == ERankingType::Global
                                      ? BotTrophies(bot.ID)
                                      : BotScore(bot.ID, season.type, season.number, elapsedShare, account.division)});
    }
    std::ranges::stable_sort(places, std::greater(), &Place::score);
    const auto ownRank = int32_t(std::ranges::find(places, account.PID, &Place::pid) - places.begin()) + 1;
    std::vector<CRankingRecordInfo> records;  // only of listed places, because a server may have thousands of players
    for (int32_t rank = 1; rank <= int32_t(places.size()); ++rank)
        if (rank <= LISTED_RANKS || std::abs(rank - ownRank) <= 2)
            records.push_back(RecordOf(places[size_t(rank) - 1], rank, account, accounts));
    return records;
}

CSearchRankingRecordInfo RankingOf(Account& account, ERankingType type, const Accounts* accounts) {
    CSearchRankingRecordInfo ranking{.RankingType = type, .DivisionID = account.division, .LeagueID = 1};
    Season season{type, 0, WorldScoreOf(account)};
    double elapsedShare = 1;
    const DateTime now = DateTime::SteadyNow();
    for (const CRankingSeasonInfo& runningSeason : SeasonsAt(now)) {
        if (runningSeason.RankingType != type) continue;
        season = SeasonOf(account, type);
        elapsedShare = (now - runningSeason.StartTime).TotalSeconds() /
                       (runningSeason.EndTime - runningSeason.StartTime).TotalSeconds();
    }
    ranking.RankingRecordInfos = Rank(account, season, elapsedShare, accounts);
    return ranking;
}

CPData_SearchRankingRecordAck SearchRankingRecord(Player& player, const CPData_SearchRankingRecordReq& request) {
    const ERankingType type = request.RankingType;
    if (type <= ERankingType::None || type >= ERankingType::Max)
        return Refusal{EErrorCode::RANKING_NOT_EXIST_RANKING_SEASON};
    const auto seasons = SeasonsAt(DateTime::SteadyNow());
    if (type != ERankingType::Global && !std::ranges::count(seasons, type, &CRankingSeasonInfo::RankingType))
        return Refusal{EErrorCode::RANKING_SEASON_IS_NOT_RUNNING};
    if (type != ERankingType::Global && SeasonOf(player.account, type).score == 0)  // no points, no reward
        return {.ErrorCode = EErrorCode::RANKING_NOT_REGISTER_PLAYER_LEAGUE_INFO,
                .SearchRankingRecordInfo = CSearchRankingRecordInfo{
                    .RankingType = type, .DivisionID = player.account.division, .LeagueID = 1}};
    return {.SearchRankingRecordInfo = RankingOf(player.account, type, &player.lobby.accounts)};
}

// -- the end of a season

static constexpr size_t MAX_ENDED_SEASONS = 20;  // about a month of gold-rush and league seasons
// A gold rush ends every second day. Its prize already comes with the player's place, so only the first players also
// see the list. The others would have to close one more window before they can play.
static constexpr int32_t LISTED_GOLD_RUSH_WINNERS = 3;

static void AddReward(Account& account, ERankingType type, int32_t rank, int32_t itemType, int32_t itemID) {
    const std::string comments = Format("{0},{1},{2}", account.division, rank, NameOf(type));
    if (EItemType(itemType) == EItemType::Chest)
        AddGift(account, EGiftType::Ranking, EItemType::Chest, ChestFor(itemID, account.maxArena), 1, comments);
    else
        AddGift(account, EGiftType::Ranking, EItemType(itemType), 0, itemID, comments);
}

// The window with the result only has room for seven places, and doesn't scroll to the player's own. It gets the first
// three places, and all from two places above the player on.
static void RemovePlacesAbove(std::vector<CRankingRecordInfo>& records, int32_t ownRank) {
    std::erase_if(records,
                  [&](const CRankingRecordInfo& record) { return record.Rank > 3 && record.Rank < ownRank - 2; });
}

static void EndSeason(Account& account, const Season& season, const Accounts* accounts) {
    SeasonResult result{.type = season.type, .before = account.division, .records = Rank(account, season, 1, accounts)};
    const int32_t rank = std::ranges::find(result.records, account.PID, &CRankingRecordInfo::PID)->Rank;
    const bool hasPlayed = season.score > 0;
    if (season.type == ERankingType::League) {
        const auto* reward = DataManager::GetRefLeagueDivisionReward(account.division, rank);
        if (reward && hasPlayed) AddReward(account, season.type, rank, reward->RewardItemType, reward->RewardItemID);
        if (const CRefLeagueDivision* division = DataManager::GetRefLeagueDivision(account.division)) {
            const ELeagueMove move = LeagueMoveOf(*division, rank, season.score);
            account.division += int(move == ELeagueMove::Up) - int(move == ELeagueMove::Down);
        }
    } else if (const auto* reward = DataManager::GetRefGoldRushReward(rank); reward && rank <= reward->EndRank) {
        AddReward(account, season.type, rank, reward->RewardItemType, reward->RewardItemID);
    }
    result.after = account.division;
    RemovePlacesAbove(result.records, rank);
    if (season.type != ERankingType::GoldRush || rank <= LISTED_GOLD_RUSH_WINNERS)
        account.seasonResults.push_back(result);
}

void RefreshSeasons(Account& account, DateTime now, const Accounts* accounts) {
    const auto lastDivision = int32_t(DataManager::DicRefLeagueDivision().size());
    account.division = std::min(account.division, lastDivision);  // the tables may have had more divisions before
    for (const CRankingSeasonInfo& runningSeason : SeasonsAt(now)) {
        Season& season = SeasonOf(account, runningSeason.RankingType);
        season.number = std::min(season.number, runningSeason.SeasonNum);  // too high if the clock was ahead
        if (season.number == runningSeason.SeasonNum) continue;
        const Season oldSeason = std::exchange(season, Season{runningSeason.RankingType, runningSeason.SeasonNum, 0});
        const bool canBeDemoted =
            oldSeason.type == ERankingType::League && account.division > 1;  // even without playing
        if (!oldSeason.number) continue;
        auto& endedSeasons = account.endedSeasons;
        endedSeasons.push_back({oldSeason.type, oldSeason.number, oldSeason.score, account.division});
        if (endedSeasons.size() > MAX_ENDED_SEASONS) endedSeasons.erase(endedSeasons.begin());
        if (oldSeason.score > 0 || canBeDemoted) EndSeason(account, oldSeason, accounts);
    }
}

// -- other players' profiles

CPData_AnotherPlayerProfileAck AnotherPlayerProfile(Player& player, const CPData_AnotherPlayerProfileReq& request) {
    if (IsBot(request.PlayerPID)) return {.PlayerProfileInfo = BotProfile(request.PlayerPID, player.account)};
    const Account* other = player.lobby.accounts.Find(request.PlayerPID);
    if (!other) return Refusal{EErrorCode::NOT_EXIST_PLAYER_INFO};
    const CArenaRecordInfo totals = other->Totals();
    CAnotherPlayerProfileInfo profile{.PlayerPID = other->PID,
                                      .FacebookUserID = SocialIDFor(player.account, *other),
                                      .FacebookFirstName = ShownName(*other),
                                      .CountryCode = other->country,
                                      .TrophyCnt = totals.Trophy,
                                      .PlayCnt = totals.PlayCnt,
                                      .WinningGold = totals.WinningGold,
                                      .WinCnt = totals.WinCnt,
                                      .BestStreakWinCnt = other->bestStreak,
                                      .StreakWinCnt = other->streak,
                                      .KillCnt = totals.KillCnt,
                                      .HeadShotCnt = totals.HeadShotCnt,
                                      .DeadCnt = totals.DeadCnt};
    const bool hidesEquips = std::ranges::any_of(other->config, [](const CConfigInfo& info) {
        return info.ConfigKey == EPlayerConfig::DisableViewEquip && info.ConfigValue;
    });
    if (!hidesEquips) profile.EquipInfos = other->equips;
    return {.PlayerProfileInfo = profile};
}

}  // namespace Practice
