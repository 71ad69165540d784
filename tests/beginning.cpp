// Linked into every test program. Each test begins at the same simulated time, in the same time zone and with the same
// random seed, so that its result doesn't depend on the date, the place or chance. At the end of a program, timers and
// network threads are stopped before the data that they use is destroyed.
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "core/datetime.h"
#include "core/pending.h"
#include "core/random.h"

namespace {

class TestPreparation : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        Random::Seed(1);
        DateTime::SetClock([begin = Clock::now()] {
            const std::chrono::duration<double> elapsed = Clock::now() - begin;
            return DateTime::Of(2026, 6, 3, 12) + TimeSpan::OfSeconds(elapsed.count());
        });
    }
    void OnTestProgramEnd(const testing::UnitTest&) override { MainThreadQueue::Close(); }
    using Clock = std::chrono::steady_clock;
};

[[maybe_unused]] const bool s_isRegistered = [] {
    setenv("TZ", "UTC", 1);
    testing::UnitTest::GetInstance()->listeners().Append(new TestPreparation);
    return true;
}();

}  // namespace
