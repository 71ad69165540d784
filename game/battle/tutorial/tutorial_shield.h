// Points at the shield's button once the player has been struck, until he has raised the shield for the first time.
#pragma once
#include "game/foundation/mono_behaviour_object.h"

class NetworkPlayer;

class TutorialShield : public MonoBehaviourObject {
public:
    static bool IsCompleteTutorialShield();
    Ref<NetworkPlayer> m_player;  // the local one

protected:
    void OnStart() override;

private:
    void MakeHighlight();
    Routine CoAwaitShield();
    Ref<Object> m_goHighlight;
};
