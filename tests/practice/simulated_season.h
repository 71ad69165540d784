// Simulates thirteen weeks of players with different habits. After each evening of play, it finds the player's nearest
// lasting goal: a step of the trophy road, an arena, or a new level of equipment. Daily missions, chests and the
// roulette don't count, since they return every day.
#pragma once
#include <array>
#include <string>
#include <vector>

namespace Practice {

struct Habits {
    const char* name;
    std::array<int, 7> matches;  // per day, Monday first; 12 matches take an hour
    double hitRate = 0.5;        // share of aimed shots that hit
    int productID = 0;           // bought for money
    int purchaseDays = 0;        // days from one purchase to the next
};
extern const std::array<Habits, 5> HABITS;

struct Goal {
    std::string name;
    double days = 1e9;  // days of play until the goal is reached, at the pace of the last seven days of play
};

struct Week {
    int matches = 0, victories = 0, totalTrophiesWon = 0, arena = 0, division = 0, worldRank = 0;
    int roadSteps = 0;                       // steps of the trophy road reached so far
    int levelUps = 0;                        // this week
    int choices = 0;                         // level-ups for which the player could choose between items
    int upgradableItems = 0;                 // items with enough cards for the next level
    long long coins = 0;                     // income of the week
    Goal goal;                               // the nearest goal on the week's last evening
    int evenings = 0, eveningsWithGoal = 0;  // evenings of play; those with a goal at most a day away

    bool HasGoal() const { return eveningsWithGoal * 2 > evenings; }  // true if most evenings had a goal
};

// Simulates several players with the same habits. Returns the weeks of the first one, but `choices`, `evenings` and
// `eveningsWithGoal` are sums over all players, because a single one may be lucky.
std::vector<Week> PlaySeason(const Habits& habits, int playerCount);

}  // namespace Practice
