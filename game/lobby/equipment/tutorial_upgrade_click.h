// Shows a pointing hand at an item that can be upgraded, until the player has tapped it.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class UIOutgameEquipSlot;

class TutorialUpgradeClick : public MonoBehaviourObject {
public:
    static inline bool IsFirst = false;  // true once IsCompleteTutorial has returned false
    // Returns false at most once while the program runs, so that a single slot shows the hand.
    static bool IsCompleteTutorial();
    void SetInfo(Ref<UIOutgameEquipSlot> slot, Ref<Object> parent);

protected:
    void OnStart() override;

private:
    void OnTap();

    Ref<UIOutgameEquipSlot> m_equipSlot;
    Ref<Object> m_goHighlight, m_goHighlightParent;
};
