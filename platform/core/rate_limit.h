// Limits how often something happens: `perSecond` times on average, and `burst` times in a row after a pause.
#pragma once
#include <algorithm>

#include "core/datetime.h"

class RateLimit {
public:
    constexpr RateLimit(double perSecond, double burst) : m_perSecond(perSecond), m_burst(burst), m_allowance(burst) {}

    // Counts an event as `weight` events. Returns false, and counts nothing, if there were too many.
    bool Allow(DateTime now, double weight = 1) {
        m_allowance = std::min(m_burst, m_allowance + std::max(0.0, (now - m_latestTime).TotalSeconds()) * m_perSecond);
        m_latestTime = now;
        if (m_allowance < weight) return false;
        m_allowance -= weight;
        return true;
    }

private:
    double m_perSecond, m_burst, m_allowance;
    DateTime m_latestTime;
};
