/*
 * Checks encryption, key derivation, Base64 and key agreement in three ways: against known values,
 * by undoing an operation, and with bad input, which must throw DataError. For key agreement, two
 * KeyPairs of one group each combine their own secret with the other's public key and must get the
 * same bytes. Groups of practical size come from the settings, and a tiny one makes rare cases
 * frequent.
 */
#include "io/cipher.h"

#include <gtest/gtest.h>

#include <cstring>
#include <set>

#include "io/settings.h"
#include "tests/platform/hex.h"

// Published test values.
TEST(Cipher, MatchesKnownValues) {
    const Bytes plainBlock = Hex("6bc1bee22e409f96e93d7e117393172a"),
                initVector = Hex("000102030405060708090a0b0c0d0e0f");
    const Bytes encryptedBlock = Encrypt(Cipher::Aes, Hex("2b7e151628aed2a6abf7158809cf4f3c"), initVector, plainBlock);
    EXPECT_EQ(encryptedBlock.size(), 32u);  // a block of text, and a full block of padding
    // Only the first block is compared, since the known value does not include padding.
    EXPECT_EQ(ToHex(ByteView(encryptedBlock).first(16)), "7649abac8119b246cee98e9b12e9197d");
    const Bytes aes256Block = Encrypt(
        Cipher::Aes, Hex("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4"), initVector, plainBlock);
    EXPECT_EQ(ToHex(ByteView(aes256Block).first(16)), "f58c4c04d6e5f1ba779eabfb5f7bfbd6");
    EXPECT_EQ(ToHex(DeriveKey("password", AsBytes("salt"), 4096, 20)), "4b26e5f19ecd8cad1b1bff6b7839d8b12183b633");
}

TEST(Cipher, DecryptsWhatItEncrypted) {
    for (const auto& [cipher, length] : {std::pair{Cipher::Aes, 16u},
                                         {Cipher::Aes, 24},
                                         {Cipher::Aes, 32},
                                         {Cipher::TripleDes, 16},
                                         {Cipher::TripleDes, 24}}) {
        // The initial vector is as long as one block of the cipher: 16 bytes for AES, 8 for Triple
        // DES.
        Bytes key(length), initVector(cipher == Cipher::Aes ? 16 : 8);
        FillRandom(key);
        FillRandom(initVector);
        // Covers empty data and both sides of a block boundary: 15 bytes are padded to 16, while
        // 16 bytes need a further block.
        for (const std::size_t size : {0, 1, 15, 16, 1000}) {
            const Bytes data(size, 42);
            Bytes encrypted = Encrypt(cipher, key, initVector, data);
            EXPECT_EQ(Decrypt(cipher, key, initVector, encrypted), data);
            // One byte less is no whole number of blocks.
            EXPECT_THROW(Decrypt(cipher, key, initVector, ByteView(encrypted).first(encrypted.size() - 1)), DataError);
        }
        // Here the key also serves as the data, whose content does not matter. Five bytes are no
        // valid length for a key or an initial vector of either cipher.
        EXPECT_THROW(Encrypt(cipher, ByteView(key).first(5), initVector, key), DataError);
        EXPECT_THROW(Encrypt(cipher, key, ByteView(initVector).first(5), key), DataError);
    }
}

TEST(Base64, DecodesOnlyValidText) {
    // The lengths 0 to 4 cover each remainder of a division by 3, and so each amount of padding.
    for (const char* text : {"", "a", "ab", "abc", "abcd"})
        EXPECT_EQ(FromBase64(ToBase64(AsBytes(text))), Bytes(text, text + std::strlen(text)));
    EXPECT_EQ(ToBase64(AsBytes("abcd")), "YWJjZA==");
    EXPECT_EQ(FromBase64("YWJj\nZA=="), FromBase64("YWJjZA=="));
    // In turn: too little padding, a single digit, padding before a digit, a foreign character,
    // and padding alone.
    for (const char* bad : {"YWJjZA=", "Y===", "YW=j", "YWJ*", "===="}) EXPECT_THROW(FromBase64(bad), DataError) << bad;
}

struct KeyGroups {
    KeyGroup group256, group512, group1024;
    FIELDS(group256, group512, group1024)
};

TEST(KeyPair, AgreesOnTheSameKeyAsItsPeer) {
    Settings::Use("settings/practice.json");
    const auto groups = Settings::Get<KeyGroups>("net");
    for (const auto& [group, bytes] :
         {std::pair{groups.group256, 32}, {groups.group512, 64}, {groups.group1024, 128}}) {
        // The prime is hexadecimal text with two digits per byte, so 32 bytes give 64 digits.
        EXPECT_EQ(group.prime.size(), std::size_t(bytes * 2));
        const KeyPair client(group), server(group);
        EXPECT_EQ(client.SharedSecret(server.PublicKey()), server.SharedSecret(client.PublicKey()));
        EXPECT_GE(client.PublicKey().size(), std::size_t(3 * bytes));  // contains prime, generator and value
    }
    const KeyPair keyPair(groups.group256), otherPair(groups.group512);
    // A public key contains its group, so a key from another group can be refused.
    EXPECT_THROW((void)keyPair.SharedSecret(otherPair.PublicKey()), DataError);
    EXPECT_THROW((void)keyPair.SharedSecret(Bytes(40, 1)), DataError);
    EXPECT_THROW(KeyPair(KeyGroup{"xyz", "2"}), DataError);
}

// 379 is a prime so small that many agreed keys begin with a zero byte, and a public value may be 1, which is refused.
TEST(KeyPair, AgreedKeyHasNoLeadingZeros) {
    // Hexadecimal 017b is 256 + 123 = 379.
    const KeyGroup tinyGroup{"017b", "04"};
    std::set<std::size_t> keyLengths;
    for (int i = 0; i < 100; ++i) {
        const KeyPair client(tinyGroup), server(tinyGroup);
        // Either call may refuse a public value of 1. Such a round adds no length, and the other
        // rounds decide the result.
        try {
            const Bytes agreedKey = client.SharedSecret(server.PublicKey());
            EXPECT_EQ(agreedKey, server.SharedSecret(client.PublicKey()));
            EXPECT_NE(agreedKey.at(0), 0);
            keyLengths.insert(agreedKey.size());
        } catch (const DataError&) {  // the public value is 1
        }
    }
    // Agreed keys below 256 take one byte and those from 256 to 378 take two. With zeros kept in
    // front, only the length 2 would occur.
    EXPECT_EQ(keyLengths, (std::set<std::size_t>{1, 2}));
}
