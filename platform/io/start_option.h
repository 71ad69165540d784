// What the program was started with, as "--name value" or "--name=value".
#pragma once
#include <optional>
#include <string>
#include <string_view>

std::optional<std::string> StartOption(std::string_view name);  // without the dashes; empty when no value follows
