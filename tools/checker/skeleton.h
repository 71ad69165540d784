// A layout that binds every field of a component, plain but complete: authors start from it, and until they do, the
// screen opens, shows its texts and closes.
#pragma once
#include <string>
#include <vector>

#include "core/type.h"
#include "tools/checker/required.h"

std::string Skeleton(const Type& component, const std::vector<RequiredName>& required = {});

// Writes a layout for each screen class that has none in `sources`, and the clips that its code asks for, below
// `target`. What stands there and is no longer wanted goes. Gives the number of layouts.
int FillSkeletons(const Path& sources, const Path& target, const std::vector<RequiredName>& required);
