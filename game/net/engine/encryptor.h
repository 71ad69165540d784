// Message bodies under a connection's shared key, and the texts of the resource check under the build's.
#pragma once
#include <string>

#include "core/bytes.h"

namespace NORQ::Engine::NetworkCommon {

class CEncryptor {
public:
    // The key's length picks the strength; equal data gives equal bytes.
    static Bytes Encrypt(ByteView key, ByteView data);
    static Bytes Decrypt(ByteView key, ByteView data);

    // Base64; an empty text stays empty. Spaces that stand for "+" are taken as such.
    static std::string Encrypt(const std::string& text);
    static std::string Decrypt(std::string text);
};

}  // namespace NORQ::Engine::NetworkCommon
using namespace NORQ::Engine::NetworkCommon;
