// Shows a pointing hand at the start button until the button has started a match.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class PanelBattle;

class TutorialArenaClick : public MonoBehaviourObject {
public:
    static bool IsCompleteTutorial();
    void SetInfo(Ref<PanelBattle> home, Ref<Object> startButton);
    void CheckHighlight();  // shows the hand for the first arena only
    void SetHighLightActive(bool isActive);

protected:
    void OnStart() override;

private:
    Ref<PanelBattle> m_panelBattle;
    Ref<Object> m_goHighlight, m_goHighlightParent;
};
