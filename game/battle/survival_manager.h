// Starts at 24 and falls by 1 when an enemy dies or the enemies lose. Never shown: the layout has no label for it.
#pragma once
#include <cstdint>

#include "world/component.h"

class SurvivalManager : public Component {
public:
    int32_t SurvivalPlayer() const { return m_startPeople; }
    void DeathEnemy();

private:
    int32_t m_startPeople = 24;
};
