// Layers, templates and folders that CommonDefine names.
#pragma once
#include <string_view>

#include "io/files.h"
#include "physics/physics.h"
#include "world/object.h"

namespace CommonDefine {
LayerMask TargetLayer();  // all that the player's shots can aim at
// None: no such template.
Ref<Object> GetResourceObject(std::string_view assetID, bool isWeapon = false, bool isFps = false);
const Path& GetStoragePath();
}  // namespace CommonDefine
