// Drafts a layout that binds the fields of a component, for an author to complete. Even an unchanged draft lets the
// screen open, show its texts and close.
#pragma once
#include <string>
#include <vector>

#include "core/type.h"
#include "tools/checker/required.h"

std::string DraftLayout(const Type& component, const std::vector<RequiredName>& requiredNames = {});

// Writes to `target` a layout for each screen class that has none in `sources`, and the clips that its code requires.
// Removes all other files there. Returns the number of layouts. Throws SourceError without changing anything if
// `target` contains files outside builtin/UI and builtin/Clips.
int DraftMissingLayouts(const Path& sources, const Path& target, const std::vector<RequiredName>& requiredNames);
