// The battle's stage. It limits how long vehicles wait between two moves within their lanes.
#pragma once
#include "game/foundation/mono_singleton.h"

class LevelManager : public MonoSingleton<LevelManager> {
public:
    int32_t StageLevel() const { return m_stageLevel; }
    float WaitTime() const;  // random upper limit, in seconds, for the pause between two moves

private:
    int32_t m_stageLevel = 1;  // never changes: every battle has one stage
};
