// Counts hits that follow each other closely.
#pragma once
#include "game/battle/player/base_object.h"

class DamageCombo : public BaseObject {
public:
    Event<int32_t, float> actionCombo;  // how many, and how much of the time for the next one is left

    virtual void StartDamageCombo();
};
