// Checks IDs of the social network: they come from servers and other players, and become parts of addresses and paths.
#pragma once
#include <algorithm>
#include <cctype>
#include <string_view>

inline bool IsSocialID(std::string_view id) {
    constexpr size_t MAX_LENGTH = 64;
    return !id.empty() && id.size() <= MAX_LENGTH &&
           std::ranges::all_of(id, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}
