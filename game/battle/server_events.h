// All that the battle server tells about participants.
#pragma once
#include "game/foundation/concern_of.h"

class GameManager;

class ServerEvents : public ConcernOf<GameManager, ServerEvents> {
protected:
    void Subscribe();
    void Unsubscribe();
};
