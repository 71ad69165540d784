/*
 * Searches the current world for a manager component, in two passes so that a hidden one never
 * wins over an active one.
 */
#include "game/foundation/mono_singleton.h"

#include "core/flag.h"

Ref<Component> FindSingleton(const Type& type) {
    World& world = World::Current();
    if (Ref<Component> activeComponent = world.Find(type, ONLY_SHOWN)) return activeComponent;
    return world.Find(type, HIDDEN_TOO);
}

Ref<Component> CreateSingleton(const Type& type) { return Object::Create("_" + type.name)->Add(type); }
