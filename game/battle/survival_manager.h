// A counter: starts at 24, falls by 1 when an enemy dies or the enemies lose. Never shown, as the layout has no label.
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
