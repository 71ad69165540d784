// The battle's stage. It limits how long vehicles wait between two moves within their lanes.
#pragma once
#include "game/foundation/mono_singleton.h"

class LevelManager : public MonoSingleton<LevelManager> {
public:
    int32_t StageLevel() const { return m_stageLevel; }
    // Random number of seconds between the starts of two short moves. The lane's cycle usually starts the next earlier.
    float WaitTime() const;

private:
    int32_t m_stageLevel = 1;  // never changes: every battle has one stage
};
