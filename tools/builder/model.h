// Converts .model files: templates whose components are shapes.
#pragma once
#include "tools/builder/convert.h"

namespace Content {

// Fields of the root object:
// - `like=<../bow/bowModel>` starts from another model and adds the file's own shapes.
//   `factor=1.2` scales the result and replaces that model's factor. `swap=[$rust, $gold]` replaces $rust by $gold.
// - `details=<other>` adds only the shapes by which the other model differs from the one that it is based on.
// - `view`: the angles from which the item's picture is taken.
// - `shader`: the material; Solid by default.
// - `skin=true` merges all shapes into one skinned mesh whose bones are the file's objects. With `skin=name` the mesh
//   is on an object of that name next to the bones, as riders' equipment needs it.
// Objects named "car ..." get the collider of a vehicle's breakable parts.
Resources MakeModel(const Source& source, std::string_view text, const Palette& palette);

}  // namespace Content
