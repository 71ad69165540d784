// Simulates the first evening and the first eight weeks of players who aim well or badly: how often they win, how soon
// their matches are decided, when the arenas open, and whether victories and the trophy road still give them anything
// new.
#include <array>
#include <map>

#include "bench/figure.h"
#include "io/settings.h"
#include "practice/lobby/goods.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_career.h"

namespace {
using namespace Practice;

constexpr double BEGINNER = 0.25;  // share of shots that hit
constexpr double EARLY_SECONDS = 45;
constexpr int ONE_SIDED_LEAD = 4;  // kills

struct Evening {  // averages, in percent except for the chests
    double firstVictories = 0, victories = 0, earlyDecisions = 0, oneSidedMatches = 0, chests = 0;
};

// The shares are added up as percentages, so no division is needed at the end. Each of the 200 *
// 10 = 2,000 matches weighs 0.05 percent, and each of the 200 first matches 0.5 percent.
Evening PlayFirstEvenings(double hitRate) {
    constexpr int PLAYERS = 200, MATCHES = 10;
    constexpr double PERCENT = 100.0 / (PLAYERS * MATCHES);
    Evening evening;
    for (int player = 0; player < PLAYERS; ++player) {
        SimulatedCareer career(hitRate);
        for (int match = 0; match < MATCHES; ++match) {
            career.VisitLobby();
            career.PlayMatch();
            const SimulatedPlayer::Match& result = career.latestMatch;
            if (match == 0 && result.isWon) evening.firstVictories += 100.0 / PLAYERS;
            if (result.isWon) evening.victories += PERCENT;
            if (result.openSeconds < EARLY_SECONDS) evening.earlyDecisions += PERCENT;
            if (result.lead >= ONE_SIDED_LEAD) evening.oneSidedMatches += PERCENT;
        }
        // One more visit after the last match, so that chests which can be opened by then are
        // counted too. The count is read once for each player, after this visit.
        career.VisitLobby();
        evening.chests += 1.0 * career.openedChests / PLAYERS;
    }
    return evening;
}

struct Week {
    int matches = 0, victories = 0, victoriesWithoutTrophies = 0;
    int roadItems = 0, ownedRoadItems = 0;  // equipment on the trophy road; already owned when it was reached
};

// Adds to the week instead of filling it anew, so that several players can share one Week. The
// career goes on from where the last call left it.
void PlayWeek(SimulatedCareer& career, Week& week) {  // an hour a day, in three sittings
    constexpr int MATCHES = 84, MATCHES_PER_SITTING = 4, MATCHES_PER_DAY = 12;
    const Account& account = career.account;
    for (int match = 1; match <= MATCHES; ++match) {
        career.VisitLobby();
        // Both values must be copied before the match, because account is a reference to the
        // career's own account, which PlayMatch changes.
        const int oldTrophies = account.Totals().Trophy, oldWonTrophies = account.wonTrophies;
        career.PlayMatch();
        ++week.matches;
        week.victories += career.latestMatch.isWon;
        // Counts a victory after which the total of trophies is no higher than before.
        week.victoriesWithoutTrophies += career.latestMatch.isWon && account.Totals().Trophy <= oldTrophies;
        for (const CRefTrophyCollect& step : CReferenceManager::Instance().GetRefTrophyCollects()) {
            // Keeps the steps that this match reached: above the old count, up to and including
            // the new one. If the count goes from 90 to 120, steps at 100 and 120 pass, but one at
            // 90 was already counted after an earlier match.
            if (step.Trophycount <= oldWonTrophies || step.Trophycount > account.wonTrophies) continue;
            // Stackable items are left out, since a further one is of use even to an owner.
            if (step.Itemtype != int(EItemType::Equip) || IsStackable(step.ItemID)) continue;
            ++week.roadItems;
            // Looks at the equipment before the next visit to the lobby, so an item that is only
            // obtained there can't pass as already owned.
            week.ownedRoadItems += std::ranges::count(account.equips, step.ItemID, &CEquipInfo::ID) > 0;
        }
        // Matches 4 and 8 of a day are followed by 3 hours of rest and match 12 by 15 hours. That
        // makes 21 hours of rest a day, and 84 matches are seven such days.
        if (match % MATCHES_PER_SITTING == 0) career.Rest((match % MATCHES_PER_DAY ? 3 : 15) * 3600);
    }
}

// Each element of the result is a sum over all six players, so a week holds 6 * 84 = 504 matches.
std::array<Week, 8> PlayFirstWeeks(double hitRate) {
    constexpr int PLAYERS = 6;
    std::array<Week, 8> weeks{};
    std::map<int32_t, std::pair<int, int>> openings;  // by arena: players, and the sum of their matches until then
    for (int player = 0; player < PLAYERS; ++player) {
        SimulatedCareer career(hitRate);
        // The same career passes through all eight weeks in order, so later weeks build on the
        // progress of earlier ones.
        for (Week& week : weeks) PlayWeek(career, week);
        for (const auto& [arena, matches] : career.matchesUntilArena) {
            ++openings[arena].first;
            openings[arena].second += matches;
        }
    }
    // The mean covers only the players who got to the arena: if 4 of 6 did, after 500 matches in
    // total, it prints 125. An arena has an entry only if somebody reached it, so the divisor is
    // at least one.
    for (const auto& [arena, opening] : openings)
        if (DataManager::GetRefArena(arena)->UnlockTrophy)
            std::printf("# %.0f%% hits: arena %d opens for %d of %d players, after %d matches\n", hitRate * 100, arena,
                        opening.first, PLAYERS, opening.second / opening.first);
    return weeks;
}

}  // namespace

int main() {
    Settings::Use("settings/practice.json");
    // The tables must be in place before the first career starts, since the simulations and the
    // loops above read them.
    UseTables(GameTables());
    Evening beginners;
    std::puts("# first evening: shots that hit, first match won, all matches won, decided early, one-sided, chests");
    for (const double hitRate : {0.1, BEGINNER, 0.33, 0.4, 0.5, 0.67}) {
        const Evening evening = PlayFirstEvenings(hitRate);
        // The exact comparison of doubles works because the list contains the constant itself.
        // Without BEGINNER in the list, the reports at the end would use an Evening of zeros.
        if (hitRate == BEGINNER) beginners = evening;
        std::printf("# %3.0f%% %4.0f%% %3.0f%% %3.0f%% %3.0f%% %5.1f\n", hitRate * 100, evening.firstVictories,
                    evening.victories, evening.earlyDecisions, evening.oneSidedMatches, evening.chests);
    }
    Week total;
    for (const double hitRate : {BEGINNER, 0.5, 0.67}) {
        const auto weeks = PlayFirstWeeks(hitRate);
        std::printf("# %.0f%% hits: week, matches won, victories without trophies, items of the road, already owned\n",
                    hitRate * 100);
        int number = 0;
        for (const Week& week : weeks) {
            // Whole-number percentages, rounded down. The second is a share of the victories, not
            // of the matches, and max keeps a week without victories from dividing by zero.
            std::printf("# %d %3d%% %3d%% %3d %3d\n", ++number, 100 * week.victories / week.matches,
                        100 * week.victoriesWithoutTrophies / std::max(1, week.victories), week.roadItems,
                        week.ownedRoadItems);
            // Sums over all weeks and all three hit rates, so the last two reports weigh each
            // victory and each item equally, whoever got it.
            total.victories += week.victories;
            total.victoriesWithoutTrophies += week.victoriesWithoutTrophies;
            total.roadItems += week.roadItems;
            total.ownedRoadItems += week.ownedRoadItems;
        }
    }
    Bench::Report("first matches that beginners lose, percent", 100 - beginners.firstVictories, 5);
    Bench::Report("matches that beginners lose on their first evening, percent", 100 - beginners.victories, 45);
    Bench::Report("matches of beginners that are decided in 45 seconds, percent", beginners.earlyDecisions, 30);
    Bench::Report("victories without trophies, percent", 100.0 * total.victoriesWithoutTrophies / total.victories, 5);
    Bench::Report("equipment on the road that is already owned, percent",
                  100.0 * total.ownedRoadItems / total.roadItems, 33);
    return Bench::s_exitCode;
}
