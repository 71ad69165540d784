/*
 * Adds the hand at start if the first arena is selected, and removes it and records the hint as
 * done when the home screen reports a start. SetInfo has to run before OnStart, which reads both
 * the hand's parent and the home screen.
 */
#include "game/lobby/home/tutorial_arena_click.h"

#include "game/kit/highlight.h"
#include "game/lobby/home/panel_battle.h"
#include "game/managers/state/account_manager.h"
#include "ui/widget.h"

COMPONENT(TutorialArenaClick, MonoBehaviourObject)

static constexpr std::string_view HINT_KEY = "TUTO_ARENA";
static bool IsFirstArenaSelected() { return AccountManager::Instance().SelectArenaIndex == 0; }

bool TutorialArenaClick::IsCompleteTutorial() { return Highlight::IsDone(HINT_KEY); }

void TutorialArenaClick::SetInfo(Ref<PanelBattle> home, Ref<Object> startButton) {
    m_panelBattle = home;
    m_goHighlightParent = startButton;
}

void TutorialArenaClick::OnStart() {
    if (IsFirstArenaSelected()) {
        // Removes an earlier hand, so that a single one is left.
        Highlight::Remove(m_goHighlight);
        m_goHighlight = Highlight::Add("UI/TutorialFinger", m_goHighlightParent);
    }
    if (m_panelBattle)
        m_panelBattle->OnClickStart = {this, [this] {
                                           Highlight::Remove(m_goHighlight);
                                           Highlight::SetDone(HINT_KEY);
                                       }};
}

// Only shows or hides the hand that OnStart added, and never creates one.
void TutorialArenaClick::CheckHighlight() { SetHighLightActive(IsFirstArenaSelected()); }
void TutorialArenaClick::SetHighLightActive(bool isActive) { Show(m_goHighlight, isActive); }
