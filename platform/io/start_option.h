// What the program was started with, as "--name value" or "--name=value".
#pragma once
#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> StartOption(std::string_view name);  // without the dashes; empty when no value follows
// The first argument that is neither an option of this help, whose lines begin with "  --name ", nor the value of one.
std::optional<std::string> StrayArgument(std::string_view help);
