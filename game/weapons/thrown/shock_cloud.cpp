/*
 * ShockCloud accepts all four of its calls and does nothing.
 */
#include "game/weapons/thrown/shock_cloud.h"

COMPONENT(ShockCloud, MonoBehaviourObject)

void ShockCloud::Init(Ref<NetworkPlayer>) {}
void ShockCloud::Add(int) {}
void ShockCloud::Shock() {}
void ShockCloud::Remove() {}
