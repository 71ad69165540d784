/*
 * Checks how protocol data becomes a message and back, including compression, encryption and the
 * errors for wrong keys or damaged bytes. A message consists of an eight-byte sequence number, a
 * four-byte protocol number, an option byte and a four-byte body length, followed by the body. The
 * body is serialized first, then compressed, then encrypted, and reading reverses these steps. The
 * last tests call the compressor and the encryptor directly.
 */
#include "game/net/engine/message.h"

#include <gtest/gtest.h>

#include "game/net/engine/compressor.h"
#include "game/net/engine/encryptor.h"
#include "game/net/engine/protocol_method_manager.h"
#include "game/net/engine/system_messages.h"
#include "tests/platform/hex.h"

namespace {

PROTOCOLS(TestProtocol, (Plain, 32016), (Secret, 30000), (Packed, 30009), (Position, 32002, UNRESENDABLE),
          (HeaderOnly, 30002))
struct CPData_Plain : ProtocolData<TestProtocol::Plain> {
    int16_t State = 0;
    FIELDS(State)
};
struct CPData_Secret : ProtocolData<TestProtocol::Secret, Encrypted> {
    std::string Text;
    FIELDS(Text)
};
struct CPData_Packed : ProtocolData<TestProtocol::Packed, Encrypted | Compressed> {
    std::string Text;
    FIELDS(Text)
};
struct CPData_Position : ProtocolData<TestProtocol::Position> {
    int32_t X = 0;
    FIELDS(X)
};
// Uses a protocol number outside TestProtocol. The test below shows that its Encrypted and
// Compressed flags have no effect.
struct CPData_System : ProtocolData<EProtocolID{150}, Encrypted | Compressed> {
    FIELDS()
};

// Registers the names of TestProtocol before each test, as ProtocolName() needs them.
class Message : public testing::Test {
protected:
    Message() {
        std::string error;
        EXPECT_TRUE(CProtocolMethodManager::RegisterNames({{ProtocolGroupOf<TestProtocol>()}, {}, {}}, error)) << error;
    }
};
// AES-192 needs exactly these 24 bytes.
const Bytes key = Hex("00 01 02 03 04 05 06 07 08 09 0A 0B 0C 0D 0E 0F 10 11 12 13 14 15 16 17");

TEST_F(Message, ContainsHeaderAndBody) {
    CMessage plainMessage(CPData_Plain{.State = 1}, {});
    plainMessage.SetSequenceNum(5);
    // 32016 is 0x7D10, hence 10 7D 00 00. The body has three bytes: 00 for a present record and 01
    // 00 for State.
    EXPECT_EQ(Show(plainMessage.ToArray()), "05 00 00 00 00 00 00 00 10 7D 00 00 00 03 00 00 00 00 01 00");
    // Size() leaves out the four bytes of the body length: 13 for the header and 3 for the body,
    // although the array has 20.
    EXPECT_EQ(plainMessage.Size(), 16);
    EXPECT_EQ(CMessage(plainMessage.ToArray()).ToProtocolData<CPData_Plain>({})->State, 1);

    const CMessage emptyMessage(TestProtocol::HeaderOnly);
    EXPECT_EQ(Show(emptyMessage.ToArray()), "00 00 00 00 00 00 00 00 32 75 00 00 00 00 00 00 00");
    EXPECT_EQ(emptyMessage.Size(), 13);
    EXPECT_EQ(emptyMessage.ProtocolName(), "TestProtocol.HeaderOnly");
}

TEST_F(Message, HasNoSequenceNumberIfItIsNeverResent) {
    for (CMessage message :
         {CMessage(CPData_Position{.X = 1}, {}), CMessage(CPData_System(), {}), CMessage(TestProtocol::Position)}) {
        message.SetSequenceNum(7);
        // The first eight bytes are the sequence number. Its highest bit is set and the 7 is not
        // stored, so such messages stay recognizable.
        EXPECT_EQ(Show(message.ToArray()).substr(0, 23), "00 00 00 00 00 00 00 80");
        EXPECT_EQ(message.Option(), CMessage::EOption::None);
    }
}

// Expected bytes created with another tool: AES-192 in CBC mode, initialization vector 0; zlib at level 6.
TEST_F(Message, EncryptsAndCompressesBodies) {
    // The option byte is 01 for encryption. The body has 8 bytes, one for presence, four for the
    // length and three letters, and padding extends it to 16.
    const CMessage secretMessage(CPData_Secret{.Text = "abc"}, key);
    EXPECT_EQ(Show(secretMessage.ToArray()),
              "00 00 00 00 00 00 00 00 30 75 00 00 01 10 00 00 00 11 1E A2 D5 02 18 CF A6 82 BB 6D 17 60 C5 F1 03");
    EXPECT_EQ(secretMessage.ToProtocolData<CPData_Secret>(key)->Text, "abc");

    const std::string text(100, 'a');
    // The option byte 03 combines both flags. Compression has to come first because encrypted
    // bytes hardly shrink: here, 105 bytes end up as 32.
    const CMessage packedMessage(CPData_Packed{.Text = text}, key);
    EXPECT_EQ(Show(packedMessage.ToArray()),
              "00 00 00 00 00 00 00 00 39 75 00 00 03 20 00 00 00 07 EA 5F 38 AD 87 F6 21 46 40 58 90 E3 99 48 8C 2A "
              "D7 73 5A 4E F6 73 E3 44 A9 0F E4 A2 3B 0C 1C");
    EXPECT_EQ(packedMessage.ToProtocolData<CPData_Packed>(key)->Text, text);
}

TEST_F(Message, ReportsMissingAndWrongKeys) {
    auto failureOf = [](auto&& call) -> std::string {
        try {
            call();
        } catch (const DataError& e) {
            return e.what();
        }
        return "";
    };
    EXPECT_EQ(failureOf([] { CMessage(CPData_Secret(), {}); }), "Failed ProtocolData to Message - Invalid SharedKey");
    const CMessage secretMessage(CPData_Secret{.Text = "abc"}, key);
    EXPECT_EQ(failureOf([&] { secretMessage.ToProtocolData<CPData_Secret>({}); }),
              "Failed Message to ProtocolData - Invalid SecretKey");
    // This key has a valid length, so the failure comes from decryption itself and not from the
    // check for a missing key.
    const std::string wrongKeyError = failureOf([&] { secretMessage.ToProtocolData<CPData_Secret>(Bytes(24, 7)); });
    EXPECT_EQ(wrongKeyError.substr(0, 28), "Failed to Decrypt Data: msg=") << wrongKeyError;
    // The error text quotes the encrypted data for diagnosis, but it must not reveal the key.
    EXPECT_EQ(wrongKeyError.find("07-07"), wrongKeyError.npos);
    EXPECT_NE(wrongKeyError.find(", data=11-1E-A2-D5-02-18-CF-A6-82-BB-6D-17-60-C5-F1-03"), wrongKeyError.npos)
        << wrongKeyError;
}

TEST_F(Message, DetectsDamagedBytes) {
    // These 13 bytes are a header without a body length. That is a valid message, but it yields no
    // protocol data.
    const CMessage headerMessage(Hex("05 00 00 00 00 00 00 00 10 7D 00 00 00"));
    EXPECT_EQ(headerMessage.SequenceNum(), 5);
    EXPECT_FALSE(headerMessage.HasBody());
    EXPECT_FALSE(headerMessage.ToProtocolData<CPData_Plain>({}));
    // The body length says 4, but only three bytes follow.
    EXPECT_THROW(CMessage(Hex("05 00 00 00 00 00 00 00 10 7D 00 00 00 04 00 00 00 00 01 00")), DataError);
    EXPECT_EQ(CMessage(Bytes()).ProtocolID(), EProtocolID::None);
}

TEST(Compressor, LimitsTheSizeOfUnpackedData) {
    // The data is one byte over the limit but packs into less than 100000 bytes. The limit must
    // therefore apply to the unpacked size, as the packed size gives no warning.
    const Bytes packedZeros = CCompressor::Compress(Bytes(CCompressor::MAX_BODY_BYTES + 1));
    EXPECT_LT(packedZeros.size(), 100000u);
    EXPECT_THROW(CCompressor::Decompress(packedZeros), DataError);
    // 0x78 is the usual first byte of a zlib stream.
    EXPECT_EQ(CCompressor::Compress(Hex("61 62 63"))[0], 0x78);
}

TEST(Encryptor, PadsToFullBlocks) {
    // Padding adds at least one byte, so 16 bytes need a second block and even empty data fills
    // one.
    for (const auto& [size, encryptedSize] : {std::pair{0, 16}, {15, 16}, {16, 32}, {17, 32}}) {
        const Bytes data{CEncryptor::Encrypt(key, Bytes(size_t(size), 1))};
        EXPECT_EQ(data.size(), size_t(encryptedSize));
        // The same key and data give the same bytes each time, which the fixed bytes in the tests
        // above rely on.
        EXPECT_EQ(data, CEncryptor::Encrypt(key, Bytes(size_t(size), 1)));
    }
}

TEST(Encryptor, EncryptsAndDecryptsTexts) {
    const std::string text = "{\"BuildVersion\":\"1.01.01.000001\"}", encryptedText = CEncryptor::Encrypt(text);
    EXPECT_EQ(encryptedText.size() % 4, 0u);
    EXPECT_EQ(CEncryptor::Decrypt(encryptedText), text);
    std::string textWithSpaces = encryptedText;
    // A plus sign turns into a space when a text is decoded as part of a web form or query, and
    // Decrypt() has to accept the result.
    std::replace(textWithSpaces.begin(), textWithSpaces.end(), '+', ' ');
    EXPECT_EQ(CEncryptor::Decrypt(textWithSpaces), text);
    EXPECT_EQ(CEncryptor::Encrypt(""), "");
    EXPECT_EQ(CEncryptor::Decrypt(""), "");
}

}  // namespace
