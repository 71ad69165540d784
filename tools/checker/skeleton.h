// Drafts a layout that binds the fields of a component. Authors start from it; without their work, the screen at least
// opens, shows its texts and closes.
#pragma once
#include <string>
#include <vector>

#include "core/type.h"
#include "tools/checker/required.h"

std::string Skeleton(const Type& component, const std::vector<RequiredName>& required = {});

// Writes to `target` a layout for each screen class that has none in `sources`, and the clips that its code requires.
// Removes drafts there that are no longer needed. Returns the number of layouts. Throws SourceError without changing
// anything if `target` contains other files.
int FillSkeletons(const Path& sources, const Path& target, const std::vector<RequiredName>& required);
