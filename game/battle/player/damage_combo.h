// Counts consecutive hits, and raises a damage multiplier with each hit. Battles never call StartDamageCombo.
#pragma once
#include "game/battle/player/base_object.h"

class DamageCombo : public BaseObject {
public:
    Event<int32_t /*count*/, float /*multiply*/> actionCombo;
    Event<> actionComboDisable;
    float DamageMultiply = 0, DurationTime = 0;  // DurationTime: seconds without a hit that end a combo
    bool IsCombo = false;
    int32_t ComboCount = 0;

    void SetDurationTime(float seconds) { DurationTime = seconds; }
    void SetDamageMultiply(float factor) { m_damageMultiplay = factor; }
    virtual void StartDamageCombo();

protected:
    void OnAwake() override {}

private:
    Routine coDurationUpdate();
    float m_damageMultiplay = 0.1f;
};
