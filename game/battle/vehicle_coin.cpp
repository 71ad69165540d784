#include "game/battle/vehicle_coin.h"

COMPONENT(VehicleCoin, MonoBehaviourObject)

void VehicleCoin::Play(const Ref<Object>&, int64_t) {}
