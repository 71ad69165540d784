// Bytes as one reads them in a table: "03 00 00 00 61".
#pragma once
#include <cstdio>
#include <string>

#include "core/bytes.h"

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
    char two[4];
    for (uint8_t one : bytes) {
        std::snprintf(two, sizeof two, "%02X ", one);
        out += two;
    }
    return out.substr(0, out.empty() ? 0 : out.size() - 1);
}
