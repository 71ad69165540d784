/*
 * Performs one end's half of a Diffie-Hellman exchange and turns the agreed value into a symmetric
 * key. The constructor makes a key pair in the group that the settings hold for the requested
 * size, and PublicKey gives the half to send. _DeriveSharedKey combines the other end's half with
 * it and stores the shortened result, which stays empty until then.
 */
#include "game/net/engine/diffie_hellman.h"

#include "core/text.h"
#include "game/net/engine/net_settings.h"
#include "io/cipher.h"

namespace NORQ::Engine::NetworkCommon {

static KeyGroup GroupOf(int32_t keySize) {
    const auto settings = Settings::Get<NetSettings>("net");
    switch (keySize) {
        case 256: return settings.group256;
        case 512: return settings.group512;
        case 1024: return settings.group1024;
        default: throw DataError(Format("Invalid key size: {0}", keySize));
    }
}

CDiffieHellman::CDiffieHellman(int32_t keySize)
    : m_Cipher(std::make_unique<KeyPair>(GroupOf(keySize))), m_KeySize(keySize) {}
CDiffieHellman::~CDiffieHellman() = default;
Bytes CDiffieHellman::PublicKey() const { return m_Cipher->PublicKey(); }

std::string ToHexPairs(ByteView bytes) {
    std::string text(bytes.size() * 3, '-');  // quick, since a hostile client's messages may be long
    for (size_t i = 0; i < bytes.size(); ++i) {
        text[i * 3] = "0123456789ABCDEF"[bytes[i] >> 4];
        text[i * 3 + 1] = "0123456789ABCDEF"[bytes[i] & 15];
    }
    // The last byte leaves a separator behind: "01-AB-" becomes "01-AB". Empty input has none to
    // remove.
    if (!text.empty()) text.pop_back();
    return text;
}

void CDiffieHellman::_DeriveSharedKey(ByteView otherPublicKey) {
    if (otherPublicKey.empty()) throw DataError("Public key is null or empty");
    Bytes agreedKey;
    try {
        agreedKey = m_Cipher->SharedSecret(otherPublicKey);
        // Both ends must remove leading zero bytes before they shorten the key. SharedSecret has done so.
        const size_t length = m_KeySize == 256 ? 24 : 32;
        // Without this check, resize would pad a short value with zero bytes.
        if (agreedKey.size() < length) throw DataError("The agreed value is too short");
        agreedKey.resize(length);
    } catch (const std::exception& cause) {
        // This also wraps the error about a short value thrown above.
        throw DataError(Format("Invalid public key: {0}({1}). Exception: {2}", ToHexPairs(otherPublicKey),
                               otherPublicKey.size(), cause.what()));
    }
    // Assigned last, so a failed call leaves the previous key in place.
    m_SharedKey = std::move(agreedKey);
}

// A name without a number after its second character gives 0, which GroupOf rejects.
static int32_t BitCount(ECryptographicKeySize keySize) {
    return Parse<int32_t>(NameOf(keySize).substr(2)).value_or(0);  // 256 for "KS256"
}
CCryptographicKey::CCryptographicKey(ECryptographicKeySize keySize) : CDiffieHellman(BitCount(keySize)) {}

}  // namespace NORQ::Engine::NetworkCommon
