// .model: a template whose component lines are shapes.
#pragma once
#include "tools/builder/convert.h"

// On the top object, `shader` names the material (Solid without it), and `skin=true` melts all shapes into one skinned
// mesh whose bones are the file's objects. Objects named "car ..." get the collider that breakable parts of vehicles
// have.
Resources MakeModel(const Source& source, std::string_view text, const Palette& palette);
