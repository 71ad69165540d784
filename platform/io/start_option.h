// Command-line options of the form "--name value" or "--name=value".
#pragma once
#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> StartOption(std::string_view name);  // `name` without dashes; "" if no value follows
// Returns the first argument that is neither an option in `helpText`, which has lines like "  --name ...", nor a value.
std::optional<std::string> UnknownArgument(std::string_view helpText);
