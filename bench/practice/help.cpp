// Simulates matches of equal teams, to compare players who help teammates on foot with players who go on shooting: help
// must be worth holding the button, but not decide matches.
#include "bench/figure.h"
#include "core/random.h"
#include "io/settings.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_player.h"

namespace {
using namespace Practice;

struct Result {  // averages
    double victories = 0, helps = 0;
};

Result Play(SimulatedPlayer::HelpsMates helpsMates) {
    constexpr int MATCHES = 1500;
    // Each call starts from the same seed, so that the variants begin with the same random numbers
    // and chance blurs their difference less.
    Random::Seed(1);
    DateTime now = DateTime::Of(2026, 6, 1, 12);
    Result result;
    int64_t room = 0;
    const std::pair<int32_t, int32_t> stages[] = {{101, 30}, {103, 400}, {105, 1700}};  // arenas and trophies
    for (const auto& [arena, trophies] : stages) {
        Account account;
        account.PID = FIRST_PLAYER_PID;
        account.maxArena = arena;
        for (int match = 0; match < MATCHES; ++match) {
            // Streak, losses, record and equipment are set back before each match. Otherwise
            // results would carry over, and the matches wouldn't be comparable.
            account.streak = account.losses = 0;
            account.Record(arena) = {.ArenaID = arena, .Trophy = trophies, .KillCnt = 11, .DeadCnt = 9};
            account.equips = EnemyEquips(arena, trophies);
            const auto latestMatch =
                SimulatedPlayer::Play(account, arena, EMatchMode::KillMode, now, ++room, 0.5, helpsMates);
            // Three stages of 1,500 matches make 4,500, so each victory adds 1/45 of a percent.
            result.victories += 100.0 * latestMatch.isWon / (MATCHES * std::size(stages));
            result.helps += 1.0 * latestMatch.helps / (MATCHES * std::size(stages));
        }
    }
    return result;
}

}  // namespace

int main() {
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    // Played before any table is changed, as the yardstick for the rounds below.
    const double normalVictories = Play(false).victories;
    std::printf("# matches won without helping: %.1f%%\n# health restored: matches won, helps in a match\n",
                normalVictories);
    double benefit = 0;
    for (const int percent : {0, 25, 100, 150}) {
        // Loads fresh tables for each round, because the loop below scales HelpHP in place. After
        // the round with 0 percent, all later ones would otherwise scale zero.
        UseTables(GameTables());
        for (const auto& armor : CReferenceManager::Instance().GetRefArmorLVups())
            for (const CRefArmorLVup& row : armor.rows) MutableRow(row).HelpHP = row.HelpHP * percent / 100;
        const Result result = Play(true);
        // 100 percent leaves the tables as they are, so only this round counts for the reports.
        // The others show how the result depends on the amount.
        if (percent == 100) benefit = result.victories - normalVictories;
        std::printf("# %3d%% %.1f%% %.1f\n", percent, result.victories, result.helps);
    }
    // The sign is turned here so that an upper limit of 0 acts as a lower one: a benefit of 3 is
    // reported as -3 here and as 3 below.
    Bench::Report("victories that helping costs, percent", -benefit, 0);
    Bench::Report("victories that helping adds, percent", benefit, 10);
    return Bench::s_exitCode;
}
