/*
 * Raises a multiplier with each hit, 0.3 at the third by default, and resets it when the restarted
 * timer runs out.
 */
#include "game/battle/player/damage_combo.h"

COMPONENT(DamageCombo, BaseObject)

void DamageCombo::StartDamageCombo() {
    ++ComboCount;
    DamageMultiply = float(ComboCount) * m_damageMultiplay;
    actionCombo(ComboCount, DamageMultiply);
    Restart("coDurationUpdate", coDurationUpdate());
}

Routine DamageCombo::coDurationUpdate() {
    IsCombo = true;
    co_await Seconds(DurationTime);
    ComboCount = 0;
    actionComboDisable();
    IsCombo = false;
    DamageMultiply = 0;
}
