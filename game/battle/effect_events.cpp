#include "game/battle/effect_events.h"

void EffectEvents::OnNotifyEffectEvent(const CPData_NotifyEffectEvent&) {}
