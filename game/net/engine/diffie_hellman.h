// The key agreement of one connection.
#pragma once
#include <memory>
#include <string>

#include "core/bytes.h"
#include "game/net/engine/enums.h"

class KeyPair;

namespace NORQ::Engine::NetworkCommon {

std::string ToHexPairs(ByteView bytes);  // "01-AB", for error texts

class CDiffieHellman {
public:
    explicit CDiffieHellman(int32_t keySize);  // in bits: 256, 512 or 1024
    ~CDiffieHellman();
    Bytes PublicKey() const;                                // DER
    const Bytes& SharedKey() const { return m_SharedKey; }  // empty until derived
    void _DeriveSharedKey(ByteView otherPublicKey);

private:
    std::unique_ptr<KeyPair> m_Cipher;
    int32_t m_KeySize;
    Bytes m_SharedKey;
};

class CCryptographicKey : public CDiffieHellman {
public:
    explicit CCryptographicKey(ECryptographicKeySize keySize);
    void GenerateSharedKey(ByteView publicKey) { _DeriveSharedKey(publicKey); }
};

}  // namespace NORQ::Engine::NetworkCommon
