/*
 * Encrypts and decrypts with AES, either bytes with the caller's key or text with a key from the
 * settings. The text versions wrap the byte versions in Base64, so their output can be carried as
 * text. The initialization vector is constant, so the key is all that both ends must share.
 */
#include "game/net/engine/encryptor.h"

#include <algorithm>

#include "core/text.h"
#include "game/net/engine/diffie_hellman.h"
#include "game/net/engine/net_settings.h"

namespace NORQ::Engine::NetworkCommon {

static constexpr std::array<uint8_t, 16> ZERO_IV{};

Bytes CEncryptor::Encrypt(ByteView key, ByteView data) { return ::Encrypt(Cipher::Aes, key, ZERO_IV, data); }
Bytes CEncryptor::Decrypt(ByteView key, ByteView data) {
    if (key.size() != 16 && key.size() != 24 && key.size() != 32) throw DataError("Invalid key length");
    try {
        return ::Decrypt(Cipher::Aes, key, ZERO_IV, data);
    } catch (const std::exception& cause) {
        throw DataError(std::string("Failed to Decrypt Data: msg=") + cause.what() + ", data=" + ToHexPairs(data));
    }
}

// The text of the key in UTF-16, little-endian.
static Bytes ResourceCheckKey() {
    Bytes key;
    // Each UTF-16 unit gives two bytes, low byte first, so a setting of 16 units makes a key of 32
    // bytes.
    for (char16_t c : ToUtf16(Settings::Get<NetSettings>("net").checkKey)) {
        key.push_back(uint8_t(c));
        key.push_back(uint8_t(c >> 8));
    }
    return key;
}
std::string CEncryptor::Encrypt(const std::string& text) {
    return text.empty() ? text : ToBase64(Encrypt(ResourceCheckKey(), AsBytes(text)));
}
std::string CEncryptor::Decrypt(std::string text) {
    if (text.empty()) return text;
    // Form decoding of URLs turns "+" into a space. Base64 has no spaces, so this can be undone
    // without ambiguity.
    std::replace(text.begin(), text.end(), ' ', '+');
    const Bytes plainText = Decrypt(ResourceCheckKey(), FromBase64(text));
    return std::string(plainText.begin(), plainText.end());
}

}  // namespace NORQ::Engine::NetworkCommon
