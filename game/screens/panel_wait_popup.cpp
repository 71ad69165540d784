/*
 * Cycles the waiting text through one, two and three dots, one step per second.
 */
#include "game/screens/panel_wait_popup.h"

#include "game/foundation/time_helper.h"

COMPONENT(PanelWaitPopup, UIPopupPanel)

void PanelWaitPopup::SetPopup(const std::string& text) {
    m_text = text;
    m_time = 0;
    m_count = 1;
    labelText->SetText(GetText());
}

void PanelWaitPopup::OnUpdate() {
    m_time += TimeHelper::updateDeltaTime();
    if (m_time < 1) return;
    // Keeps the fraction: 1.02 seconds leave 0.02 for the next step.
    m_time = std::fmod(m_time, 1.f);
    ++m_count;
    labelText->SetText(GetText());
    // The next step raises this to 1 before showing it.
    if (m_count >= MAX_COUNT) m_count = 0;
}
