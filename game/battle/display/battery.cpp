/*
 * Each frame moves `slider` down or up according to the current step and spreads it over the
 * segments. Draining to the bottom switches to charging; a full gauge drains again if it is
 * visible and stops if it is hidden.
 */
#include "game/battle/display/battery.h"

#include <algorithm>
#include <cmath>

#include "world/world.h"

COMPONENT(UIBattery, Component)

void UIBattery::IsHide(bool isHidden) {
    m_isHide = isHidden;
    if (m_widget) m_widget->SetAlpha(isHidden ? 0 : 1);
}

void UIBattery::Play() {
    IsHide(true);
    if (slider >= 1) IsPossible = true;
    m_step = IsPossible ? Step::Drain : Step::Charge;
}
void UIBattery::PlayChange() {
    IsHide(true);
    IsPossible = false;
    m_step = Step::Charge;
}
void UIBattery::Reset() {
    Stop();
    slider = 1;
    IsPossible = true;
}
void UIBattery::Stop() {
    IsHide(true);
    m_step = Step::None;
}

void UIBattery::OnFrame() {
    const float count = float(gauge.size());
    // Share of the whole gauge per frame: 0.1 seconds with 5 segments of 1 second gives 0.02.
    // Without a duration or segments, one frame does it all.
    const float change = numOfSec > 0 && count > 0 ? WorldClock().delta / (numOfSec * count) : 1;
    if (m_step == Step::Drain)
        Drain(change);
    else if (m_step == Step::Charge)
        Charge(change);
    for (size_t i = 0; i < gauge.size(); ++i) {
        if (!gauge[i]) continue;
        // With `slider` at 0.5 and 5 segments, two are full, the third is at 0.5 and the rest are
        // empty.
        const float fill = std::clamp(slider * count - float(i), 0.f, 1.f);
        gauge[i]->SetEnabled(fill > 0);
        gauge[i]->SetAlpha(fill);
    }
}

void UIBattery::Drain(float amount) {
    slider -= amount;
    if (slider > 0) return;
    slider = 0;
    IsPossible = false;
    m_step = Step::Charge;
}

void UIBattery::Charge(float amount) {
    slider = std::min(slider + amount, 1.f);
    const bool isFull = slider >= 1;
    if (isFull) {
        IsPossible = true;
        m_step = m_isHide ? Step::None : Step::Drain;
    }
    if (!m_isHide && m_widget) m_widget->SetAlpha(isFull ? 1 : std::abs(std::sin(slider * 20 * numOfSec)));
}
