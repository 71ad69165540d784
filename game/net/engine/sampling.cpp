/*
 * Keeps the newest samples up to a capacity and averages them after cutting away outliers. The
 * public methods take m_lock, whereas GetAvg and GetSTDDEV expect it to be held already, as a
 * std::mutex must not be locked twice by one thread. GetValue also shrinks the stored window.
 */
#include "game/net/engine/sampling.h"

#include <cmath>
#include <numeric>

namespace NORQ::Engine::NetworkCommon {

void CSampling::Regist(int32_t sample) {
    if (sample < 1) return;
    std::lock_guard guard(m_lock);
    if (int32_t(m_Sample.size()) >= m_Capacity) m_Sample.erase(m_Sample.begin());
    m_Sample.push_back(sample);
    m_LastValue = sample;
}

int32_t CSampling::GetValue(int32_t& deviation) {
    std::lock_guard guard(m_lock);
    const double mean = GetAvg();
    deviation = int32_t(GetSTDDEV(mean));
    // For 10, 10, 10 and 50 the mean is 20 and the deviation 17, so 50 goes and 10 is returned.
    std::erase_if(m_Sample, [&](int32_t value) { return value < mean - deviation || value > mean + deviation; });
    return int32_t(GetAvg());
}

int32_t CSampling::FirstValue() const {
    std::lock_guard guard(m_lock);
    return m_Sample.empty() ? 0 : m_Sample.front();
}
int32_t CSampling::LastValue() const {
    std::lock_guard guard(m_lock);
    return m_LastValue;
}
void CSampling::SetLastValue(int32_t value) {
    std::lock_guard guard(m_lock);
    m_LastValue = value;
}

double CSampling::GetAvg() const {
    return m_Sample.empty() ? 0 : std::accumulate(m_Sample.begin(), m_Sample.end(), 0.0) / double(m_Sample.size());
}
double CSampling::GetSTDDEV(double mean) const {
    if (m_Sample.empty()) return 0;
    double sum = 0;
    for (int32_t value : m_Sample) sum += (value - mean) * (value - mean);
    return std::sqrt(sum / double(m_Sample.size()));
}

}  // namespace NORQ::Engine::NetworkCommon
