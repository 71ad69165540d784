/*
 * Searches the process's own command line for one option, or for the first argument that the help
 * text doesn't list. StartOption keeps the arguments of its first call, while UnknownArgument
 * reads them anew; both start at index 1, after the program's name.
 */
#include "io/start_option.h"

#include <fstream>
#include <string>
#include <vector>

// Asks the system for the arguments, so that main doesn't have to pass them on.
static std::vector<std::string> ReadArguments() {
    std::vector<std::string> arguments;
    std::ifstream line("/proc/self/cmdline", std::ios::binary);
    for (std::string argument; std::getline(line, argument, '\0');) arguments.push_back(argument);
    return arguments;
}

std::optional<std::string> StartOption(std::string_view name) {
    static const std::vector<std::string> arguments = ReadArguments();
    const std::string option = "--" + std::string(name);
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        if (arguments[i].starts_with(option + "=")) return arguments[i].substr(option.size() + 1);
        if (arguments[i] != option) continue;
        // In "--a --b" the option a gets "", while in "--a -5" it gets "-5", because a single dash
        // doesn't mark an option.
        const bool hasValue = i + 1 < arguments.size() && !arguments[i + 1].starts_with("--");
        return hasValue ? arguments[i + 1] : "";
    }
    return {};
}

std::optional<std::string> UnknownArgument(std::string_view helpText) {
    const std::vector<std::string> arguments = ReadArguments();
    bool mayBeValue = false;  // the previous argument was "--name" without "="
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const std::string option = arguments[i].substr(0, arguments[i].find('='));
        const bool isOption = option.starts_with("--");
        // The spaces around the option stop "--port" from matching "--portable". With "--port 80
        // 90" the 80 passes as a value and 90 is returned.
        if (isOption ? helpText.find("  " + option + " ") == helpText.npos : !mayBeValue) return arguments[i];
        mayBeValue = isOption && arguments[i] == option;
    }
    return {};
}
