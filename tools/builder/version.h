// A version is the first 31 bits of the content's hash, so the same content has the same version on every machine.
#pragma once
#include <algorithm>
#include <string_view>

#include "assets/hash.h"

namespace Content {

inline int VersionOf(const Hash128& hash) {
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < 4; ++i) bits = bits << 8 | hash.bytes[i];
    return std::max(1, int(bits >> 1));
}
inline int VersionOf(std::string_view text) { return VersionOf(Hash128::Of(AsBytes(text))); }

}  // namespace Content
