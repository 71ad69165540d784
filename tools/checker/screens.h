// Finds doubtful parts of a screen's layout, such as texts that are too long. All findings are warnings.
#pragma once
#include <string>
#include <vector>

#include "world/finding.h"
#include "world/template.h"

std::vector<Finding> CheckScreen(const std::string& file, const TemplateBase& layout);
