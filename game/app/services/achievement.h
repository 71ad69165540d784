// Reports what the player has reached to the store's game services.
#pragma once
#include "game/foundation/mono_singleton.h"

class Achievement : public MonoSingleton<Achievement> {
public:
    void ArenaMaster(int arenaID, int trophies);
    void TrophyMaster();  // of the account's totals, as the next one
    void TheHunter();
};
