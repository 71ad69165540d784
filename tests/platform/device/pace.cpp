#include "device/pace.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <set>

// Simulates a screen that shows a frame at its next refresh, but at least `perFrame` refreshes after the last frame.
TEST(FramePace, KeepsEachFrameOnScreenForTheSameNumberOfRefreshes) {
    struct Case {
        double screenRate;
        int perFrame;  // refreshes per frame for 60 frames per second
    };
    for (const auto& [screenRate, perFrame] : {Case{50, 1}, {60, 1}, {75, 1}, {120, 2}, {144, 2}, {165, 3}, {240, 4}}) {
        ASSERT_EQ(FramePace::RefreshesPerFrame(screenRate, 60), perFrame) << screenRate;
        FramePace pace;
        pace.SetRate(screenRate, 60);
        std::int64_t lastRefresh = 1000;
        double now = double(lastRefresh) / screenRate;
        std::set<std::int64_t> refreshCounts;
        for (int frame = 0; frame < 500; ++frame) {
            now += 0.002 + 0.001 * (frame % 3);  // time to calculate the frame
            const auto nextRefresh = std::max(lastRefresh + perFrame, std::int64_t(std::ceil(now * screenRate)));
            now = double(nextRefresh) / screenRate;
            refreshCounts.insert(nextRefresh - std::exchange(lastRefresh, nextRefresh));
            now += std::max(pace.TimeToSleep(now), 0.);
        }
        EXPECT_EQ(refreshCounts, std::set<std::int64_t>{perFrame}) << screenRate;
    }
}

TEST(FramePace, LimitsTheFrameRateWithoutAScreen) {
    FramePace pace;
    pace.SetRate(0, 50);
    double now = 100;
    const auto runFrame = [&](double workSeconds) {
        const double start = now;
        now += workSeconds;
        now += std::max(pace.TimeToSleep(now), 0.);
        return now - start;
    };
    runFrame(0);
    runFrame(0);
    EXPECT_NEAR(runFrame(0.005), 0.02, 1e-9);
    EXPECT_NEAR(runFrame(0.5), 0.5, 1e-9);
    runFrame(0.005);  // shorter, to make up for a part of the delay
    runFrame(0.005);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(runFrame(0.005), 0.02, 1e-9);
}
