// CommonDefine functions that return layers, templates and folders.
#pragma once
#include <string_view>

#include "io/files.h"
#include "physics/physics.h"
#include "world/object.h"

namespace CommonDefine {
LayerMask TargetLayer();  // enemies, their shields, supply boxes
// Null if there is no such template.
Ref<Object> GetResourceObject(std::string_view assetID, bool isWeapon = false, bool isFirstPerson = false);
const Path& GetStoragePath();
}  // namespace CommonDefine
