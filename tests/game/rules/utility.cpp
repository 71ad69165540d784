/*
 * Checks small helpers for callbacks, text, encryption, colours, money, random numbers and
 * extensible enums. Much of it concerns bad input, which the helpers answer in different ways:
 * formatting gives an empty text, number and colour parsing throw DataError, encryption returns an
 * empty result, and gold amounts fall back to a maximum. The random test seeds the shared
 * generator first, so its sequence repeats from run to run.
 */
#include "game/rules/utility.h"

#include <gtest/gtest.h>

#include <set>

#include "game/rules/colors.h"
#include "game/rules/inheritable_enum.h"
#include "game/rules/money_text.h"
#include "game/rules/random_number.h"

// Calling an empty std::function directly would throw std::bad_function_call. An exception from
// inside the function must still reach the caller.
TEST(SafeInvoke, IgnoresEmptyFunctionsButNotExceptions) {
    std::function<void(int)> call;
    Utility::SafeInvoke(call, 3);
    int sum = 0;
    call = [&](int n) { sum += n; };
    Utility::SafeInvoke(call, 3);
    EXPECT_EQ(sum, 3);
    call = [](int) { throw std::runtime_error("own"); };
    EXPECT_THROW(Utility::SafeInvoke(call, 3), std::runtime_error);
}

TEST(UtilityTexts, ConvertHexadecimalNumbersAndBytes) {
    EXPECT_EQ(Utility::SafeStringFormat("{0}/{1}", 1), "");
    EXPECT_EQ(Utility::SafeStringFormat("{0:000} {1:n0}", 7, 1234567), "007 1,234,567");
    EXPECT_EQ(Utility::ToHexString(-1), "ffffffff");
    EXPECT_EQ(Utility::DeleteHexPrefix("0x10x2"), "12");
    EXPECT_EQ(Utility::ToInt("0xff"), 255);
    EXPECT_EQ(Utility::ToInt(" 0xffffffff "), -1);
    // The third text has nine digits, one more than 32 bits can hold. Spaces are accepted around a
    // number, as above, but not within it.
    for (const char* wrong : {"", "xyz", "0x123456789", "12 34"})
        EXPECT_THROW(Utility::ToUInt(wrong), DataError) << wrong;
    // Two UTF-8 bytes become the single byte 0xFC, so a character must fit into one byte. The next
    // one doesn't.
    EXPECT_EQ(Utility::ToByteArray("\xC3\xBC!"), (Bytes{0xFC, '!'}));
    EXPECT_THROW(Utility::ToByteArray("\xE2\x82\xA9"), DataError);
    // The order of the arguments doesn't matter: either text may be the ending of the other.
    EXPECT_TRUE(Utility::CustomEndsWith("bc", "abc") && Utility::CustomEndsWith("abc", "bc"));
    EXPECT_FALSE(Utility::CustomStartsWith("ab", "ac"));
    EXPECT_EQ(Utility::XOR_EncryptDecrypt(Utility::XOR_EncryptDecrypt(u"sp\u00E4t", 0xABCD1234), 0xABCD1234),
              u"sp\u00E4t");
}

TEST(UtilityTexts, DecryptionNeedsTheSameDevice) {
    const Bytes initVector(8, 7);
    const auto secret = Utility::EncryptTextToMemory("{\"gold\":5}", initVector, "0123456789abcdef");
    ASSERT_TRUE(secret);
    EXPECT_EQ(Utility::DecryptTextFromMemory(*secret, initVector, "0123456789abcdef"), "{\"gold\":5}");
    // A different third argument must spoil the text. The test doesn't require that decryption
    // reports it.
    EXPECT_NE(Utility::DecryptTextFromMemory(*secret, initVector, "fedcba9876543210"), "{\"gold\":5}");
    EXPECT_FALSE(Utility::EncryptTextToMemory("text", Bytes(3), "0123456789abcdef"));
}

TEST(Colours, AreReadFromTheFirstSixDigits) {
    EXPECT_EQ(Utility::HexToColor("EA1B2380"), Utility::HexToColor("ea1b23"));
    EXPECT_EQ(Utility::HexToColor("EA1B2380").a, 1);
    EXPECT_EQ(Utility::ColorToHex(Utility::HexToColor("ff3a0a")), "FF3A0A");
    // "-12345" has the right length, and a plain number parser would accept its sign, so the
    // digits themselves must be checked.
    for (const char* wrong : {"", "FFF", "GG0000", "-12345"})
        EXPECT_THROW(Utility::HexToColor(wrong), DataError) << wrong;
}

TEST(Money, IsShownWithThousandsSeparatorsUpToAMaximum) {
    EXPECT_EQ(IntException::ToGold(1200000), "1,200,000");
    EXPECT_EQ(IntException::ToGold(0), "0");
    EXPECT_EQ(IntException::ToGold(int64_t(20'000'000'000)), "9,999,999,999");
    // The argument's type selects the maximum: a negative int64_t shows ten nines, while the plain
    // int -1 below shows the largest int.
    EXPECT_EQ(IntException::ToGold(int64_t(-5)), "9,999,999,999");
    EXPECT_EQ(IntException::ToGold(-1), "2,147,483,647");
    EXPECT_EQ(IntException::ToCash(500, 2), "99");
    EXPECT_EQ(IntException::ToPrice(0.99f), "$0.99");
    EXPECT_EQ(IntException::ToPrice(1.5), "$1.5");
    EXPECT_EQ(IntException::ToPrice(1000.0), "$1,000");
    EXPECT_EQ(IntException::ToPrice(-1.5), "$-1.5");
    EXPECT_EQ(IntException::ToPrice(1e12, 15), "$9,999,999,999");
}

// The first round can draw five different numbers. The last of them is barred from the next round,
// which leaves four. Keeping lastNumber across rounds also checks the step from one round to the
// next.
TEST(RandomNumbers, AppearAtMostOncePerRoundAndNeverTwiceInARow) {
    Random::Seed(5);
    RandomNumber tips(0, 5);
    int lastNumber = -1;
    for (int round = 0; round < 50; ++round) {
        std::set<int> numbers;
        for (int i = 0; i < (round ? 4 : 5); ++i) {  // later rounds exclude the last number of the previous one
            const int number = tips.GetNumber();
            EXPECT_TRUE(numbers.insert(number).second);
            EXPECT_NE(number, lastNumber);
            lastNumber = number;
        }
    }
    EXPECT_EQ(RandomNumber(7, 0).GetNumber(), 7);
    EXPECT_EQ(RandomNumber(-7, 0).GetNumber(), -1);
}

namespace {
// The constructor hands a pointer to the member function down to InheritableEnum, so the value
// itself knows its names. A derived kind passes its own function, and copying it into a BasicKind
// keeps that pointer.
class BasicKind : public InheritableEnum {
public:
    static MemberList Members() { return {{"None", -1}}; }
    constexpr BasicKind(int32_t value, MemberSource members = &Members) : InheritableEnum(value, members) {}
};
class WiderKind : public BasicKind {
public:
    static MemberList Members() { return Join({{"Helmet", 2}, {"Vehicle", 1}}, BasicKind::Members()); }
    constexpr WiderKind(int32_t value) : BasicKind(value, &Members) {}
};
}  // namespace

// WiderKind lists its members unsorted, but names and indexes follow the values: -1, 1, 2. Value 2
// therefore has index 2. A value without a member is allowed and gives an empty name and index -1.
TEST(InheritableEnums, KeepTheirMembersWhenConvertedToTheirBase) {
    const BasicKind kind = WiderKind(2);
    EXPECT_EQ(kind.ToString(), "Helmet");
    EXPECT_EQ(kind.NameIndex(), 2);
    EXPECT_EQ(WiderKind(-1).ToString(), "None");
    EXPECT_EQ(WiderKind(9).ToString(), "");
    EXPECT_EQ(WiderKind(9).NameIndex(), -1);
    EXPECT_EQ(kind.Max(), 3);
    EXPECT_EQ(kind.ValidMax(), 2);
    EXPECT_EQ(InheritableEnum::GetNames<WiderKind>(), (std::vector<std::string>{"None", "Vehicle", "Helmet"}));
    EXPECT_TRUE(kind.Equals(WiderKind(2)));
}
