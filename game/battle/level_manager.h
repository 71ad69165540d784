// The stage of a battle, and how often vehicles move within their lanes because of it.
#pragma once
#include "game/foundation/mono_singleton.h"

class LevelManager : public MonoSingleton<LevelManager> {
public:
    int32_t StageLevel() const { return m_stageLevel; }
    float WaitTime() const;  // random time in seconds between two moves within a lane

private:
    int32_t m_stageLevel = 1;  // never changes: every battle has one stage
};
