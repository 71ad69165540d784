// Highlights the shield button after the first hit on the player, until the player raises the shield.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class TutorialShield : public MonoBehaviourObject {
public:
    static bool IsCompleteTutorialShield();
    Ref<NetworkPlayer> m_player;

protected:
    void OnStart() override;
    void OnEnable() override;

private:
    void MakeHighlight();
    Routine CoAwaitShield();
    Ref<Object> m_goHighlight;
};
