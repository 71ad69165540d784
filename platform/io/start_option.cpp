#include "io/start_option.h"

#include <fstream>
#include <string>
#include <vector>

// Asks the system for the arguments, so that main doesn't have to pass them on.
static std::vector<std::string> ReadArguments() {
    std::vector<std::string> all;
    std::ifstream line("/proc/self/cmdline", std::ios::binary);
    for (std::string argument; std::getline(line, argument, '\0');) all.push_back(argument);
    return all;
}

std::optional<std::string> StartOption(std::string_view name) {
    static const std::vector<std::string> all = ReadArguments();
    const std::string option = "--" + std::string(name);
    for (std::size_t i = 1; i < all.size(); ++i) {
        if (all[i].starts_with(option + "=")) return all[i].substr(option.size() + 1);
        if (all[i] != option) continue;
        const bool hasValue = i + 1 < all.size() && !all[i + 1].starts_with("--");
        return hasValue ? all[i + 1] : "";
    }
    return {};
}

std::optional<std::string> UnknownArgument(std::string_view help) {
    const std::vector<std::string> all = ReadArguments();
    bool isValue = false;  // the previous argument was "--name" without "="
    for (std::size_t i = 1; i < all.size(); ++i) {
        const std::string option = all[i].substr(0, all[i].find('='));
        const bool isOption = option.starts_with("--");
        if (isOption ? help.find("  " + option + " ") == help.npos : !isValue) return all[i];
        isValue = isOption && all[i] == option;
    }
    return {};
}
