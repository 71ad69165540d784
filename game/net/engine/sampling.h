// The last round-trip times, without outliers.
#pragma once
#include <cstdint>
#include <mutex>
#include <vector>

#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

class CSampling {
public:
    static constexpr int32_t DEFAULT_CAPACITY = 100;
    explicit CSampling(int32_t capacity = DEFAULT_CAPACITY) : m_Capacity(capacity) {}

    void Regist(int32_t sample);  // ignores values below 1
    // Sets `deviation` to the standard deviation, removes samples beyond it, returns the new average (0 if none left).
    int32_t GetValue(int32_t& deviation);
    int32_t FirstValue() const;  // the oldest sample
    int32_t LastValue() const;   // the newest sample, even if GetValue has removed it
    void SetLastValue(int32_t value);

private:
    double GetAvg() const;
    double GetSTDDEV(double mean) const;
    mutable std::mutex m_lock;
    std::vector<int32_t> m_Sample;  // oldest first
    int32_t m_Capacity, m_LastValue = 0;
};

}  // namespace NORQ::Engine::NetworkCommon
