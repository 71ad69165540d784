// How many are still in the battle.
#pragma once
#include "world/component.h"

class SurvivalManager : public Component {
public:
    int SurvivalPlayer() const { return m_count; }
    void DeathEnemy();

private:
    int m_count = 0;
};
