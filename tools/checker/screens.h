// What a player would notice of a screen's layout. Warnings only.
#pragma once
#include <string>
#include <vector>

#include "world/finding.h"
#include "world/template.h"

std::vector<Finding> CheckScreen(const std::string& file, const TemplateBase& layout);
