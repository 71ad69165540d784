// Measures how long a request to each region takes, every 30 s while the lobby is connected.
#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "game/net/engine/dictionary.h"
#include "io/timer.h"

namespace NORQ::Engine::NetClient {

struct CRegionLatencyInfo {
    static constexpr int32_t Unknown = 2147483647;
    std::string Region, LatencyURL;
    int32_t LatencyMs = Unknown;
};

class RegionLatency : public std::enable_shared_from_this<RegionLatency> {
public:
    // Both are called on the measuring thread.
    struct Loggers {
        std::function<void(const std::exception&)> failure;
        std::function<void(const std::string&)> debug;
    };
    explicit RegionLatency(Loggers loggers) : m_loggers(std::move(loggers)) {}

    void SetAddresses(const Dictionary<std::string, std::string>& addresses);  // keeps regions missing in `addresses`
    void Start();                                                              // measures every 30 s until Stop
    void Stop();  // returns at once; a running measurement still finishes
    void Clear();
    Dictionary<std::string, int32_t> Latencies() const;

private:
    void MeasureAll(int32_t runNumber);
    void Measure(const CRegionLatencyInfo& region);

    const Loggers m_loggers;
    mutable std::mutex m_lock;  // guards m_regions; not held during requests
    std::vector<CRegionLatencyInfo> m_regions;
    std::mutex m_measureLock;              // held while measuring, so that measurements don't overlap
    std::atomic<int32_t> m_runNumber = 0;  // changes with each start and stop
    std::unique_ptr<Timer> m_timer;
};

}  // namespace NORQ::Engine::NetClient
