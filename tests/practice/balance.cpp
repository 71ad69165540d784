// What a match is like for an ordinary player among equals, in numbers.
#include "core/text.h"
#include "io/settings.h"
#include "practice/lobby/bots.h"
#include "practice/lobby/goods.h"
#include "tests/game/game_tables.h"
#include "tests/practice/simulated_player.h"

namespace {
using namespace Practice;

// The equipment of those whom a player with so many trophies meets.
std::vector<CEquipInfo> EquipsOfEquals(int32_t arena, int32_t trophies) {
    std::vector<int32_t> patterns;
    for (const CRefAIMatching& group : *CReferenceManager::Instance().FindRefAIMatching(arena))
        for (const CRefAIPattern& one : CReferenceManager::Instance().GetRefAIPatterns())
            if (!group.StatusType && group.MinTrophy <= trophies && trophies <= group.MaxTrophy &&
                one.GroupID == group.AIGroupID)
                patterns.push_back(one.ID);
    return PatternEquips(patterns.at(size_t(Random::Int(0, int(patterns.size())))));
}

TEST(Balance, AnOrdinaryPlayerWinsAboutEveryOtherMatchAndManyFall) {
    Settings::Use("settings/practice.json");
    UseTables(GameTables());
    Random::Seed(1);
    constexpr int32_t MATCHES = 400;
    int64_t room = 0;
    DateTime now = DateTime::Of(2020, 6, 1, 12);
    struct Stage {
        int32_t arena, trophies;
    };
    for (const auto& [arena, trophies] : {Stage{101, 30}, Stage{101, 80}, Stage{102, 150}, Stage{102, 250},
                                          Stage{103, 400}, Stage{103, 700}, Stage{103, 1200}}) {
        SCOPED_TRACE(Format("{0} with {1} trophies", arena, trophies));
        double won = 0, points = 0;
        for (int32_t i = 0; i < MATCHES; ++i) {
            Account account;
            account.PID = 1000001;
            account.maxArena = arena;
            account.Record(arena).Trophy = trophies;
            account.equips = EquipsOfEquals(arena, trophies);
            const auto match = SimulatedPlayer::Play(account, arena, EMatchMode::KillMode, now, ++room);
            won += match.isWon;
            points += match.points;
        }
        EXPECT_NEAR(won / MATCHES, 0.52, 0.13);
        EXPECT_NEAR(points / MATCHES, 12.5, 2.5);
    }
}

}  // namespace
