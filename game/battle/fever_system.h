// A gauge with tiers that fills by actions and drains over time. Not used yet.
#pragma once
#include <cstdint>
#include <vector>

#include "world/component.h"

class FeverSystem : public Component {
public:
    // These lists have one value per tier.
    std::vector<float> oneAddPoint;            // points per action
    std::vector<float> feverTerm;              // points needed to reach the tier
    std::vector<float> decreaseGaugeInSecond;  // points lost per second
    std::vector<float> feverBonusScore;
    FIELDS(oneAddPoint, feverTerm, decreaseGaugeInSecond, feverBonusScore)

    void UpdateTime(float seconds);  // the current time, not the time since the last call
    void AddFeverPoint(float points);
    void AddFeverPoint() { AddFeverPoints(1); }
    void AddFeverPoints(int32_t count) { AddFeverPoints(count, m_iCurrentFever); }
    void AddFeverPoints(int32_t count, int32_t tier);
    void SetFever(int32_t tier, float points);
    void ClearFeverGauge();
    void EndFever() { ClearFeverGauge(); }
    void AddFeverGaugeBonus(float bonus) { m_fFeverGaugeBonus += bonus; }
    void AddMaxFeverTimeUp(float seconds) { m_fMaxFeverTimeBonus += seconds; }
    void SetFeverGageHold(bool isHeld) { m_feverhold = isHeld; }

    int32_t PointToFever(float points) const;
    int32_t CurrentFever() const { return m_iCurrentFever; }
    int32_t MaxFever() const { return int32_t(oneAddPoint.size()) - 1; }
    bool IsMaxFever() const { return m_iCurrentFever == MaxFever(); }
    float CurrentPointMax() const { return ValueOfTier(feverTerm, m_iCurrentFever); }
    float FeverPointMax() const { return feverTerm.empty() ? 0 : feverTerm.back(); }
    float MaxFeverGauge() const { return ValueOfTier(feverTerm, MaxFever()); }
    float FeverGauge() const;       // share of FeverPointMax
    float FeverRemainTime() const;  // seconds
    float GetScoreBonus(int32_t tier) const { return ValueOfTier(feverBonusScore, tier); }
    float CurrentScoreBonus() const { return GetScoreBonus(m_iCurrentFever); }
    float FeverGaugeBonus() const { return m_fFeverGaugeBonus; }

protected:
    void OnWake() override { ClearFeverGauge(); }

private:
    static float ValueOfTier(const std::vector<float>& list, int32_t tier);  // 0 outside the list
    float DrainRate() const { return ValueOfTier(decreaseGaugeInSecond, m_iCurrentFever); }
    void RestartDrain();

    int32_t m_iCurrentFever = 0;
    float m_fCurrentFeverPoint = 0;
    float m_fLastAddedFeverPoint = 0, m_fLastAddedFeverPointTime = 0;  // points and time at the start of the drain
    float m_fFeverGaugeBonus = 0, m_fMaxFeverTimeBonus = 0;
    float m_fCurrentTime = 0;
    bool m_feverhold = false;
};
