// What the device's owner reads.
#pragma once
#include <string>
#include <vector>

std::vector<std::string> PreferredLanguages();  // codes such as "de", the favourite first
