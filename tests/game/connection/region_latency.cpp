/*
 * Drives the latency measuring with local addresses: a readable file gives a success, port 1 and a
 * nonexistent file fail, and a silent server stalls. The loggers count successes and failures, and
 * the tests wait for these counts before they read the latencies. Measured values must survive
 * later failures and new address lists.
 */
#include "game/connection/region_latency.h"

#include <gtest/gtest.h>

#include <atomic>

#include "core/pending.h"
#include "tests/platform/free_port.h"

using NORQ::Engine::NetClient::CRegionLatencyInfo;
using NORQ::Engine::NetClient::RegionLatency;

namespace {

class RegionLatencyTest : public testing::Test {
protected:
    // Runs also when an ASSERT leaves a test early, so measuring doesn't go on.
    ~RegionLatencyTest() override { regionLatency->Stop(); }
    int32_t LatencyOf(const std::string& region) {
        // The pointer from Find refers into this local map, which must live until it is read; -1
        // marks a region without an entry.
        const auto latencies = regionLatency->Latencies();
        const int32_t* latency = latencies.Find(region);
        return latency ? *latency : -1;
    }
    bool WaitUntil(const std::function<bool()>& isDone) { return MainThreadQueue::RunUntil(isDone, 30); }

    struct Count {
        std::atomic<int> failures = 0, successes = 0;
    };
    std::shared_ptr<Count> count = std::make_shared<Count>();  // a measurement may outlive the test
    std::shared_ptr<RegionLatency> regionLatency = std::make_shared<RegionLatency>(
        RegionLatency::Loggers{[count = count](const std::exception&) { ++count->failures; },
                               [count = count](const std::string&) { ++count->successes; }});
};

TEST_F(RegionLatencyTest, AFailingRegionDoesNotAffectOthers) {
    regionLatency->SetAddresses({{"US", "https://127.0.0.1:1/"}, {"EU", "file:///etc/hostname"}});
    EXPECT_EQ(LatencyOf("EU"), CRegionLatencyInfo::Unknown);
    regionLatency->Start();
    ASSERT_TRUE(WaitUntil([&] { return count->successes == 1; }));
    EXPECT_EQ(count->failures, 1);
    EXPECT_EQ(LatencyOf("US"), CRegionLatencyInfo::Unknown);
    const int32_t latency = LatencyOf("EU");
    EXPECT_LT(latency, CRegionLatencyInfo::Unknown);

    regionLatency->SetAddresses(
        {{"EU", "file:///none"}, {"AS", "file:///none"}});  // another lobby, without the region US
    EXPECT_EQ(LatencyOf("EU"), latency);
    EXPECT_EQ(LatencyOf("US"), CRegionLatencyInfo::Unknown);
    regionLatency->Stop();
    regionLatency->Start();  // measures at once, as after a battle
    // One failure before plus three now makes 4, which matches a new attempt for EU, AS and the
    // retained US.
    EXPECT_TRUE(WaitUntil([&] { return count->failures == 4; }));
    EXPECT_EQ(LatencyOf("EU"), latency);
}

TEST_F(RegionLatencyTest, ASilentRegionDoesNotDelayOthers) {
    const SilentServer silentServer;
    regionLatency->SetAddresses(
        {{"EU", "file:///etc/hostname"}, {"US", "http://127.0.0.1:" + std::to_string(silentServer.number) + "/"}});
    regionLatency->Start();
    ASSERT_TRUE(WaitUntil([&] { return count->successes == 1; }));
    regionLatency->SetAddresses({{"AS", "file:///none"}});
    // EU and US from the first list stay when AS is added: 2 + 1 = 3.
    EXPECT_EQ(regionLatency->Latencies().size(), 3u);
    EXPECT_EQ(count->failures, 0);  // the request to the silent region is still running
    EXPECT_TRUE(WaitUntil([&] { return count->failures == 1; }));
}

}  // namespace
