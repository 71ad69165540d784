// Encrypts message bodies with a connection's shared key, and the texts of the resource check with the build's key.
#pragma once
#include <string>

#include "core/bytes.h"
#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

class CEncryptor {
public:
    // AES with a key of 16, 24 or 32 bytes. Equal data gives equal bytes.
    static Bytes Encrypt(ByteView key, ByteView data);
    static Bytes Decrypt(ByteView key, ByteView data);

    // These two use the build's key and Base64. Empty text stays empty. Decrypt accepts spaces instead of "+".
    static std::string Encrypt(const std::string& text);
    static std::string Decrypt(std::string text);
};

}  // namespace NORQ::Engine::NetworkCommon
