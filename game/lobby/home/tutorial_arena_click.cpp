#include "game/lobby/home/tutorial_arena_click.h"

#include "game/kit/highlight.h"
#include "game/lobby/bars/panel_outgame_top.h"
#include "game/lobby/bars/tutorial_trophy_click.h"
#include "game/lobby/economy/chests/panel_tutorial_win_chest.h"
#include "game/lobby/home/panel_battle.h"
#include "game/managers/state/account_manager.h"
#include "game/screens/prefab_manager.h"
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
        Highlight::Remove(m_goHighlight);
        m_goHighlight = Highlight::Add("UI/TutorialFinger", m_goHighlightParent);
    }
    if (m_panelBattle)
        m_panelBattle->OnClickStart = {this, [this] {
                                           Highlight::Remove(m_goHighlight);
                                           Highlight::SetDone(HINT_KEY);
                                       }};
}

// True while the top bar's hint points at the trophy road. No event reports a change, so OnFrame checks.
static bool IsTrophyHintShown() {
    const Ref<PanelOutgameTop> topBar = PrefabManager::Shown<PanelOutgameTop>();
    const Ref<TutorialTrophyClick> hint =
        topBar ? topBar->Host()->Get<TutorialTrophyClick>() : Ref<TutorialTrophyClick>();
    return hint && hint->IsHandShown();
}

void TutorialArenaClick::OnFrame() {
    if (m_isTrophyHintShown != IsTrophyHintShown()) CheckHighlight();
}

void TutorialArenaClick::CheckHighlight() {
    m_isTrophyHintShown = IsTrophyHintShown();
    SetHighLightActive(IsFirstArenaSelected() && !m_isTrophyHintShown &&
                       !PrefabManager::Shown<PanelTutorialWinChest>());
}
void TutorialArenaClick::SetHighLightActive(bool isActive) { Show(m_goHighlight, isActive); }
