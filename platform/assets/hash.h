// Identifies content: equal bytes have the same hash on every machine.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "core/bytes.h"

struct Hash128 {
    std::array<std::uint8_t, 16> bytes{};
    static Hash128 Of(ByteView content);          // the first 16 bytes of the SHA-256
    static Hash128 Parse(std::string_view text);  // 32 hexadecimal digits; anything else gives zero
    std::string Text() const;                     // lower-case
    bool operator==(const Hash128&) const = default;
};
