// Simulates thirteen weeks of players with different habits: their progress, their choices, and how far away the next
// goal is.
#include "bench/figure.h"
#include "io/settings.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_season.h"

int main(int count, char**) {
    using namespace Practice;
    // The count includes the program's name, so more than one means that there is an option. The
    // comma operator prints the text and then returns 2.
    if (count > 1) return std::puts("Takes no options. Run it in the project's folder."), 2;
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    constexpr int PLAYERS = 6;  // simulated players for each set of habits
    // Runs on across all sets of habits, so a single week without a goal, whoever has it, shows in
    // the report at the end.
    int weeksWithoutGoal = 0;
    for (const Habits& habits : HABITS) {
        std::printf("# %s\n", habits.name);
        std::printf(
            "# week matches  won trophies arena league world  road  coins levels choices waiting  days  near  goal\n");
        int number = 0;
        for (const Week& week : PlaySeason(habits, PLAYERS)) {
            // The choices are divided by the number of players to give a mean for one. The max
            // keeps a week without matches from dividing by zero; it then shows 0 percent.
            std::printf("# %4d %7d %3d%% %8d %5d %6d %5d %5d %6lld %6d %7d %7d %5.1f %3d/%d  %s\n", ++number,
                        week.matches, 100 * week.victories / std::max(1, week.matches), week.totalTrophiesWon,
                        week.arena, week.division, week.worldRank, week.roadSteps, week.coins, week.levelUps,
                        week.choices / PLAYERS, week.upgradableItems, week.goal.days, week.eveningsWithGoal,
                        week.evenings, week.goal.name.c_str());
            // HasGoal gives a truth value, so its negation adds one or nothing.
            weeksWithoutGoal += !week.HasGoal();
        }
    }
    Bench::Report("weeks without a goal within a day of play on most evenings", weeksWithoutGoal, 0);
    return Bench::s_exitCode;
}
