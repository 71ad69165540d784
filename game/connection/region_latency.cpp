/*
 * Times one HTTP request per region and keeps the result in milliseconds. Start creates a timer
 * whose callback runs MeasureAll, which copies the region list and measures the copies one after
 * another. Measure finds the region again by name to store its time. m_runNumber ties each
 * callback to its Start, so one left over from an earlier run ends without measuring.
 */
#include "game/connection/region_latency.h"

#include <algorithm>
#include <chrono>

#include "core/text.h"
#include "io/http.h"

namespace NORQ::Engine::NetClient {

static constexpr int MEASURING_INTERVAL_MS = 30000;
static constexpr float TIMEOUT_SECONDS = 3;

void RegionLatency::SetAddresses(const Dictionary<std::string, std::string>& addresses) {
    std::scoped_lock lock(m_lock);
    for (const auto& [region, address] : addresses) {
        auto entry = std::ranges::find(m_regions, region, &CRegionLatencyInfo::Region);
        if (entry == m_regions.end())
            m_regions.push_back({region, address});
        else
            entry->LatencyURL = address;  // keeps the old latency until it is measured again
    }
}

void RegionLatency::Start() {
    if (m_timer) return;
    // The callback shares ownership of this object, which must already belong to a shared_ptr.
    // Stop has to drop the timer to release that share.
    m_timer = std::make_unique<Timer>(0, MEASURING_INTERVAL_MS, [self = shared_from_this(), runNumber = ++m_runNumber] {
        self->MeasureAll(runNumber);
    });
}

void RegionLatency::Stop() {
    m_timer.reset();
    // After Start took number 1, this makes it 2, so a callback still waiting at m_measureLock
    // with 1 gives up.
    ++m_runNumber;
}

void RegionLatency::Clear() {
    std::scoped_lock lock(m_lock);
    m_regions.clear();
}

Dictionary<std::string, int32_t> RegionLatency::Latencies() const {
    std::scoped_lock lock(m_lock);
    Dictionary<std::string, int32_t> latencies;
    for (const CRegionLatencyInfo& region : m_regions) latencies[region.Region] = region.LatencyMs;
    return latencies;
}

void RegionLatency::MeasureAll(int32_t runNumber) {
    std::lock_guard measureLock(m_measureLock);  // waits for a measurement that an earlier Start began
    if (runNumber != m_runNumber) return;        // Start or Stop was called meanwhile
    std::unique_lock lock(m_lock);
    // Works on a copy, since each request may take 3 s and Latencies would wait for m_lock that
    // long.
    const std::vector<CRegionLatencyInfo> regions = m_regions;
    lock.unlock();
    for (const CRegionLatencyInfo& region : regions) Measure(region);
}

void RegionLatency::Measure(const CRegionLatencyInfo& region) {
    const auto startTime = std::chrono::steady_clock::now();
    HttpRequest request;
    request.address = region.LatencyURL;
    request.timeoutSeconds = TIMEOUT_SECONDS;
    const HttpResponse answer = Http::Call(request);
    const auto elapsed = std::chrono::steady_clock::now() - startTime;
    // A failed request keeps the previous latency, or Unknown if there was none.
    if (!answer.error.empty()) {
        if (m_loggers.failure) m_loggers.failure(std::runtime_error("Region " + region.Region + ": " + answer.error));
        return;
    }
    const auto latencyMs = int32_t(std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count());
    {
        std::scoped_lock lock(m_lock);
        // Clear may have removed the region during the request; its result is then dropped.
        auto entry = std::ranges::find(m_regions, region.Region, &CRegionLatencyInfo::Region);
        if (entry != m_regions.end()) entry->LatencyMs = latencyMs;
    }
    if (m_loggers.debug) m_loggers.debug(Format("Region : {0} Latency : {1} ms", region.Region, latencyMs));
}

}  // namespace NORQ::Engine::NetClient
