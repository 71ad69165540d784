/*
 * Checks the JSON form of records, enumerations, dictionaries and dates, and how tolerant the
 * reader is. Members are written in the order of FIELDS. Text that isn't complete JSON gives an
 * empty result, whereas valid JSON with an unsuitable value throws a DataError.
 */
#include "game/net/engine/json_convert.h"

#include <gtest/gtest.h>

#include "core/bytes.h"
#include "core/maths.h"
#include "game/net/engine/dictionary.h"

using NORQ::Engine::Utility::JsonConvert;
namespace {

enum class EPlace : int32_t { Here = 1, There = 2 };
// Reading accepts these names as well as numbers, but writing uses the number: There becomes 2.
NAMES(EPlace, Here, There)
struct Inner {
    int32_t A = 0;
    std::string B;
    FIELDS(A, B)
    bool operator==(const Inner&) const = default;
};
struct Outer {
    std::optional<Inner> missing;
    std::vector<Inner> list;
    Dictionary<int32_t, bool> numbers;
    EPlace place{};
    float ratio = 0;
    bool truth = false;
    FIELDS(missing, list, numbers, place, ratio, truth)
    bool operator==(const Outer&) const = default;
};

TEST(JsonConvert, WritesAndReadsObjects) {
    EXPECT_EQ(JsonConvert::Serialize(Inner{5, "x"}), R"({"A":5,"B":"x"})");
    // JSON allows only texts as keys, so the numbers 1 and 2 are written in quotes. The float must
    // appear as 0.1, without the digits that a conversion to double would add.
    const Outer outer{{}, {{1, "say \"hi\""}}, {{1, true}, {2, false}}, EPlace::There, 0.1f, true};
    const std::string text = R"({"missing":null,"list":[{"A":1,"B":"say \"hi\""}],"numbers":{"1":true,"2":false},)"
                             R"("place":2,"ratio":0.1,"truth":true})";
    EXPECT_EQ(JsonConvert::Serialize(outer), text);
    EXPECT_EQ(JsonConvert::Deserialize<Outer>(text), outer);
    EXPECT_EQ(JsonConvert::Serialize(KeyValuePair<int, int>{1, 2}), R"({"Key":1,"Value":2})");
    EXPECT_EQ(JsonConvert::Serialize(DateTime::Of(2020, 2, 3, 4, 5, 6)), R"("2020-02-03T04:05:06.0000000")");
    EXPECT_EQ(JsonConvert::Serialize(Vector3{1, 0.5f, 0}), R"({"x":1,"y":0.5,"z":0})");
    EXPECT_EQ(JsonConvert::Deserialize<Vector3>(R"({"x":1,"z":2})"), (Vector3{1, 0, 2}));
    // A null record on its own gives no text at all, but as a member of Outer it is written as
    // null.
    EXPECT_FALSE(JsonConvert::Serialize(std::optional<Inner>()));
}

TEST(JsonConvert, ConvertsValuesThatFit) {
    // Numbers and texts are converted into each other where possible, and unknown members are
    // skipped.
    EXPECT_EQ(JsonConvert::Deserialize<Inner>(R"({"B":7,"other":1,"A":"12"})"), (Inner{12, "7"}));
    EXPECT_EQ(JsonConvert::Deserialize<Inner>(R"({"A":null})"), Inner());
    EXPECT_EQ(JsonConvert::Deserialize<EPlace>("\"There\""), EPlace::There);
    EXPECT_EQ(JsonConvert::Deserialize<bool>("\"False\""), false);
    for (const char* invalidText : {"", "null", "{", "no"})
        EXPECT_FALSE(JsonConvert::Deserialize<Inner>(invalidText)) << invalidText;
    EXPECT_THROW(JsonConvert::Deserialize<Inner>("[1]"), DataError);
    EXPECT_THROW(JsonConvert::Deserialize<Inner>(R"({"A":"x"})"), DataError);
    EXPECT_THROW(JsonConvert::Deserialize<EPlace>("\"Nowhere\""), DataError);
    // Dates need the seven decimal places with which they are written.
    EXPECT_THROW(JsonConvert::Deserialize<DateTime>("\"2020-02-03T04:05:06\""), DataError);
}

}  // namespace
