// How long the battle still lasts, by the server's clock.
#pragma once
#include "core/datetime.h"
#include "game/foundation/concern_of.h"

class GameManager;

class BattleClock : public ConcernOf<GameManager, BattleClock> {
public:
    float GameTime = 0;  // seconds left

    void SetEndTime(DateTime end);
    void SyncGameTime();
    void StepClock(float seconds);  // each frame of the fight

private:
    DateTime m_end;
    bool m_isThirtyToldOf = false;
};
