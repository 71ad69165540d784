/*
 * Checks formatting, parsing, splitting, case changes and conversion between encodings, partly
 * with tables of input and expected output. Mistakes in the input show in the result: Format gives
 * an empty text, Parse an empty optional, and the converters put U+FFFD in place of what they
 * can't decode. A new case for Format or Parse is one more row in the table; the loop below it
 * needs no change.
 */
#include "core/text.h"

#include <gtest/gtest.h>

#include "core/bytes.h"

enum class EFruit { Apple, Pear };
NAMES(EFruit, Apple, Pear)

TEST(Format, InsertsArgumentsByPattern) {
    // In a number pattern, 0 is a digit that is always written and # one that is left out when not
    // needed, so 0 gives "" with # and 7 gives "007" with 000. Double braces stand for one:
    // "{{{0}}}" is "{", the argument and "}".
    const struct {
        const char* format;
        std::vector<Value> arguments;
        const char* text;
    } cases[] = {
        {"{0}/{1}", {1, "b"}, "1/b"},
        {"{1}{0}{1}", {1, 2}, "212"},
        {"{{{0}}}", {1}, "{1}"},
        {"100%", {}, "100%"},
        // these mistakes make the result empty
        {"{0}/{1}", {1}, ""},
        {"a{0", {1}, ""},
        {"a}b", {1}, ""},
        {"{}", {1}, ""},
        {"{-1}", {1}, ""},
        {"{0:q}", {1}, ""},
        {"{0:0 km}", {1}, ""},
        {"{0:D2}", {1.5}, ""},
        {"{0:x}", {1.5}, ""},
        // decimal halves are rounded away from zero, even if the binary value is slightly lower
        {"{0:0.#}", {1.25f}, "1.3"},
        {"{0:0.#}", {0.15f}, "0.2"},
        {"{0:0}", {-2.5}, "-3"},
        {"{0:0.0}", {0.05}, "0.1"},
        {"{0:0.00}", {1.005}, "1.01"},
        {"{0:n0}", {-0.4}, "0"},
        {"{0:n0}", {999.5}, "1,000"},
        {"{0:n0}", {1234567}, "1,234,567"},
        {"{0:N2}", {-1234.5}, "-1,234.50"},
        {"{0:n0}", {int64_t(-9223372036854775807) - 1}, "-9,223,372,036,854,775,808"},
        {"{0:000}", {7}, "007"},
        {"{0:000}", {-7}, "-007"},
        {"{0:00}", {123}, "123"},
        {"{0:#,0}", {0}, "0"},
        {"{0:#,0}", {1234.5}, "1,235"},
        {"{0:#,0.##}", {1234.5}, "1,234.5"},
        {"{0:#,0.##}", {12}, "12"},
        {"{0:#}", {0}, ""},
        {"{0:.0}", {0.25}, ".3"},
        {"{0:0.0#}", {1}, "1.0"},
        {"{0:D6}", {42}, "000042"},
        {"{0:x}", {255}, "ff"},
        {"{0:X2}", {10}, "0A"},
        {"{0:X}", {-1}, "FFFFFFFF"},
        // numbers without a format, and values that aren't numbers
        {"{0}", {0.1f + 0.2f}, "0.3"},
        {"{0}", {0.1 + 0.2}, "0.3"},
        {"{0}", {1e20}, "100000000000000000000"},
        {"{0}", {123456789.f}, "123456792"},
        {"{0}", {1e-7f}, "0.0000001"},
        {"{0}", {-0.f}, "0"},
        {"{0}", {12.5}, "12.5"},
        {"{0:000}", {"text"}, "text"},
        {"[{0}]", {Value()}, "[]"},
        {"{0}", {EFruit::Pear}, "Pear"},
        {"{0:yyyy/MM/dd HH:mm}", {DateTime::Of(2024, 3, 9, 18, 5)}, "2024/03/09 18:05"},
    };
    // A negative number that rounds to zero loses its sign, and -1 in hexadecimal has the 8 digits
    // of a 32-bit int.
    for (const auto& test : cases)
        EXPECT_EQ(Format(test.format, test.arguments), test.text) << test.format << " -> " << test.text;
    EXPECT_EQ(Format("{0} {1:n0}", "x", 5000), "x 5,000");
}

TEST(Parse, NeedsTheWholeTextToBeAValue) {
    // 2147483648 is one more than INT_MAX, so only the float is expected. 1e39 is too large for a
    // float and fails, whereas 1e-60 is too small and becomes 0.
    const struct {
        const char* text;
        std::optional<int> integer;
        std::optional<float> number;
    } cases[] = {
        {" 12 ", 12, 12.f}, {"+5", 5, 5.f},   {"-5", -5, -5.f}, {"1.5", {}, 1.5f},
        {".5", {}, .5f},    {"1,5", {}, {}},  {"", {}, {}},     {"  ", {}, {}},
        {"+-5", {}, {}},    {"- 5", {}, {}},  {"5x", {}, {}},   {"2147483648", {}, 2147483648.f},
        {"nan", {}, {}},    {"inf", {}, {}},  {"1e39", {}, {}}, {"1e-60", {}, 0.f},
        {"1e2", {}, 100.f}, {"0x10", {}, {}}, {"+", {}, {}},    {"\t7\r\n", 7, 7.f},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Parse<int>(test.text), test.integer) << test.text;
        EXPECT_EQ(Parse<float>(test.text), test.number) << test.text;
    }
    EXPECT_FALSE(Parse<uint8_t>("256"));
    // A negative text must not wrap around to a large unsigned number.
    EXPECT_FALSE(Parse<uint32_t>("-1"));
    EXPECT_FALSE(Parse<float>("nan(1)"));
    EXPECT_EQ(Parse<int64_t>("-9223372036854775808"), INT64_MIN);
    EXPECT_EQ(Parse<bool>(" TRUE "), true);
    EXPECT_EQ(Parse<bool>("False"), false);
    for (const char* text : {"1", "", "yes", "true false"}) EXPECT_FALSE(Parse<bool>(text)) << text;
}

TEST(Split, KeepsEmptyPieces) {
    using Pieces = std::vector<std::string>;
    EXPECT_EQ(Split("a,,b ,", ","), (Pieces{"a", "", "b ", ""}));
    // n separators give n + 1 pieces, so an empty text gives one empty piece.
    EXPECT_EQ(Split("", ","), Pieces{""});
    EXPECT_EQ(Split("a::b", "::"), (Pieces{"a", "b"}));
    // An empty separator would match everywhere without moving on; the text stays whole.
    EXPECT_EQ(Split("ab", ""), Pieces{"ab"});
}

TEST(LowerAndUpper, ChangeOnlyAsciiLetters) {
    // Ä takes two bytes in UTF-8, and changing either as if it were a letter would break it.
    EXPECT_EQ(Lower("ÄBc1"), "Äbc1");
    EXPECT_EQ(Upper("äbC1"), "äBC1");
    EXPECT_EQ(Trim(" \t a b \n"), "a b");
}

TEST(Utf16, ConvertsFromUtf8AndBack) {
    const std::string text = "aé한😀";
    EXPECT_EQ(ToUtf16(text), u"aé한😀");
    // The emoji lies beyond U+FFFF and takes two units, the other three characters one each: 3 + 2
    // = 5.
    EXPECT_EQ(ToUtf16(text).size(), 5u);
    EXPECT_EQ(FromUtf16(ToUtf16(text)), text);
    EXPECT_EQ(FromUtf16(std::u16string{0xD83D, u'a'}), "\uFFFDa");  // half a surrogate pair
    for (const char* invalidText : {"\xC0\xAF", "\xED\xA0\x80", "\xF5", "\xE2\x82", "\x80"})
        EXPECT_NE(ToUtf16(invalidText).find(u'\uFFFD'), std::u16string::npos);
}

TEST(ToText, ObeysTheByteOrderMark) {
    EXPECT_EQ(ToText(AsBytes("\xEF\xBB\xBFok")), "ok");
    // FF FE means low byte first, FE FF high byte first, and without a mark the bytes are taken as
    // UTF-8.
    EXPECT_EQ(ToText(Bytes{0xFF, 0xFE, 'o', 0, 'k', 0}), "ok");
    EXPECT_EQ(ToText(Bytes{0xFE, 0xFF, 0, 'o', 0, 'k'}), "ok");
    EXPECT_EQ(ToText(AsBytes("plain é")), "plain é");
    EXPECT_EQ(ToText({}), "");
}
