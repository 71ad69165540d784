/*
 * Closes a panel and a list of further panels after a delay. The back key, a tap or the enabling
 * of the component only stores a due time. OnFrame compares that time with the clock and runs
 * DoOut, which resets it to 0 before closing, so one request closes the panels once.
 */
#include "game/screens/ui_popup_panel_out.h"

#include "game/foundation/input_helper.h"
#include "game/foundation/time_helper.h"
#include "game/screens/ui_popup_panel_manager.h"

COMPONENT(UIPopupPanelOutFromBackButton, Component)
COMPONENT(UIPopupPanelOutFromButton, Component)

static bool IsDue(double time) { return time > 0 && TimeHelper::time() >= time; }

// -- closing with the back key

void UIPopupPanelOutFromBackButton::OnStart() { outPopupPanel = Host()->Above<UIPopupPanel>(); }

void UIPopupPanelOutFromBackButton::OnFrame() {
    // Pressing again during the delay moves the due time back.
    if (outPopupPanel && InputHelper::IsPressedBackButton() && outPopupPanel->IsFocus() &&
        !UIPopupPanelManager::IsActiveInputDefence())
        m_fOutTime = TimeHelper::time() + delayTime;
    if (IsDue(m_fOutTime)) DoOut();
}

void UIPopupPanelOutFromBackButton::DoOut() {
    m_fOutTime = 0;
    if (outPopupPanel) outPopupPanel->Out(isFirstOut);
    for (const Ref<UIPopupPanel>& panel : outSubPopupPanel)
        if (panel) panel->Out();
}

// -- closing with a button

void UIPopupPanelOutFromButton::OnWake() { Clicked(Host()); }  // adds the touch area that taps need
void UIPopupPanelOutFromButton::OnStart() {
    if (!outPopupPanel) outPopupPanel = Host()->Above<UIPopupPanel>();
}
void UIPopupPanelOutFromButton::OnEnable() {
    if (bIsDelayAutoOut) m_fOutTime = TimeHelper::time() + delayAutoTime;
}
// Replaces a pending automatic closing: with that due at 5 s, a tap at 4 s with a delayTime of 2
// closes at 6 s.
void UIPopupPanelOutFromButton::Click() { m_fOutTime = TimeHelper::time() + delayTime; }

void UIPopupPanelOutFromButton::OnFrame() {
    if (IsDue(m_fOutTime)) DoOut();
}

void UIPopupPanelOutFromButton::DoOut() {
    m_fOutTime = 0;
    if (outPopupPanel) outPopupPanel->OutNow();
    for (const Ref<UIPopupPanel>& panel : outSubPopupPanel)
        if (panel) panel->OutNow();
}
