// Stores and restores an object's position, rotation and scale, or changes a single coordinate.
#pragma once
#include "game/foundation/utility_objects.h"

struct TransformSnapshot {
    using Space = Utility::Space;

    Quaternion rotation{1, 0, 0, 0};
    Vector3 position, scale;  // the scale is always the local one
    bool active = false;

    void Store(const Ref<Object>& object, Space space);
    void Set(const Ref<Object>& object, Space space) const;  // doesn't apply `active`
};

namespace TransformUtility {
void SetAxis(const Ref<Object>& object, float value, Utility::Space space, int axis);  // axis: 0 x, 1 y, 2 z
inline void X(const Ref<Object>& object, float value) { SetAxis(object, value, Utility::Space::World, 0); }
inline void Y(const Ref<Object>& object, float value) { SetAxis(object, value, Utility::Space::World, 1); }
inline void Z(const Ref<Object>& object, float value) { SetAxis(object, value, Utility::Space::World, 2); }
inline void Local_X(const Ref<Object>& object, float value) { SetAxis(object, value, Utility::Space::Self, 0); }
inline void Local_Y(const Ref<Object>& object, float value) { SetAxis(object, value, Utility::Space::Self, 1); }
inline void Local_Z(const Ref<Object>& object, float value) { SetAxis(object, value, Utility::Space::Self, 2); }
}  // namespace TransformUtility
