#include "game/connection/region_latency.h"

#include <gtest/gtest.h>

#include <atomic>

#include "core/pending.h"
#include "tests/platform/free_port.h"

using NORQ::Engine::NetClient::CRegionLatencyInfo;
using NORQ::Engine::NetClient::RegionLatency;

namespace {

class Regions : public testing::Test {
protected:
    ~Regions() override { regions->Stop(); }
    int32_t Of(const std::string& region) {
        const auto all = regions->Latencies();
        const int32_t* found = all.Find(region);
        return found ? *found : -1;
    }
    bool Until(const std::function<bool()>& done) { return MainThreadQueue::RunUntil(done, 30); }

    struct Count {
        std::atomic<int> failures = 0, measured = 0;
    };
    std::shared_ptr<Count> count = std::make_shared<Count>();  // a pass may outlive the test
    std::shared_ptr<RegionLatency> regions = std::make_shared<RegionLatency>(
        RegionLatency::Reports{[count = count](const std::exception&) { ++count->failures; },
                               [count = count](const std::string&) { ++count->measured; }});
};

TEST_F(Regions, OneThatFailsCostsTheOthersNothing) {
    regions->SetAddresses({{"US", "https://127.0.0.1:1/"}, {"EU", "file:///etc/hostname"}});
    EXPECT_EQ(Of("EU"), CRegionLatencyInfo::Unknown);
    regions->Start();
    ASSERT_TRUE(Until([&] { return count->measured == 1; }));
    EXPECT_EQ(count->failures, 1);
    EXPECT_EQ(Of("US"), CRegionLatencyInfo::Unknown);
    const int32_t measured = Of("EU");
    EXPECT_LT(measured, CRegionLatencyInfo::Unknown);

    regions->SetAddresses({{"EU", "file:///none"}, {"AS", "file:///none"}});  // another lobby, with fewer regions
    EXPECT_EQ(Of("EU"), measured);
    EXPECT_EQ(Of("US"), CRegionLatencyInfo::Unknown);
    regions->Stop();
    regions->Start();  // back from a battle: measures at once
    EXPECT_TRUE(Until([&] { return count->failures == 4; }));
    EXPECT_EQ(Of("EU"), measured);
}

TEST_F(Regions, ASilentOneHoldsNobodyUp) {
    const SilentServer silent;
    regions->SetAddresses(
        {{"EU", "file:///etc/hostname"}, {"US", "http://127.0.0.1:" + std::to_string(silent.number) + "/"}});
    regions->Start();
    ASSERT_TRUE(Until([&] { return count->measured == 1; }));
    regions->SetAddresses({{"AS", "file:///none"}});
    EXPECT_EQ(regions->Latencies().size(), 3u);
    EXPECT_EQ(count->failures, 0);  // it is still being asked
    EXPECT_TRUE(Until([&] { return count->failures == 1; }));
}

}  // namespace
