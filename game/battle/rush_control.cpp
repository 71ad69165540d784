#include "game/battle/rush_control.h"

void RushControl::Rush(bool) {}
void RushControl::HoldRush(bool, bool) {}
void RushControl::StepRush(float) {}
