// What the builder writes into templates and clips, so that nobody keeps long lists by hand.
#pragma once
#include "tools/builder/resources.h"

namespace Content {

// - "<folder/*>" in a list stands for all clips of that folder, by name.
// - A clip with `base=<name>` begins where that one does, for all objects that it does not move itself.
// - VehicleObject and CharacterObject get the lists of their renderers, colliders, parts and clips, as far as the
//   template does not set them.
// `around` holds the resources that the bundle's templates may include besides their own.
void Finish(Resources& bundle, const Resources* around = nullptr);

}  // namespace Content
