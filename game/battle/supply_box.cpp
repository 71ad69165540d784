#include "game/battle/supply_box.h"

COMPONENT(SupplyBox, MonoBehaviourObject)

void SupplyBox::Play(Vector3) {}
void SupplyBox::Hit_Local(Vector3, Ref<NetworkPlayer>) {}
void SupplyBox::Hit_Net() {}
void SupplyBox::Explosion(CommonDefine::Team) {}
void SupplyBox::Stop() {}
