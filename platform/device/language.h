// The languages set on the device.
#pragma once
#include <string>
#include <vector>

std::vector<std::string> PreferredLanguages();  // codes such as "de", the preferred one first
