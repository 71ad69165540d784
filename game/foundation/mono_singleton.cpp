#include "game/foundation/mono_singleton.h"

Ref<Component> FindSingle(const Type& type) {
    World& world = World::Current();
    if (Ref<Component> shown = world.Find(type, false)) return shown;
    return world.Find(type, true);
}

Ref<Component> CreateSingle(const Type& type) { return Object::Create("_" + type.name)->Add(type); }
