// The battle's stage. It determines how often vehicles change their position within their lanes.
#pragma once
#include "game/foundation/mono_singleton.h"

class LevelManager : public MonoSingleton<LevelManager> {
public:
    int32_t StageLevel() const { return m_stageLevel; }
    float WaitTime() const;  // random seconds from one move within the lane to the next

private:
    int32_t m_stageLevel = 1;  // never changes: every battle has one stage
};
