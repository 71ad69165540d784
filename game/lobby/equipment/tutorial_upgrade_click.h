// Points a finger at an item that can be upgraded, until the player has tapped one.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class UIOutgameEquipSlot;

class TutorialUpgradeClick : public MonoBehaviourObject {
public:
    static inline bool IsFirst = false;  // a slot has asked in this run
    // Asking changes the answer: it says no only once in a run, so that one slot alone gets the finger.
    static bool IsCompleteTutorial();
    void SetInfo(Ref<UIOutgameEquipSlot> slot, Ref<Object> parent);

protected:
    void OnStart() override;

private:
    Ref<UIOutgameEquipSlot> m_equipSlot;
    Ref<Object> m_goHighlight, m_goHighlightParent;
};
