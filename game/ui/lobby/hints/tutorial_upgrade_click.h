// Points a finger at an item that can be upgraded, until the player has tapped one.
//
//     if (canLevelUp && !TutorialUpgradeClick::IsCompleteTutorial())
//         Host()->Add<TutorialUpgradeClick>()->SetInfo(Ref(this), Host());
#pragma once
#include <functional>

#include "game/foundation/mono_behaviour_object.h"

class TutorialUpgradeClick : public MonoBehaviourObject {
public:
    static inline bool IsFirst = false;  // a slot has asked in this run
    // Asking changes the answer: it says no only once in a run, so that one slot alone gets the finger.
    static bool IsCompleteTutorial();

    // The slot calls its `OnClickTutorial` when it is tapped.
    template <class Slot>
    void SetInfo(Ref<Slot> slot, Ref<Object> parent) {
        m_goHighlightParent = std::move(parent);
        m_listen = [this, slot] {
            if (slot) slot->OnClickTutorial = {this, &TutorialUpgradeClick::Finish};
        };
    }

protected:
    void OnStart() override;

private:
    void Finish();
    std::function<void()> m_listen;
    Ref<Object> m_goHighlight, m_goHighlightParent;
};
