// Ciphers, key agreement and random bytes.
#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "core/bytes.h"
#include "core/type_fwd.h"

enum class Cipher { Aes, TripleDes };  // CBC, PKCS #7; the key's length selects the variant
Bytes Encrypt(Cipher cipher, ByteView key, ByteView iv, ByteView data);
Bytes Decrypt(Cipher cipher, ByteView key, ByteView iv, ByteView data);
Bytes DeriveKey(std::string_view password, ByteView salt, int rounds, int length);  // PBKDF2, HMAC-SHA1

std::string ToHex(ByteView data);  // lower-case
std::string ToBase64(ByteView data);
Bytes FromBase64(std::string_view text);
void FillRandom(std::span<std::uint8_t> target);  // cryptographically secure

struct KeyGroup {
    std::string prime, generator;  // hexadecimal
    FIELDS(prime, generator)
};
class KeyPair {  // Diffie-Hellman
public:
    explicit KeyPair(const KeyGroup& group);
    Bytes PublicKey() const;                            // DER, SubjectPublicKeyInfo
    Bytes SharedSecret(ByteView otherPublicKey) const;  // big-endian, no leading zero bytes

private:
    struct State;
    std::shared_ptr<const State> m_state;
};
