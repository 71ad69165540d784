/*
 * Turns content into a fixed-size fingerprint and converts fingerprints to and from hexadecimal
 * text.
 */
#include "assets/hash.h"

#include <openssl/sha.h>

#include <algorithm>

#include "io/cipher.h"

Hash128 Hash128::Of(ByteView content) {
    std::array<std::uint8_t, SHA256_DIGEST_LENGTH> sha256;
    SHA256(content.data(), content.size(), sha256.data());
    Hash128 hash;
    std::copy_n(sha256.begin(), hash.bytes.size(), hash.bytes.begin());
    return hash;
}

static int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    return -1;
}

Hash128 Hash128::Parse(std::string_view text) {
    Hash128 hash;
    if (text.size() != 2 * hash.bytes.size()) return {};
    for (std::size_t i = 0; i < hash.bytes.size(); ++i) {
        const int high = HexDigit(text[2 * i]), low = HexDigit(text[2 * i + 1]);
        // One bad digit discards the bytes already parsed, so callers get zero rather than a
        // partly filled hash.
        if (high < 0 || low < 0) return {};
        // For example, "a7" gives 10 * 16 + 7 = 167.
        hash.bytes[i] = std::uint8_t(high * 16 + low);
    }
    return hash;
}

std::string Hash128::Text() const { return ToHex(bytes); }
