/*
 * Finds the ads component in the world and remembers it; Instance creates one if there is none,
 * while Instance_noneCreate may return an empty reference.
 */
#include "game/app/services/ads_manager.h"

#include "world/object.h"
#include "world/world.h"

COMPONENT(AdsManager, Component)

static Ref<AdsManager> s_instance;

Ref<AdsManager> AdsManager::Instance_noneCreate() {
    if (!s_instance) s_instance = World::Current().Find<AdsManager>();
    return s_instance;
}

AdsManager& AdsManager::Instance() {
    if (!Instance_noneCreate()) s_instance = Object::Create("_AdsManager")->Add<AdsManager>();
    return *s_instance;
}
