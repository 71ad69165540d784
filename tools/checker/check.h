// What is wrong with finished content, as far as only the game's classes can tell.
#pragma once
#include <vector>

#include "tools/checker/required.h"
#include "world/finding.h"

// Classes that the built-in text "awaited" lists may still be missing; those that exist by now may not stand there.
// Layouts, scenes, clips and required names of a folder that the builder made. Needs the classes of the whole game.
std::vector<Finding> CheckContent(const Path& built, const std::vector<RequiredName>& required = {});
