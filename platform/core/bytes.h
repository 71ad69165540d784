// Raw data, as read from files and sockets.
#pragma once
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

using Bytes = std::vector<std::uint8_t>;
using ByteView = std::span<const std::uint8_t>;

struct DataError : std::runtime_error {  // unusable data; the text says why
    using runtime_error::runtime_error;
};

std::string ToText(ByteView content);     // converts to UTF-8 by the byte-order mark, if any
ByteView AsBytes(std::string_view text);  // views the same memory
