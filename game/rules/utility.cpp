/*
 * Implements the helpers for hexadecimal texts, chances, random IDs and encryption.
 * EncryptTextToMemory and DecryptTextFromMemory both get their secret from GetKey, so both need
 * the same device identifier and the same initialization vector.
 */
#include "game/rules/utility.h"

#include <charconv>

#include "io/cipher.h"

namespace Utility {

Bytes ToByteArray(std::string_view str) {
    Bytes bytes;
    // Works on UTF-16 units, so U+00E9, which takes two bytes in UTF-8, becomes the single byte
    // 0xE9.
    for (const char16_t c : ToUtf16(str)) {
        if (c > 255) throw DataError("a character does not fit a byte");
        bytes.push_back(uint8_t(c));
    }
    return bytes;
}

std::string ToString(ByteView byteArray) { return {byteArray.begin(), byteArray.end()}; }
std::string ToHexString(int32_t value) { return ToHexString(uint32_t(value)); }
std::string ToHexString(uint32_t value) { return Format("{0:x}", value); }

std::string DeleteHexPrefix(std::string_view hexString) {
    std::string digits;
    for (const std::string& piece : Split(hexString, "0x")) digits += piece;
    return digits;
}

// Reads the 32 bits as a signed number, so ffffffff becomes -1.
int32_t ToInt(std::string_view hexString) { return int32_t(ToUInt(hexString)); }
uint32_t ToUInt(std::string_view hexString) {
    const std::string digits = Trim(DeleteHexPrefix(hexString));
    uint32_t value = 0;
    const auto result = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
    // from_chars stops at a foreign character without an error, so the end is checked too;
    // otherwise 12g would count as 0x12. Empty texts and values over 32 bits set ec.
    if (result.ec != std::errc() || result.ptr != digits.data() + digits.size())
        throw DataError("\"" + std::string(hexString) + "\" is not a hexadecimal number");
    return value;
}

bool CustomStartsWith(std::string_view a, std::string_view b) { return a.starts_with(b) || b.starts_with(a); }
bool CustomEndsWith(std::string_view a, std::string_view b) { return a.ends_with(b) || b.ends_with(a); }

// Compares in hundredths of a percent: 12.5 becomes 1250.
bool IsProb(float prob) { return std::clamp(prob, 0.0f, 100.0f) * 100 >= float(Random::Int(0, 10000)); }
float RandSigned() { return Random::Float(0, 1) < 0.5f ? 1.0f : -1.0f; }
// Each point adds 0.02: 10 gives 1.2, 100 or more gives 3, and negative values give 1.
float GetBallStatValue(int32_t value) { return std::clamp(1 + 0.02f * float(value), 1.0f, 3.0f); }

int32_t GetUniqueID() {
    uint8_t bytes[4];
    FillRandom(bytes);
    // The last byte is widened to uint32_t first, because a shift by 24 can reach the sign bit of
    // an int. The ID can be negative.
    return int32_t(bytes[0] | bytes[1] << 8 | bytes[2] << 16 | uint32_t(bytes[3]) << 24);
}

Bytes GetKey(std::string_view deviceId) {
    if (deviceId.empty()) throw DataError("the device has no identifier");
    Bytes key;
    // Repeats a short identifier and cuts a long one: with 10 characters, bytes 20 to 23 are
    // characters 0 to 3 again.
    for (size_t i = 0; i < size_t(c_KEY_SIZE); ++i) key.push_back(uint8_t(deviceId[i % deviceId.size()]));
    return key;
}

std::optional<Bytes> EncryptTextToMemory(std::string_view Data, ByteView key, std::string_view deviceId) {
    // These calls stay outside the try block, since inside it their DataError would become
    // nullopt.
    const Bytes text = ToByteArray(Data), secret = GetKey(deviceId);
    try {
        return Encrypt(Cipher::TripleDes, secret, key, text);
    } catch (const DataError&) {
        return std::nullopt;
    }
}

std::optional<std::string> DecryptTextFromMemory(ByteView Data, ByteView key, std::string_view deviceId) {
    const Bytes secret = GetKey(deviceId);
    try {
        return ToString(Decrypt(Cipher::TripleDes, secret, key, Data));
    } catch (const DataError&) {
        return std::nullopt;
    }
}

std::u16string XOR_EncryptDecrypt(std::u16string str, uint32_t key) {
    // Only the low 16 bits of the key matter.
    for (char16_t& c : str) c = char16_t(c ^ char16_t(key));
    return str;
}

}  // namespace Utility
