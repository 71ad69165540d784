// Counts down the remaining time of the battle by the server's clock.
#pragma once
#include "core/datetime.h"
#include "game/foundation/concern_of.h"

class GameManager;

class BattleClock : public ConcernOf<GameManager, BattleClock> {
public:
    float GameTime = 0;  // seconds left; 0 or less during sudden death

    void SetEndTime(DateTime end) { m_endTime = end; }
    void SyncGameTime();
    void StepClock(float seconds);  // called each frame of the fight
    bool IsTimeOut() const { return GameTime <= 0; }
    bool IsRemainTime30s() const { return m_isBGMPitch; }  // the last 30 seconds have been announced

private:
    float SecondsToEnd() const;
    void AnnounceLastSeconds();

    DateTime m_endTime;
    bool m_isBGMPitch = false;
};
