// Finds faults in built content that only the game's classes can detect.
#pragma once
#include <vector>

#include "tools/checker/required.h"
#include "world/finding.h"

// Checks layouts, scenes, clips and required names in the builder's target folder. The program must link the whole
// game.
std::vector<Finding> CheckContent(const Path& folder, const std::vector<RequiredName>& requiredNames = {});
