/*
 * Puts a finger on the given parent when the component starts, and on the slot's tap removes it
 * and marks the hint as done. SetInfo has to come before OnStart, which uses the parent and the
 * listener stored there.
 */
#include "game/ui/lobby/hints/tutorial_upgrade_click.h"

#include "game/tutorial/highlight.h"

COMPONENT(TutorialUpgradeClick, MonoBehaviourObject)

static constexpr std::string_view KEY = "TUTO_UPGRADE";

// The first call while the hint is open returns false and sets IsFirst; later ones return true. A
// hint already done leaves IsFirst untouched.
bool TutorialUpgradeClick::IsCompleteTutorial() { return Highlight::IsDone(KEY) || std::exchange(IsFirst, true); }

void TutorialUpgradeClick::OnStart() {
    m_goHighlight = Highlight::Put("UI/TutorialFingerEquip", m_goHighlightParent);
    if (m_listen) m_listen();
}

void TutorialUpgradeClick::Finish() {
    Highlight::Remove(m_goHighlight);
    Highlight::SetDone(KEY);
}
