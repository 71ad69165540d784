/*
 * Checks the binary form of records in both directions: which bytes a value becomes, and what a
 * reader makes of short, damaged or hostile lengths. A record starts with a byte that is 0 if it
 * is present and 1 if it is null, and its fields follow in the order of FIELDS. Numbers are
 * little-endian, and texts, lists and dictionaries begin with a four-byte count. Data that ends
 * early is read as zeros, whereas impossible counts and values raise a DataError. The last test
 * covers CBuffer, a byte queue that grows when its free space runs out.
 */
#include "game/net/engine/binary_converter.h"

#include <gtest/gtest.h>

#include "tests/platform/hex.h"

namespace {

// Red is negative to show that an enumeration is written as a signed 32-bit number: -1 becomes FF
// FF FF FF.
enum class EColour : int32_t { Red = -1, Green = 2 };
// The defaults are 7 so that tests can tell a record that was skipped, which stays (7, 7), from
// one that was read as zeros.
struct Point {
    float x = 7, y = 7;
    FIELDS(x, y)
    bool operator==(const Point&) const = default;
};
// Optional fields come in pairs, one with a value and one without. The order in FIELDS decides the
// order of the bytes, so a field that is added or moved here needs the same change in the expected
// bytes below.
struct AllFieldTypes {
    bool truth = false;
    char16_t letter = 0;
    int8_t i8 = 0;
    uint8_t u8 = 0;
    int16_t i16 = 0;
    uint16_t u16 = 0;
    int32_t i32 = 0;
    uint32_t u32 = 0;
    int64_t i64 = 0;
    uint64_t u64 = 0;
    float f32 = 0;
    double f64 = 0;
    Decimal decimal;
    DateTime time;
    EColour colour{};
    std::string text, empty;
    Point point;
    std::optional<Point> somewhere, nowhere;
    std::optional<int16_t> some, none;
    Bytes bytes;
    std::vector<int32_t> numbers;
    std::vector<Point> points;
    std::vector<std::string> texts;
    Dictionary<std::string, int32_t> byName;
    Dictionary<EColour, uint8_t> byColour;
    FIELDS(truth, letter, i8, u8, i16, u16, i32, u32, i64, u64, f32, f64, decimal, time, colour, text, empty, point,
           somewhere, nowhere, some, none, bytes, numbers, points, texts, byName, byColour)
    bool operator==(const AllFieldTypes&) const = default;
};

TEST(BinaryConverter, RestoresShortAndLongTexts) {
    // Most lengths lie at or next to a power of two, where a reader or writer that handles text in
    // blocks would go wrong.
    for (const size_t length : {0, 1, 2, 15, 16, 31, 32, 63, 64, 65, 127, 128, 129, 255, 256, 16383, 16384, 70000}) {
        std::string text;
        // The letters depend on the length as well as the position, so texts of neighbouring
        // lengths differ from their first letter on.
        for (size_t i = 0; i < length; ++i) text += char('a' + (i + length) % 26);
        // The second text shows whether the first was read to its exact end. One byte too many or
        // too few would spoil the length of "next".
        const std::vector<std::string> texts{text, "next"};
        EXPECT_EQ(CBinaryConverter::Deserialize<std::vector<std::string>>(CBinaryConverter::Serialize(texts)), texts)
            << length;
    }
}

TEST(BinaryConverter, WritesEveryTypeOfField) {
    // The fields that aren't named, such as empty, nowhere and none, keep their empty defaults and
    // must still appear in the output. The decimal consists of its low, middle and high parts and
    // a word with sign and scale: 125 with two decimal places and a minus sign.
    const AllFieldTypes record{.truth = true,
                               .letter = u'\u20AC',
                               .i8 = -2,
                               .u8 = 254,
                               .i16 = -3,
                               .u16 = 65533,
                               .i32 = 1000000,
                               .u32 = 4000000000,
                               .i64 = -4,
                               .u64 = 5,
                               .f32 = 1,
                               .f64 = -2.5,
                               .decimal = {125, 0, 0, int32_t(0x80020000)},  // -1.25
                               .time = DateTime::Of(2000, 1, 1),
                               .colour = EColour::Red,
                               .text = "abc",
                               .point = {2, 3},
                               .somewhere = Point{1, 2},
                               .some = int16_t(-1),
                               .bytes = {1, 2, 3},
                               .numbers = {1, 256},
                               .points = {{1, 2}},
                               .texts = {"a", ""},
                               .byName = {{"eu", 30}, {"as", 200}},
                               .byColour = {{EColour::Green, uint8_t(9)}}};
    // The lowest byte of a number comes first: 1000000 is 0x000F4240 and is written as 40 42 0F
    // 00. Dictionary entries keep the order in which they were added, so "eu" comes before "as".
    const Bytes expected =
        Hex("00"                                                // the record is present
            "01  AC 20  FE  FE  FD FF  FD FF"                   // bool, char16_t, 8-bit and 16-bit numbers
            "40 42 0F 00  00 28 6B EE"                          // int32, uint32
            "FC FF FF FF FF FF FF FF  05 00 00 00 00 00 00 00"  // int64, uint64
            "00 00 80 3F  00 00 00 00 00 00 04 C0"              // float, double
            "7D 00 00 00 00 00 00 00 00 00 00 00 00 00 02 80"   // decimal
            "00 40 E4 47 02 22 C1 08"                           // 2000-01-01
            "FF FF FF FF"                                       // enumeration
            "03 00 00 00 61 62 63  00 00 00 00"                 // texts
            "00 00 00 00 40 00 00 40 40"                        // record
            "00 00 00 80 3F 00 00 00 40  01"                    // optional records
            "00 FF FF  01"                                      // optional numbers
            "03 00 00 00 01 02 03"                              // bytes
            "02 00 00 00 01 00 00 00 00 01 00 00"               // list of numbers
            "01 00 00 00 00 00 00 80 3F 00 00 00 40"            // list of records
            "02 00 00 00 01 00 00 00 61 00 00 00 00"            // list of texts
            "02 00 00 00 02 00 00 00 65 75 1E 00 00 00 02 00 00 00 61 73 C8 00 00 00"
            "01 00 00 00 02 00 00 00 09");  // dictionaries
    EXPECT_EQ(Show(CBinaryConverter::Serialize(record)), Show(expected));
    EXPECT_EQ(CBinaryConverter::Deserialize<AllFieldTypes>(expected), record);
}

// No default is zero or empty, so a field that the reader leaves untouched is noticed.
struct Numbers {
    int32_t first = 5;
    std::string text = "old";
    std::vector<int32_t> list{1};
    Point point;
    uint8_t last = 9;
    FIELDS(first, text, list, point, last)
};

TEST(BinaryConverter, ReadsZerosBeyondTheEnd) {
    // The data ends after the presence byte, within the first number, after that number, and after
    // an empty text.
    for (const char* body : {"00", "00 00 00", "00 01 00 00 00", "00 01 00 00 00 00 00 00 00"}) {
        const auto numbers = CBinaryConverter::Deserialize<Numbers>(Hex(body));
        // "00 00 00" has 8 characters and holds only half of the number, which is then read as 0.
        // The longer bodies contain the whole number, 1.
        EXPECT_EQ(numbers.first, std::string_view(body).size() > 8 ? 1 : 0) << body;
        EXPECT_EQ(numbers.text, "");
        EXPECT_TRUE(numbers.list.empty());
        EXPECT_EQ(numbers.point, (Point{0, 0}));  // zeros, not Point's default values
        EXPECT_EQ(numbers.last, 0);
    }
    // Bytes after the end of the record are ignored.
    EXPECT_EQ(CBinaryConverter::Deserialize<Point>(Hex("00 00 00 00 40 00 00 40 40 FF FF")), (Point{2, 3}));
}

TEST(BinaryConverter, WritesAndReadsNullRecords) {
    EXPECT_EQ(Show(CBinaryConverter::Serialize(std::optional<Point>())), "01");
    EXPECT_FALSE(CBinaryConverter::Deserialize<std::optional<Point>>(Hex("01")));
    EXPECT_EQ(CBinaryConverter::Deserialize<std::optional<Point>>(Hex("00 00 00 00 40 00 00 40 40")), (Point{2, 3}));
    // A missing record keeps its default values, but is left out of a list.
    const auto numbers = CBinaryConverter::Deserialize<Numbers>(Hex("00 01 00 00 00 00 00 00 00 00 00 00 00 01 08"));
    // The bytes are the presence byte, 1 for the number, two zero counts for text and list, 01 for
    // a null point and 08 for the last field. When the data ends before the point, the missing
    // presence byte counts as 0, which means present, and the point becomes (0, 0) instead.
    EXPECT_EQ(numbers.point, (Point{7, 7}));
    EXPECT_EQ(numbers.last, 8);
    // The count is 3, but the first and last records are null, so one point remains.
    const auto list =
        CBinaryConverter::Deserialize<std::vector<Point>>(Hex("03 00 00 00 01 00 00 00 00 40 00 00 40 40 01"));
    EXPECT_EQ(list, (std::vector<Point>{{2, 3}}));
}

TEST(BinaryConverter, RepairsMalformedTexts) {
    // FF can't occur in UTF-8, so it alone is replaced and the letters around it stay. The next
    // text is a valid three-byte character and must pass unchanged. A length of -1 gives an empty
    // text, whatever follows.
    EXPECT_EQ(CBinaryConverter::Deserialize<std::string>(Hex("03 00 00 00 61 FF 62")), "a\uFFFDb");
    EXPECT_EQ(CBinaryConverter::Deserialize<std::string>(Hex("03 00 00 00 ED 95 9C")), "\uD55C");
    EXPECT_EQ(CBinaryConverter::Deserialize<std::string>(Hex("FF FF FF FF 61")), "");
}

struct Tree {
    std::vector<Tree> branches;
    FIELDS(branches)
};
// Returns the message of the DataError, or an empty text if reading succeeds. Other exceptions
// pass through and fail the test.
template <class T>
std::string FailureOf(const Bytes& bytes) {
    try {
        CBinaryConverter::Deserialize<T>(bytes);
    } catch (const DataError& e) {
        return e.what();
    }
    return "";
}

TEST(BinaryConverter, RejectsInvalidLengthsCountsAndValues) {
    // The length exceeds the single byte that is left, so it must be refused before memory is
    // reserved for it. The message names the record that was being read.
    EXPECT_EQ(FailureOf<Numbers>(Hex("00 01 00 00 00 FF FF FF 7F 61")),
              "Failed to deserialize: Numbers. exception: Invalid text length : 2147483647\r\n");
    const std::string invalidCount = "Invalid count : ";
    EXPECT_NE(FailureOf<std::vector<Point>>(Hex("FF FF FF 7F 00")).find(invalidCount), std::string::npos);
    // Two 64-bit numbers need 16 bytes, but only four follow the count.
    EXPECT_NE(FailureOf<std::vector<int64_t>>(Hex("02 00 00 00 00 00 00 00")).find(invalidCount), std::string::npos);
    EXPECT_NE(FailureOf<Bytes>(Hex("FF FF FF FF")).find(invalidCount), std::string::npos);
    // A count of -1 is accepted for a list of numbers but refused for Bytes, as the line above
    // shows.
    EXPECT_EQ(FailureOf<std::vector<int32_t>>(Hex("FF FF FF FF")), "");  // reads an empty list
    // Contains fewer records than the count says, although the count alone is plausible.
    EXPECT_NE(FailureOf<std::vector<Point>>(Hex("03 00 00 00 00 00 00 80 3F 00 00 00 40")).find(invalidCount),
              std::string::npos);
    EXPECT_NE(FailureOf<DateTime>(Hex("FF FF FF FF FF FF FF FF")).find("Invalid date-time"), std::string::npos);
    // The scale is 0x1D, or 29, and a decimal allows at most 28 places.
    EXPECT_NE(FailureOf<Decimal>(Hex("00 00 00 00 00 00 00 00 00 00 00 00 00 00 1D 00")).find("decimal"),
              std::string::npos);
    using Names = Dictionary<std::string, uint8_t>;
    // The key "a" occurs twice. The second value must not silently replace the first.
    EXPECT_NE(FailureOf<Names>(Hex("02 00 00 00 01 00 00 00 61 05 01 00 00 00 61 06")).find("Duplicate key"),
              std::string::npos);
    Bytes deepTree;
    // Five bytes make one level: a present record whose list contains one branch. Without a limit,
    // 100000 nested calls could exhaust the stack, which no catch block can handle.
    for (int i = 0; i < 100000; ++i) deepTree.insert(deepTree.end(), {0, 1, 0, 0, 0});
    EXPECT_NE(FailureOf<Tree>(deepTree).find("Too many levels"), std::string::npos);
}

struct WithEvent {
    int32_t number = 0;
    Event<> changed;
    FIELDS(number, changed)
};
TEST(BinaryConverter, NamesTheRecordWithAnUnsupportedField) {
    try {
        CBinaryConverter::Serialize(WithEvent());
        FAIL();
    } catch (const DataError& e) {
        // The comparison stops within the name of the field's type, so the test doesn't depend on
        // how the rest is spelled.
        EXPECT_EQ(std::string(e.what()).substr(0, 52), "Failed to serialize: WithEvent. exception: Type - Ev");
    }
}

TEST(Buffer, GrowsByHalfAndReusesFreeSpace) {
    CBuffer buffer;
    Bytes readBytes;
    buffer.Write(Bytes(100, 1));
    buffer.Write(Bytes(50, 2));
    // Capacity() is the free space, so the sum is the whole storage. The first 100 bytes fit into
    // 128, and the next 50 don't, so it grows by half: 128 + 64 = 192.
    EXPECT_EQ(buffer.Size() + buffer.Capacity(), 192u);

    buffer = CBuffer();
    buffer.Write(Bytes(100, 1));
    buffer.Read(readBytes, 60);
    // Behind the first 100 bytes, 28 of 128 are free, too few for 50. The 60 bytes already read
    // make room, so the 40 unread ones and the new 50 fit without growth.
    buffer.Write(Bytes(50, 2));
    EXPECT_EQ(buffer.Size() + buffer.Capacity(), 128u);
    EXPECT_EQ(buffer.Size(), 90u);
    buffer.Read(readBytes, 91);  // too many: returns zeros and consumes nothing
    EXPECT_EQ(readBytes, Bytes(91));
    // The 40 remaining ones occupy indexes 0 to 39, so the first 2 is at 40. It would have moved
    // if the failed read had consumed anything.
    EXPECT_EQ(buffer.Data()[40], 2);
    // 500 bytes force the storage to grow beyond 128, so the check below proves that Trim()
    // shrinks it again once it is empty.
    buffer.Write(Bytes(500, 3));
    buffer.Clear();
    buffer.Trim();
    EXPECT_EQ(buffer.Capacity(), 128u);
    EXPECT_TRUE(buffer.IsEmpty());
}

}  // namespace
