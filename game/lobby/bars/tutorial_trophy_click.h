// Shows a pointing hand at the trophy road once its first reward is ready, until the player has tapped there.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class PanelOutgameTop;

class TutorialTrophyClick : public MonoBehaviourObject {
public:
    static bool IsCompleteTutorial();
    void SetInfo(Ref<PanelOutgameTop> topBar, Ref<Object> parent);

private:
    void Finish();
    Ref<PanelOutgameTop> m_panelOutgameTop;
    Ref<Object> m_goHighlight, m_goHighlightParent;
    bool m_isShow = false;
};
