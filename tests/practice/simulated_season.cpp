/*
 * Plays the days of a season with a SimulatedCareer and estimates after each evening of play how
 * far away the next goal is. PlaySeason creates one SimulatedSeason per player and calls PlayWeek
 * repeatedly; the career lives on between the weeks, so a week's own numbers are differences
 * between running totals. After a day with matches, a snapshot joins a short history, and FindGoal
 * divides what is missing for a goal by the growth between the oldest and the newest snapshot.
 */
#include "tests/practice/simulated_season.h"

#include <algorithm>
#include <deque>
#include <map>
#include <set>

#include "core/text.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/item_level.h"
#include "practice/lobby/rankings.h"
#include "tests/practice/simulated_career.h"

namespace Practice {

static constexpr int HOUR = 12;  // matches per hour
// Values left out at the end take the defaults of Habits: a hit rate of 0.5 and no purchases.
const std::array<Habits, 5> HABITS = {{
    {"two matches a day", {2, 2, 2, 2, 2, 2, 2}},
    {"an hour a day", {HOUR, HOUR, HOUR, HOUR, HOUR, HOUR, HOUR}},
    {"weekends only, two hours a day", {0, 0, 0, 0, 0, HOUR * 2, HOUR * 2}},
    {"three hours a day", {HOUR * 3, HOUR * 3, HOUR * 3, HOUR * 3, HOUR * 3, HOUR * 3, HOUR * 3}, 0.67},
    {"half an hour a day, buys gems every second week", {6, 6, 6, 6, 6, 6, 6}, 0.5, 1002, 14},
}};

namespace {

// A player's totals at the end of an evening.
struct Evening {
    int64_t income = 0;
    int32_t wonTrophies = 0, trophies = 0;
    std::map<int32_t, int64_t> cards;  // by item, including those spent on levels
};

// Cards spent on earlier levels count too, so that a level-up doesn't look like a loss of cards.
// An item of level 3 with 5 cards left, whose levels cost 2 and 4 cards, has 11.
int64_t CardsOf(const CEquipInfo& item) {
    int64_t cards = item.Count;
    for (int32_t level = 1; level < item.Level; ++level) cards += LevelUpCostOf(item.ID, level).cards;
    return cards;
}

class SimulatedSeason {
public:
    // The snapshot before the first match gives the first evening something to be compared with.
    explicit SimulatedSeason(const Habits& habits) : m_habits(habits) { m_evenings.push_back(ReadEvening()); }

    Week PlayWeek() {
        Week week;
        const int32_t oldMatches = m_career.matches, oldChoices = m_career.choices;
        const int64_t oldIncome = m_career.income;
        const size_t oldLevelUps = m_career.levelUps.size();
        const int32_t oldVictories = Account().Totals().WinCnt;
        for (const int count : m_habits.matches) {
            // The product is checked first, because habits without one have 0 purchase days, and a
            // division by 0 must not happen. The day count runs on across weeks: with 14 days,
            // purchases fall on days 0, 14, 28 and so on.
            if (m_habits.productID && m_day % m_habits.purchaseDays == 0) m_career.Buy(m_habits.productID);
            ++m_day;
            PlayDay(count);
            // Days without play leave no snapshot, so the pace is measured per day of play and not
            // per calendar day.
            if (!count) continue;
            m_evenings.push_back(ReadEvening());
            // Eight snapshots enclose seven evenings of play.
            if (m_evenings.size() > 8) m_evenings.pop_front();
            // Each evening replaces the goal, so the week keeps that of its last evening of play.
            week.goal = FindGoal();
            ++week.evenings;
            week.eveningsWithGoal += week.goal.days <= 1;
        }
        week.matches = m_career.matches - oldMatches;
        week.victories = Account().Totals().WinCnt - oldVictories;
        week.totalTrophiesWon = Account().wonTrophies;
        week.arena = Account().maxArena;
        week.division = Account().division;
        week.worldRank = WorldRank();
        week.roadSteps = int(Account().trophyRewards.size());
        week.levelUps = int(m_career.levelUps.size() - oldLevelUps);
        week.choices = m_career.choices - oldChoices;
        week.coins = m_career.income - oldIncome;
        for (const CEquipInfo& item : Account().equips) week.upgradableItems += HasCardsForNextLevel(item);
        return week;
    }

private:
    Practice::Account& Account() { return m_career.account; }

    void PlayDay(int count) {  // plays up to three sittings from noon on
        if (!count) return m_career.StayAway(86400);
        const DateTime dayBegin = SimulatedCareer::Now();
        // Rounded up, so that there are never more than three sittings: 36 matches make three of
        // 12, and 2 matches make two of 1.
        const int matchesPerSitting = std::max(1, (count + 2) / 3);
        for (int match = 1; match <= count; ++match) {
            m_career.VisitLobby();
            m_career.PlayMatch();
            if (match % matchesPerSitting == 0 && match < count) m_career.Rest(3 * 3600);
        }
        // Fills the day up to exactly 24 hours, however long the matches took, so that the next
        // one begins at the same time.
        m_career.Rest((dayBegin + TimeSpan::OfSeconds(86400) - SimulatedCareer::Now()).TotalSeconds());
    }

    Evening ReadEvening() {
        Evening evening{m_career.income, Account().wonTrophies, Account().Totals().Trophy, {}};
        for (const CEquipInfo& item : Account().equips) evening.cards[item.ID] = CardsOf(item);
        return evening;
    }

    // Days of play until a value has grown by `missing`.
    double DaysFor(double missing, double newValue, double oldValue) const {
        if (missing <= 0) return 0;
        // Needs at least two snapshots, which holds because PlayWeek adds one before it looks for
        // a goal. If 30 are missing and the value grew by 70 in seven evenings, the answer is 3
        // days.
        const double growthPerEvening = (newValue - oldValue) / double(m_evenings.size() - 1);
        // Without growth, the result equals the default of Goal::days, so such a goal is never
        // chosen.
        return growthPerEvening > 0 ? missing / growthPerEvening : 1e9;
    }

    Goal FindGoal() {
        constexpr int32_t MIN_GOAL_LEVEL = 6;  // lower levels only count as goals for the player's favourites
        const Evening &lastEvening = m_evenings.back(), &firstEvening = m_evenings.front();
        Goal nearestGoal;
        const auto consider = [&](const std::string& name, double days) {
            // Zero days means that nothing is missing any more, so this is no goal to play for.
            if (days > 0 && days < nearestGoal.days) nearestGoal = {name, days};
        };
        for (const CRefTrophyCollect& step : CReferenceManager::Instance().GetRefTrophyCollects())
            if (step.Trophycount > lastEvening.wonTrophies)
                consider(Format("step {0} of the road", step.ID),
                         DaysFor(step.Trophycount - lastEvening.wonTrophies, lastEvening.wonTrophies,
                                 firstEvening.wonTrophies));
        // Arenas depend on the current trophies, the road above on the trophies won in total, so
        // each is compared with its own history.
        for (const CRefArena& arena : DataManager::DicRefArena())
            if (arena.ArenaID > Account().maxArena)
                consider(Format("arena {0}", arena.ArenaNumber), DaysFor(arena.UnlockTrophy - lastEvening.trophies,
                                                                         lastEvening.trophies, firstEvening.trophies));
        const std::set<int32_t> favourites = m_career.Favourites();
        for (const CEquipInfo& item : Account().equips) {
            const LevelUpCost level = LevelUpCostOf(item.ID, item.Level);
            if (level.isMaxLevel || IsStackable(item.ID)) continue;
            if (!favourites.contains(item.ID) && level.nextLevel < MIN_GOAL_LEVEL) continue;
            // An item that the oldest snapshot lacks counts as grown from 0 cards.
            const auto oldCards = firstEvening.cards.find(item.ID);
            // The pace comes from the income and not from the coins in hand, which shrink with
            // each purchase. The reserve for entry fees is added to the price, because the player
            // won't spend it.
            const double coinDays = DaysFor(double(level.gold + m_career.CoinReserve() - Account().gold),
                                            double(lastEvening.income), double(firstEvening.income)),
                         cardDays = DaysFor(double(level.cards - item.Count), double(lastEvening.cards.at(item.ID)),
                                            oldCards == firstEvening.cards.end() ? 0 : double(oldCards->second));
            // A level needs both coins and cards, so the slower one decides: 2 days for coins and
            // 5 for cards make 5.
            consider(Format("{0} to level {1}", NameOf(item.Type), level.nextLevel), std::max(coinDays, cardDays));
        }
        return nearestGoal;
    }

    int32_t WorldRank() {
        const auto records = RankingOf(Account(), ERankingType::Global).RankingRecordInfos;
        return std::ranges::find(records, Account().PID, &CRankingRecordInfo::PID)->Rank;
    }

    // Must be declared before the career, whose initializer reads the hit rate from it. It is a
    // reference, so the habits must outlive the season.
    const Habits& m_habits;
    SimulatedCareer m_career{m_habits.hitRate};
    std::deque<Evening> m_evenings;
    int m_day = 0;
};

}  // namespace

std::vector<Week> PlaySeason(const Habits& habits, int playerCount) {
    constexpr int WEEKS = 13;
    std::vector<Week> weeks;
    for (int player = 0; player < playerCount; ++player) {
        // The careers share one static clock, so a season must be played to its end before the
        // next one begins.
        SimulatedSeason season(habits);
        for (size_t i = 0; i < WEEKS; ++i) {
            const Week week = season.PlayWeek();
            // The first player provides the complete weeks; the others only add to three counters,
            // which is why goal, rank and coins stay those of a single career.
            if (!player) {
                weeks.push_back(week);
            } else {
                weeks[i].choices += week.choices;
                weeks[i].evenings += week.evenings;
                weeks[i].eveningsWithGoal += week.eveningsWithGoal;
            }
        }
    }
    return weeks;
}

}  // namespace Practice
