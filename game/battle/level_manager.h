// How far a battle has come, and how restless vehicles are because of it.
#pragma once
#include "game/foundation/mono_singleton.h"

class LevelManager : public MonoSingleton<LevelManager> {
public:
    int32_t StageLevel() const { return m_stageLevel; }
    float WaitTime() const;  // seconds from one hop in a lane to the next; another one each time

private:
    int32_t m_stageLevel = 1;  // nothing raises it: every battle is one stage
};
