/*
 * Puts a pointing finger on the top bar and takes it away when the bar reports a tap through
 * OnClickTrophy, then marks the hint as done for good.
 */
#include "game/lobby/bars/tutorial_trophy_click.h"

#include "game/kit/highlight.h"
#include "game/lobby/bars/panel_outgame_top.h"

COMPONENT(TutorialTrophyClick, MonoBehaviourObject)

static constexpr std::string_view HINT_KEY = "TUTO_TROPHY";

bool TutorialTrophyClick::IsCompleteTutorial() { return Highlight::IsDone(HINT_KEY); }

void TutorialTrophyClick::SetInfo(Ref<PanelOutgameTop> topBar, Ref<Object> parent) {
    m_panelOutgameTop = topBar;
    m_goHighlightParent = parent;
    // The top bar calls this again on later refreshes, so the previous finger is removed before a
    // new one is added.
    Highlight::Remove(m_goHighlight);
    m_goHighlight = Highlight::Add("UI/TutorialFingerTrophy", parent);
    m_isShow = true;
    topBar->OnClickTrophy = {this, &TutorialTrophyClick::Finish};
}

void TutorialTrophyClick::Finish() {
    // The callback stays set on the bar after the first tap. Clearing the flag makes later taps do
    // nothing.
    if (!std::exchange(m_isShow, false)) return;
    Highlight::Remove(m_goHighlight);
    Highlight::SetDone(HINT_KEY);
}
