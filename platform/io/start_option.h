// Command-line options of the form "--name value" or "--name=value".
#pragma once
#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> StartOption(std::string_view name);  // `name` without dashes; "" if no value follows
// Returns the first unknown argument: not listed in `helpText` as "  --name ...", and not an option's value.
std::optional<std::string> UnknownArgument(std::string_view helpText);
