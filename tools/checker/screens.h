// Finds faults in a screen's layout that players would notice. All findings are warnings.
#pragma once
#include <string>
#include <vector>

#include "world/finding.h"
#include "world/template.h"

std::vector<Finding> CheckScreen(const std::string& file, const TemplateBase& layout);
