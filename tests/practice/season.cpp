// Months of play: a new goal stays within reach, and the first place in the world rankings is contested.
#include "game/rules/item_level.h"
#include "io/settings.h"
#include "practice/lobby/chances.h"
#include "practice/lobby/due_dates.h"
#include "practice/lobby/operations.h"
#include "practice/lobby/rankings.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_career.h"
#include "tests/practice/simulated_season.h"

namespace {
using namespace Practice;

class SimulatedMonths : public testing::Test {
protected:
    SimulatedMonths() {
        Settings::Use("settings/practice.json");
        UseTables(GameTables());
    }
    ~SimulatedMonths() override { DateTime::SetClock({}); }
};

// Tests the least and the most active players of build/bench_practice_season. The others are in between.
TEST_F(SimulatedMonths, HaveAGoalWithinADaysReachOnMostEvenings) {
    constexpr int PLAYERS = 6;  // with only three, chance sometimes left a week without a goal
    for (const size_t group : {0, 3}) {
        SCOPED_TRACE(HABITS[group].name);
        int weekNumber = 0;
        for (const Week& week : PlaySeason(HABITS[group], PLAYERS)) {
            SCOPED_TRACE(++weekNumber);
            EXPECT_TRUE(week.HasGoal()) << week.goal.name << " must be closer than " << week.goal.days << " days";
            EXPECT_GT(week.choices, 0) << "there must be something to decide";
        }
    }
}

TEST_F(SimulatedMonths, BestPlayerIsOnlySometimesFirstInTheWorldRanking) {
    SimulatedCareer career;
    int32_t limit = 0;
    for (const CRefArena& arena : DataManager::DicRefArena()) {
        career.account.Record(arena.ArenaID).Trophy = arena.MaxTrophy;
        limit += arena.MaxTrophy;
    }
    career.account.records.back().Trophy -= limit / 11;  // then good players lose as many as they win
    constexpr int WEEKS = 52;
    int topWeeks = 0;
    for (int week = 0; week < WEEKS; ++week) {
        const CRankingRecordInfo best = RankingOf(career.account, ERankingType::Global).RankingRecordInfos[0];
        topWeeks += best.PID == career.account.PID;
        EXPECT_LE(best.Score, limit) << "the arenas don't allow so many trophies";
        career.Rest(7 * 86400);
    }
    EXPECT_GT(topWeeks, WEEKS / 10) << "the first place must be within reach";
    EXPECT_LT(topWeeks, WEEKS / 2) << "the first place must not be certain";
}

TEST_F(SimulatedMonths, GoldRushStaysAContestInTheLastArena) {
    constexpr int SEASONS = 60, USUAL_SCORE = 4200;  // ten matches a day; about half of them are won
    SimulatedCareer career;
    career.Rest(2 * 86400 - 12 * 3600 - 60);  // until a minute before a season's end
    int victories = 0, topTens = 0;
    for (int season = 0; season < SEASONS; ++season) {
        SeasonOf(career.account, ERankingType::GoldRush).score = USUAL_SCORE;
        const auto records = RankingOf(career.account, ERankingType::GoldRush).RankingRecordInfos;
        const int32_t rank = std::ranges::find(records, career.account.PID, &CRankingRecordInfo::PID)->Rank;
        victories += rank == 1;
        topTens += rank <= 10;
        career.Rest(2 * 86400);
    }
    EXPECT_LT(victories, SEASONS / 10) << "the first place must be something special";
    EXPECT_GT(topTens, SEASONS / 2) << "a good prize must be within reach";
}

// Earlier tables let players store two free chests.
TEST_F(SimulatedMonths, StoredFreeChestsAreKeptWhenFewerFit) {
    SimulatedCareer career;
    FreeChests& chests = career.account.freeChests;
    const int limit = DataManager::GetRefCommonconfigValueToInt("MaxFreeChestChanceCnt");
    for (const auto& [oldCount, newCount] : {std::pair(0, limit), {limit, limit}, {limit + 1, limit + 1}}) {
        chests = {.count = oldCount, .nextCharge = SimulatedCareer::Now()};
        RefreshFreeChances(career.account, After(SimulatedCareer::Now(), 2 * 86400));
        EXPECT_EQ(chests.count, newCount) << "after " << oldCount;
    }
}

TEST_F(SimulatedMonths, DailyOffersContainOnlyItemsThatLackCards) {
    SimulatedCareer career;
    Account& account = career.account;
    account.maxArena = 103;
    constexpr int32_t REVOLVER = 1000019;
    for (const CRefEquipInfo& item : DataManager::DicRefEquipInfo()) {
        std::erase_if(account.equips, [&](const CEquipInfo& owned) { return owned.ID == item.ID; });
        const bool hasTopLevel = item.ID % 2;  // the other items have enough cards for their next level
        account.equips.push_back({.ID = item.ID,
                                  .Type = EEquipType(item.Equiptype),
                                  .Level = hasTopLevel ? item.MaxLevel : 1,
                                  .Count = item.ID == REVOLVER ? 0 : LevelUpCostOf(item.ID, 1).cards});
    }
    account.FindEquip(REVOLVER)->Level = 1;
    const auto offers = career.DailyOffer();
    ASSERT_EQ(offers.size(), 1u);
    EXPECT_EQ(offers[0].EquipID, REVOLVER);
}

}  // namespace
