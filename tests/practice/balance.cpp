// Checks the results of simulated players' matches.
#include "core/text.h"
#include "io/settings.h"
#include "practice/lobby/account_rules.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/goods.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_player.h"

namespace {
using namespace Practice;

// Plays many simulated matches and checks win rates and deaths against wide ranges. Play repeats
// matches with one account and sets its trophies and equipment before each, so the averages
// describe a fixed stage, while the last test lets new accounts develop through an evening. The
// constructor loads settings and tables and seeds the random numbers, so each test starts from the
// same state.
class Balance : public testing::Test {
protected:
    // At a win rate near 0.5, chance alone moves the average of 400 matches by about 0.025 (one
    // standard deviation), far less than the 0.13 allowed below.
    static constexpr int32_t MATCHES = 400;
    struct Averages {
        double winRate = 0, allDeaths = 0;
    };
    Balance() {
        Settings::Use("settings/practice.json");
        UseTables(GameTables());
        Random::Seed(1);
    }
    // Plays matches with constant trophies. `losses`: defeats in a row before each match; 0 keeps the real number.
    Averages Play(int32_t arena, int32_t trophies, double hitRate = 0.5, int32_t losses = 0) {
        Averages averages;
        Account account;
        account.PID = 1000001;
        account.maxArena = arena;
        account.Record(arena) = {.ArenaID = arena, .KillCnt = 20, .DeadCnt = 20};
        for (int32_t i = 0; i < MATCHES; ++i) {
            // Set before every match, because the result of a match may change both.
            if (losses) {
                account.losses = losses;
                account.streak = 0;
            }
            account.Record(arena).Trophy = trophies;
            // The player is equipped by the same rule as enemies of this arena and trophy count.
            account.equips = EnemyEquips(arena, trophies);
            const auto match = SimulatedPlayer::Play(account, arena, EMatchMode::KillMode, m_now, ++m_roomID, hitRate);
            // Each victory adds 1/400, so 208 victories give 0.52.
            averages.winRate += double(match.isWon) / MATCHES;
            averages.allDeaths += double(match.allDeaths) / MATCHES;
        }
        return averages;
    }

    int64_t m_roomID = 0;
    DateTime m_now = DateTime::Of(2020, 6, 1, 12);
};

TEST_F(Balance, AnAveragePlayerWinsHalfOfTheMatches) {
    struct Stage {
        int32_t arena, trophies;
    };
    for (const auto& [arena, trophies] : {Stage{101, 30}, Stage{102, 100}, Stage{103, 200}, Stage{103, 600},
                                          Stage{104, 1000}, Stage{105, 1700}, Stage{105, 2200}}) {
        SCOPED_TRACE(Format("{0} with {1} trophies", arena, trophies));
        const Averages averages = Play(arena, trophies);
        EXPECT_NEAR(averages.winRate, 0.52, 0.13);
        EXPECT_NEAR(averages.allDeaths, 12.5, 2.5);
    }
}

TEST_F(Balance, EnemiesGetWeakerAfterThePlayersDefeats) {
    const double winRate = Play(101, 30, 0.33, 2).winRate;
    EXPECT_GT(winRate, 0.6);
    EXPECT_GT(winRate, Play(101, 30, 0.33).winRate + 0.05);
}

// The player misses most shots, but wins because the teammates fight better than the enemies.
TEST_F(Balance, BeginnersWinOftenOnTheirFirstEvening) {
    constexpr int EVENINGS = 60, MATCHES_PER_EVENING = 10;
    int victories = 0, firstVictories = 0, badStarts = 0;
    for (int evening = 0; evening < EVENINGS; ++evening) {
        Account account;
        account.PID = 1000001;
        FillNewAccount(account);
        for (int match = 0; match < MATCHES_PER_EVENING; ++match) {
            victories += SimulatedPlayer::Play(account, 101, EMatchMode::KillMode, m_now, ++m_roomID, 0.25).isWon;
            firstVictories += match == 0 && account.Totals().WinCnt;
            // Evaluated after the second match, so it counts evenings without a victory in the
            // first two.
            badStarts += match == 1 && !account.Totals().WinCnt;
        }
    }
    EXPECT_NEAR(double(victories) / (EVENINGS * MATCHES_PER_EVENING), 0.62, 0.1);
    // 60 * 19 / 20 is 57. The multiplication must come first, since 19 / 20 alone is 0 in
    // integers.
    EXPECT_GE(firstVictories, EVENINGS * 19 / 20) << "the first victory gives the first chest";
    EXPECT_LE(badStarts, EVENINGS / 10) << "few evenings must begin with two defeats";
}

}  // namespace
