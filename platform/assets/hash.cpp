#include "assets/hash.h"

#include <openssl/sha.h>

#include <algorithm>

#include "io/cipher.h"

Hash128 Hash128::Of(ByteView content) {
    std::array<std::uint8_t, SHA256_DIGEST_LENGTH> whole;
    SHA256(content.data(), content.size(), whole.data());
    Hash128 hash;
    std::copy_n(whole.begin(), hash.bytes.size(), hash.bytes.begin());
    return hash;
}

static int Digit(char one) {
    if (one >= '0' && one <= '9') return one - '0';
    if (one >= 'a' && one <= 'f') return one - 'a' + 10;
    if (one >= 'A' && one <= 'F') return one - 'A' + 10;
    return -1;
}

Hash128 Hash128::Parse(std::string_view text) {
    Hash128 hash;
    if (text.size() != 2 * hash.bytes.size()) return {};
    for (std::size_t i = 0; i < hash.bytes.size(); ++i) {
        const int high = Digit(text[2 * i]), low = Digit(text[2 * i + 1]);
        if (high < 0 || low < 0) return {};
        hash.bytes[i] = std::uint8_t(high * 16 + low);
    }
    return hash;
}

std::string Hash128::Text() const { return ToHex(bytes); }
