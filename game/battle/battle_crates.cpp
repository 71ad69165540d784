#include "game/battle/battle_crates.h"

void BattleCrates::InitSupplyBoxes() {}
void BattleCrates::OnNotifySupplyBoxInfo(const CPData_NotifySupplyBoxInfo&) {}
void BattleCrates::OnNotifyDestroySupplyBox(const CPData_NotifyDestroySupplyBox&) {}
void BattleCrates::SetActiveVehicleCoin(bool, Ref<Object>, int64_t) {}
