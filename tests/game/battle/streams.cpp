// What the server told in whole matches, told again: the same end each time, and nobody left behind.
#include "core/log.h"
#include "tests/game/battle/battle_world.h"

namespace {

class Streams : public testing::TestWithParam<const char*> {
protected:
    static std::string End() {
        BattleWorld battle(GetParam() + std::string(".txt"));
        battle.Replay();
        return battle.Describe();
    }
};

TEST_P(Streams, EndTheSameEachTime) {
    std::string errors;
    OnLog.Add(nullptr, [&](const LogEntry& entry) {
        if (entry.kind == ELog::Error) errors += entry.text + "\n";
    });
    const std::string end = End();
    EXPECT_EQ(End(), end);
    OnLog.Clear();
    EXPECT_EQ(errors, "");
}

INSTANTIATE_TEST_SUITE_P(All, Streams, testing::Values("crown", "kill"), [](const auto& one) { return one.param; });

}  // namespace
