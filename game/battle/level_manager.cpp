/*
 * Picks a random waiting time from a range that depends on the stage level and stretches it by a
 * quarter.
 */
#include "game/battle/level_manager.h"

#include "core/random.h"

COMPONENT(LevelManager, Component)

float LevelManager::WaitTime() const {
    static constexpr Vector2 WAIT_SECONDS[] = {{2, 4}, {7, 10}, {3, 4}, {2, 3}};  // by level; the first is the default
    // Levels outside 1 to 3 use entry 0. Level 1 takes {7, 10}, which the factor below turns into
    // 8.75 to 12.5 seconds.
    const Vector2 range = WAIT_SECONDS[m_stageLevel >= 1 && m_stageLevel <= 3 ? m_stageLevel : 0];
    return Random::Float(range.x, range.y) * 1.25f;
}
