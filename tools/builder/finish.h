// Completes templates and clips with lists that would be tedious to write by hand.
#pragma once
#include "tools/builder/resources.h"

namespace Content {

// - "<folder/*>" in a list is replaced by all clips of that folder, sorted by name.
// - A clip with `base=<name>` gets the first frame of the clip `name` for all positions, angles and scales that it does
//   not animate itself.
// - VehicleObject and CharacterObject get the lists of their renderers, colliders, parts and clips, unless the template
//   sets them.
// `otherResources`: resources outside the bundle that its templates may include.
void Finish(Resources& bundle, const Resources* otherResources = nullptr);

}  // namespace Content
