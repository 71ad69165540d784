// The battle's stage. It limits how long vehicles wait between two moves within their lanes.
#pragma once
#include "game/foundation/mono_singleton.h"

class LevelManager : public MonoSingleton<LevelManager> {
public:
    int32_t StageLevel() const { return m_stageLevel; }
    // Random limit in seconds for a short move and the pause after it. The lane's cycle usually ends the pause earlier.
    float WaitTime() const;

private:
    int32_t m_stageLevel = 1;  // never changes: every battle has one stage
};
