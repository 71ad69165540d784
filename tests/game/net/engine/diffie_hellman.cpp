/*
 * Checks the key agreement: each end combines its own private key with the other's public key, and
 * both must arrive at the same shared key. The groups come from the settings, which must be loaded
 * before a test runs.
 */
#include "game/net/engine/diffie_hellman.h"

#include <gtest/gtest.h>

#include "game/net/engine/net_settings.h"
#include "tests/platform/hex.h"

namespace {

TEST(CryptographicKey, IsTheSameOnBothEnds) {
    for (const auto& [size, keyLength] :
         {std::pair{ECryptographicKeySize::KS256, 24}, {ECryptographicKeySize::KS512, 32}}) {
        CCryptographicKey client(size), server(size);
        // There is no shared key until the other end's public key has been processed.
        EXPECT_TRUE(client.SharedKey().empty());
        client.GenerateSharedKey(server.PublicKey());
        server.GenerateSharedKey(client.PublicKey());
        EXPECT_EQ(client.SharedKey(), server.SharedKey());
        EXPECT_EQ(client.SharedKey().size(), size_t(keyLength));
    }
}

// In some sessions, the agreed value begins with a zero byte. Both ends then begin the key with the next byte.
TEST(CryptographicKey, ContainsNoLeadingZeros) {
    const KeyPair server(Settings::Get<NetSettings>("net").group256);
    // The keys are random, so pairs are tried until an agreed value is shorter than the group's
    // full 32 bytes. The test fails if none turns up.
    for (int i = 0; i < 5000; ++i) {
        const KeyPair client(Settings::Get<NetSettings>("net").group256);
        const Bytes agreedKey = server.SharedSecret(client.PublicKey());
        if (agreedKey.size() == 32) continue;
        EXPECT_LT(agreedKey.size(), 32u);
        EXPECT_NE(agreedKey[0], 0);
        return;
    }
    FAIL();
}

std::string FailureOf(CCryptographicKey& key, const Bytes& publicKey) {
    try {
        key.GenerateSharedKey(publicKey);
    } catch (const DataError& e) {
        return e.what();
    }
    return "";
}

TEST(CryptographicKey, RefusesInvalidPublicKeys) {
    CCryptographicKey key(ECryptographicKeySize::KS256);
    EXPECT_EQ(FailureOf(key, {}), "Public key is null or empty");
    const std::string failure = FailureOf(key, Hex("01 02")), beginning = "Invalid public key: 01-02(2). Exception: ";
    EXPECT_TRUE(failure.starts_with(beginning) && failure.size() > beginning.size()) << failure;
    // A public key from the larger group doesn't fit the smaller one.
    EXPECT_NE(FailureOf(key, CCryptographicKey(ECryptographicKeySize::KS512).PublicKey()), "");
    // None of the refused keys may leave a partial result behind.
    EXPECT_TRUE(key.SharedKey().empty());
    EXPECT_THROW(CDiffieHellman(128), DataError);
}

}  // namespace
