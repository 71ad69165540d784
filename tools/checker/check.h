// What is wrong with finished content, as far as only the game's classes can tell.
#pragma once
#include <vector>

#include "tools/checker/required.h"
#include "world/finding.h"

// Layouts, scenes, clips and required names of a folder that the builder made. Needs the classes of the whole game.
std::vector<Finding> CheckContent(const Path& built, const std::vector<RequiredName>& required = {});
