#include "game/battle/player/damage_combo.h"

COMPONENT(DamageCombo, BaseObject)

void DamageCombo::StartDamageCombo() {}
