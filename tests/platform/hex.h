// Converts bytes to and from text such as "03 00 00 00 61".
#pragma once
#include <cstdio>
#include <string>

#include "core/bytes.h"

// Skips spaces; i++ here and ++i in the loop together pass both digits. A single digit at the end
// is ignored, and std::stoi throws on other characters.
inline Bytes Hex(std::string_view text) {
    Bytes out;
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] == ' ') continue;
        out.push_back(uint8_t(std::stoi(std::string(text.substr(i++, 2)), nullptr, 16)));
    }
    return out;
}
inline std::string Show(ByteView bytes) {
    std::string out;
    // Two digits, a space and the final null.
    char digits[4];
    for (uint8_t byte : bytes) {
        std::snprintf(digits, sizeof digits, "%02X ", byte);
        out += digits;
    }
    return out.substr(0, out.empty() ? 0 : out.size() - 1);
}
