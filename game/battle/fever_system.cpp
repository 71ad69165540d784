/*
 * Keeps a gauge whose tier rises as points are added and which drains with time. Adding or setting
 * points stores them with the current time as the start of the drain. UpdateTime then works out
 * the points from that start, instead of subtracting from its last result. The tier doesn't sink
 * with the points: it stays until the gauge is empty, and then everything starts again from 0.
 */
#include "game/battle/fever_system.h"

#include <algorithm>

COMPONENT(FeverSystem, Component)

float FeverSystem::ValueOfTier(const std::vector<float>& list, int32_t tier) {
    return tier >= 0 && size_t(tier) < list.size() ? list[size_t(tier)] : 0;
}

int32_t FeverSystem::PointToFever(float points) const {
    int32_t tier = 0;
    // With feverTerm {0, 10, 30}, 12 points give tier 1.
    for (int32_t i = 0; i < int32_t(feverTerm.size()); ++i)
        if (feverTerm[size_t(i)] <= points) tier = i;
    return tier;
}

float FeverSystem::FeverGauge() const {
    const float maxPoints = FeverPointMax();
    return maxPoints > 0 ? m_fCurrentFeverPoint / maxPoints : 0;
}
float FeverSystem::FeverRemainTime() const {
    const float drainRate = DrainRate();
    return drainRate > 0 ? m_fCurrentFeverPoint / drainRate : 0;
}

void FeverSystem::ClearFeverGauge() {
    m_iCurrentFever = 0;
    m_fCurrentFeverPoint = m_fLastAddedFeverPoint = m_fLastAddedFeverPointTime = 0;
}

void FeverSystem::RestartDrain() {
    m_fLastAddedFeverPoint = m_fCurrentFeverPoint;
    m_fLastAddedFeverPointTime = m_fCurrentTime;
}

void FeverSystem::AddFeverPoints(int32_t count, int32_t tier) {
    AddFeverPoint(float(count) * ValueOfTier(oneAddPoint, tier));
}

void FeverSystem::AddFeverPoint(float points) {
    if (IsMaxFever()) return;
    m_fCurrentFeverPoint = std::min(m_fCurrentFeverPoint + (1 + m_fFeverGaugeBonus) * points, MaxFeverGauge());
    if (const int32_t tier = PointToFever(m_fCurrentFeverPoint); tier > m_iCurrentFever) {
        m_iCurrentFever = tier;
        // Comes after the limit above, so the points may exceed it. At 2 points lost per second, a
        // bonus of 3 adds 6 points.
        if (IsMaxFever()) m_fCurrentFeverPoint += DrainRate() * m_fMaxFeverTimeBonus;
    }
    RestartDrain();
}

void FeverSystem::SetFever(int32_t tier, float points) {
    m_iCurrentFever = tier;
    m_fCurrentFeverPoint = std::min(points, MaxFeverGauge());
    RestartDrain();
}

void FeverSystem::UpdateTime(float seconds) {
    if (m_feverhold) m_fLastAddedFeverPointTime = m_fCurrentTime;
    const float elapsed = seconds - m_fLastAddedFeverPointTime;
    m_fCurrentTime = seconds;
    if (elapsed == 0) return;
    m_fCurrentFeverPoint = std::max(m_fLastAddedFeverPoint - elapsed * DrainRate(), 0.f);
    if (m_fCurrentFeverPoint == 0) ClearFeverGauge();
}
