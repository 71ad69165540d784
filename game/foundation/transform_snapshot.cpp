/*
 * Copies an object's placement into a snapshot and writes it back, to the same object or another.
 * Store() and Set() need the same space, since the snapshot doesn't record which one its position
 * and rotation belong to.
 */
#include "game/foundation/transform_snapshot.h"

using Utility::Space;

void TransformSnapshot::Store(const Ref<Object>& object, Space space) {
    const bool isLocal = space == Space::Self;
    rotation = isLocal ? object->LocalRotation() : object->Rotation();
    position = isLocal ? object->LocalPosition() : object->Position();
    scale = object->LocalScale();
    active = object->IsActive();
}

void TransformSnapshot::Set(const Ref<Object>& object, Space space) const {
    if (space == Space::Self) {
        object->SetLocalPosition(position);
        object->SetLocalRotation(rotation);
    } else {
        object->SetPosition(position);
        object->SetRotation(rotation);
    }
    object->SetLocalScale(scale);
}

void TransformUtility::SetAxis(const Ref<Object>& object, float value, Space space, int axis) {
    // Another axis leaves the object unchanged.
    if (axis < 0 || axis > 2) return;
    // Reads the whole position first, so that the other two coordinates survive the write.
    Vector3 position = space == Space::Self ? object->LocalPosition() : object->Position();
    position[axis] = value;
    if (space == Space::Self)
        object->SetLocalPosition(position);
    else
        object->SetPosition(position);
}
