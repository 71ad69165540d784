/*
 * Checks the timer against real time, with a delay and a period in milliseconds. Ticks run apart
 * from the test's thread, so both sides share atomics, mostly held by shared pointers that a late
 * tick can still use.
 */
#include "io/timer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "core/pending.h"

using namespace std::chrono_literals;

TEST(Timer, TicksUntilItIsStopped) {
    const auto count = std::make_shared<std::atomic<int>>(0);
    Timer timer(0, 5, [count] {
        if (++*count == 2) throw std::runtime_error("one bad tick");  // it is logged, and the next tick still follows
    });
    while (*count < 4) std::this_thread::sleep_for(1ms);
    timer.Stop();
    const int oldCount = *count;
    // Room for about six more ticks of 5 ms, if Stop() had no effect.
    std::this_thread::sleep_for(30ms);
    EXPECT_LE(*count, oldCount + 1);  // one tick may have been running
}

TEST(Timer, SkipsTicksMissedDuringASlowOne) {
    using Clock = std::chrono::steady_clock;
    struct Ticks {
        std::atomic<int> runningTicks{0}, finishedTicks{0};
        std::atomic<bool> hasOverlap{false};
        Clock::time_point slowTickEnd, lastTickTime;  // written by the timer, read after the fourth tick
    };
    const auto ticks = std::make_shared<Ticks>();
    const Timer timer(0, 10, [ticks] {
        if (++ticks->runningTicks > 1) ticks->hasOverlap = true;
        const auto now = Clock::now();
        if (ticks->finishedTicks == 0) std::this_thread::sleep_for(100ms);
        if (ticks->finishedTicks == 0) ticks->slowTickEnd = Clock::now();
        // The fourth tick, the third after the slow one. If that ends at 100 ms, the next ticks
        // may come at 100, 110 and 120 ms, hence the minimum of 20 ms below.
        if (ticks->finishedTicks == 3) ticks->lastTickTime = now;
        --ticks->runningTicks;
        // Comes last, so that a thread that sees four finished ticks also sees the two plain time
        // points.
        ++ticks->finishedTicks;
    });
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return ticks->finishedTicks >= 4; }, 60));
    EXPECT_FALSE(ticks->hasOverlap);
    EXPECT_GE(ticks->lastTickTime - ticks->slowTickEnd, 20ms);  // otherwise the missed ticks would follow at once
}

TEST(Timer, TicksOnceWithPeriodZeroAndMayStopItself) {
    const auto singleTimerTicks = std::make_shared<std::atomic<int>>(0),
               stoppedTimerTicks = std::make_shared<std::atomic<int>>(0);
    const Timer singleTimer(1, 0, [=] { ++*singleTimerTicks; });
    std::shared_ptr<Timer> timer;
    std::atomic<bool> isTimerSet{false};
    // The first tick may come before the pointer is assigned, so it waits for the flag. Stop() is
    // then called within the tick and must return without waiting for that tick, or the counter
    // would stay at 0.
    timer = std::make_shared<Timer>(0, 1, [&timer, &isTimerSet, stoppedTimerTicks] {
        while (!isTimerSet) std::this_thread::yield();
        timer->Stop();
        ++*stoppedTimerTicks;
    });
    isTimerSet = true;
    EXPECT_TRUE(MainThreadQueue::RunUntil([&] { return *singleTimerTicks && *stoppedTimerTicks; }, 60));
    std::this_thread::sleep_for(30ms);  // time for ticks that should not happen
    EXPECT_EQ(*singleTimerTicks, 1);
    EXPECT_EQ(*stoppedTimerTicks, 1);
}
