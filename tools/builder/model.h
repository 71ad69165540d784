// .model: a template whose component lines are shapes.
#pragma once
#include "tools/builder/convert.h"

namespace Content {

// On the top object:
// - `like=<other>` starts from the model beside it, `factor=1.2` makes everything that much larger, and
//   `swap=[$rust, $gold]` gives what has one color the next. Shapes of one's own stand beside the other's.
// - `details=<other>` adds only what the other model has beyond the one that it starts from.
// - `view` is the side from which the item's picture is taken (angles).
// - `shader` names the material (Solid without it).
// - `skin=true` merges all shapes into one skinned mesh whose bones are the file's objects. With `skin=name` the mesh
//   stands on an object of that name beside the bones, as what riders wear needs it.
// Objects named "car ..." get the collider that breakable parts of vehicles have.
Resources MakeModel(const Source& source, std::string_view text, const Palette& palette);

}  // namespace Content
