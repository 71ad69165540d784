#include "io/timer.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace std::chrono_literals;

TEST(Timer, TicksUntilItIsStopped) {
    const auto count = std::make_shared<std::atomic<int>>(0);
    Timer timer(0, 5, [count] {
        if (++*count == 2) throw std::runtime_error("one bad tick");  // is reported, and the next one follows
    });
    while (*count < 4) std::this_thread::sleep_for(1ms);
    timer.Stop();
    const int before = *count;
    std::this_thread::sleep_for(30ms);
    EXPECT_LE(*count, before + 1);  // one may have been running
}

TEST(Timer, ASlowTickDropsThoseItMisses) {
    const auto running = std::make_shared<std::atomic<int>>(0), ticks = std::make_shared<std::atomic<int>>(0);
    const auto overlaps = std::make_shared<std::atomic<bool>>(false);
    {
        const Timer timer(0, 2, [=] {
            if (++*running > 1) *overlaps = true;
            ++*ticks;
            std::this_thread::sleep_for(20ms);
            --*running;
        });
        std::this_thread::sleep_for(110ms);
    }
    EXPECT_FALSE(*overlaps);
    EXPECT_LE(*ticks, 7);
}

TEST(Timer, PeriodZeroTicksOnceAndMayStopItself) {
    const auto count = std::make_shared<std::atomic<int>>(0);
    const Timer once(1, 0, [=] { ++*count; });
    std::shared_ptr<Timer> own;
    std::atomic<bool> isSet{false};
    own = std::make_shared<Timer>(0, 1, [&] {
        while (!isSet) std::this_thread::yield();
        own->Stop();
        ++*count;
    });
    isSet = true;
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(*count, 2);
}
