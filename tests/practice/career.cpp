// Hundreds of matches of players who never pay or watch an advert. They must progress steadily and win often enough.
#include "io/settings.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_career.h"

namespace {
using namespace Practice;

// Several careers, since each depends on chance.
TEST(Careers, ProgressSteadilyWithoutPaying) {
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    constexpr int32_t CAREERS = 16, MATCHES = 300;
    // By arena. Each mode alone has so few matches that chance changes its rate of victories by two percent.
    std::map<int32_t, SimulatedCareer::MatchCount> totals;
    std::set<int32_t> chestGrades;
    std::map<int32_t, int32_t> matchesUntilArena;
    int32_t trophies = 0, lostChests = 0, unpaidFees = 0;
    for (int32_t careerNumber = 0; careerNumber < CAREERS; ++careerNumber) {
        SCOPED_TRACE(careerNumber);
        SimulatedCareer career;
        career.PlaySittings(MATCHES);
        EXPECT_GE(std::ranges::max(career.account.equips, {}, &CEquipInfo::Level).Level, 8);
        EXPECT_LE(career.levelUps.at(0), 5);
        career.levelUps.push_back(MATCHES);
        for (size_t i = 1; i < career.levelUps.size(); ++i)
            EXPECT_LT(career.levelUps[i] - career.levelUps[i - 1], 100)
                << "something new must come before match " << career.levelUps[i];
        for (const auto& [arenaAndMode, count] : career.matchCounts) {
            totals[arenaAndMode.first].matches += count.matches;
            totals[arenaAndMode.first].victories += count.victories;
        }
        for (const int32_t arena : {102, 103})
            matchesUntilArena[arena] +=
                career.matchesUntilArena.contains(arena) ? career.matchesUntilArena[arena] : MATCHES;
        chestGrades.merge(career.openedGrades);
        trophies += career.account.Totals().Trophy;
        lostChests += career.lostChests;
        unpaidFees += career.unpaidFees;
    }
    EXPECT_EQ(chestGrades.size(), 4u) << "matches must give chests of all four grades";
    EXPECT_NEAR(matchesUntilArena[102] / CAREERS, 7, 3) << "the second arena must open on the first evening";
    EXPECT_NEAR(matchesUntilArena[103] / CAREERS, 27, 10);
    for (const auto& [arena, count] : totals) {
        const double winRate = double(count.victories) / count.matches;
        const bool isFirstArena = arena == 101;  // the first arena should be easy
        EXPECT_GT(winRate, isFirstArena ? 0.6 : 0.4) << arena;
        EXPECT_LT(winRate, isFirstArena ? 0.95 : 0.65) << arena;
    }
    EXPECT_GT(trophies / CAREERS, 850) << "the end of the trophy road must be within reach";
    EXPECT_LT(lostChests / CAREERS, MATCHES / 5)
        << "few victories must remain without a chest because all slots are full";
    EXPECT_LT(unpaidFees / CAREERS, MATCHES / 15) << "few matches must be in a lower arena because the fee is missing";
}

// Players who miss most of their shots also win often enough.
TEST(Careers, LetBeginnersWinAThirdOfTheirMatches) {
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    int32_t victories = 0, unlockedArenas = 0;
    for (int32_t careerNumber = 0; careerNumber < 8; ++careerNumber) {
        SimulatedCareer career(0.25);
        career.PlaySittings(60);
        for (const auto& [arenaAndMode, count] : career.matchCounts) victories += count.victories;
        unlockedArenas += career.account.maxArena > 101;
    }
    EXPECT_GT(victories, 8 * 60 / 3);
    EXPECT_EQ(unlockedArenas, 8);
}

}  // namespace
