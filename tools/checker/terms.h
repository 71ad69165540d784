// Terms that stand twice in the sources: only one of their texts would be read.
#pragma once
#include <vector>

#include "io/files.h"
#include "world/finding.h"

std::vector<Finding> CheckTerms(const Path& sources);
