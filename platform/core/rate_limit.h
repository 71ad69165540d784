// Limits how often something happens: `perSecond` times on average, and `atOnce` times in a row after a pause.
#pragma once
#include <algorithm>

#include "core/datetime.h"

class RateLimit {
public:
    constexpr RateLimit(double perSecond, double atOnce) : m_perSecond(perSecond), m_atOnce(atOnce), m_left(atOnce) {}

    // Counts one event. Returns false, and counts nothing, if there were too many.
    bool Allow(DateTime now) {
        m_left = std::min(m_atOnce, m_left + std::max(0.0, (now - m_latest).TotalSeconds()) * m_perSecond);
        m_latest = now;
        if (m_left < 1) return false;
        --m_left;
        return true;
    }

private:
    double m_perSecond, m_atOnce, m_left;
    DateTime m_latest;
};
