/*
 * Steps a world while a faked reachability value changes and records what the watcher reports.
 */
#include "game/connection/network_reable_state.h"

#include <gtest/gtest.h>

TEST(NetworkReableState, ReportsEachConnectionChangeOnce) {
    World world;
    const Ref<NetworkReableState> watcher = Object::Create("watcher")->Add<NetworkReableState>();
    int connectionState = 2;
    std::string reportedStates;
    watcher->readReachability = [&] { return connectionState; };
    watcher->actionChagnedState = {nullptr, [&](auto state) { reportedStates += std::to_string(int(state)); }};
    for (const int nextState : {2, 2, 0, 0, 7, 1}) {
        connectionState = nextState;
        world.Step(0.02f);
    }
    // The first 2 is reported, both repeats are not, and 7 adds no report between 0 and 1.
    EXPECT_EQ(reportedStates, "201");
    EXPECT_EQ(watcher->ReachabilityText(), "Reachable via carrier data network.");
}
