// Every test of every program begins at the same moment, in the same time zone and with the same random numbers, so
// that none can fail on a certain day, at midnight, far away or by bad luck. And every program ends as the game does:
// no thread of its own is left when what it reads goes.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "core/datetime.h"
#include "core/pending.h"
#include "core/random.h"

namespace {

class Beginning : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        Random::Seed(1);
        DateTime::SetClock([begin = Clock::now()] {
            const std::chrono::duration<double> passed = Clock::now() - begin;
            return DateTime::Of(2026, 6, 3, 12) + Span::OfSeconds(passed.count());
        });
    }
    void OnTestProgramEnd(const testing::UnitTest&) override { MainThreadQueue::Close(); }
    using Clock = std::chrono::steady_clock;
};

[[maybe_unused]] const bool s_isHeard = [] {
    setenv("TZ", "UTC", 1);
    testing::UnitTest::GetInstance()->listeners().Append(new Beginning);
    return true;
}();

}  // namespace
