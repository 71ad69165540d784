/*
 * Checks the readers and writers of JSON, XML, archives, compressed data, settings and
 * comma-separated values. Most tests write data and read it back, or compare it with exact text.
 * Damaged input must throw DataError rather than give a partial result. The settings tests build
 * on the JSON reader: a file supplies the values, and an override is laid over them.
 */
#include <gtest/gtest.h>

#include <limits>

#include "core/bytes.h"
#include "io/archive.h"
#include "io/csv.h"
#include "io/json.h"
#include "io/settings.h"
#include "io/xml.h"
#include "tests/platform/scratch.h"

// -- JSON
TEST(Json, KeepsOrderTypesAndTexts) {
    const std::string text = R"({"z":1,"a":[1.5,-3,true,null,""],"receipt":"{\"id\":\"a\/b\"}\n","empty":{}})";
    const Value value = ReadJson(text);
    // A number selects a member of an object by its position, so this is "z".
    EXPECT_EQ(value[0], Value(1));
    EXPECT_TRUE(value["a"][0].GetIf<double>());
    EXPECT_EQ(*value["receipt"].GetIf<std::string>(), "{\"id\":\"a/b\"}\n");
    // The same text as above except for the slash, which needs no escape and is written without
    // one.
    EXPECT_EQ(WriteJson(value), R"({"z":1,"a":[1.5,-3,true,null,""],"receipt":"{\"id\":\"a/b\"}\n","empty":{}})");
}

TEST(Json, WritesAsciiAndTheShortestNumbers) {
    // Characters outside ASCII and the control character 7f are written as escapes. The byte ff is
    // no valid UTF-8 and becomes the replacement character fffd.
    EXPECT_EQ(WriteJson(Value("김\x7f\xff")), R"("\uae40\u007f\ufffd")");
    EXPECT_EQ(ReadJson(R"("\uae40")"), Value("김"));
    // A float must be written with its own precision; as a double it would become
    // 0.10000000149011612.
    EXPECT_EQ(WriteJson(Value(0.1f)), "0.1");
    EXPECT_EQ(WriteJson(Value(0.1)), "0.1");
    // The added ".0" keeps it a floating-point number when it is read again.
    EXPECT_EQ(WriteJson(Value(2.0f)), "2.0");
    // JSON has no way to write infinity.
    EXPECT_EQ(WriteJson(Value(std::numeric_limits<float>::infinity())), "null");
    EXPECT_EQ(WriteJson(Value(DateTime::Of(2020, 1, 2))), "\"2020-01-02 00:00:00\"");
}

TEST(Json, KeepsTheLastOfDuplicateMembers) {
    // The later value takes the place of the first, so "a" still stands before "b".
    EXPECT_EQ(WriteJson(ReadJson(R"({"a":1,"b":2,"a":3})")), R"({"a":3,"b":2})");
    std::string manyFields = "{";
    // Writes k0 to k19 twice. With "last" that leaves 21 members, and k3 has the value of its
    // second turn, 23.
    for (int i = 0; i < 40; ++i) manyFields += "\"k" + std::to_string(i % 20) + "\":" + std::to_string(i) + ",";
    const Value value = ReadJson(manyFields + "\"last\":1}");
    EXPECT_EQ(value.Count(), 21u);
    EXPECT_EQ(value["k3"], Value(23));
}

TEST(Json, RejectsDamagedText) {
    for (const std::string& text : {std::string(), std::string("{\"a\":"), std::string("[1,]"), std::string("1 2"),
                                    std::string("\"\xff\""), std::string(101, '[') + std::string(101, ']')})
        EXPECT_THROW(ReadJson(text), DataError) << text;
    // Exactly 100 levels are allowed and 101 are not. The limit keeps nested input from using up
    // the stack.
    EXPECT_NO_THROW(ReadJson(std::string(100, '[') + std::string(100, ']')));
}

// -- XML
TEST(Xml, KeepsSpacesAndDropsAttributesAndComments) {
    Xml document = Xml::Parse("<?xml version=\"1.0\"?><data a=\"1\">\n  <k> </k><!-- no --><t>a &lt; b</t>\n</data>");
    EXPECT_EQ(document.name, "data");
    ASSERT_TRUE(document.Find("k") && document.Find("t"));
    EXPECT_EQ(document.Find("k")->text, " ");
    EXPECT_FALSE(document.Find("x"));
    // These characters have a meaning in XML, so Write has to escape them for the text to return
    // unchanged.
    document.Find("k")->text = "<&>\"'";
    const Xml writtenXml = Xml::Parse(document.Write());
    EXPECT_EQ(writtenXml.children[0].text, "<&>\"'");
    EXPECT_EQ(writtenXml.children[1].text, "a < b");
    EXPECT_THROW(Xml::Parse("<a><b></a>"), DataError);
    EXPECT_THROW(Xml::Parse(""), DataError);
}

// -- archives
TEST(Archive, UnpacksWhatItPacked) {
    const std::vector<ArchiveFile> files = {
        {"b.ref", Bytes(100000, 7), 1'600'000'000}, {"김", Bytes{1, 2, 3}, 0}, {"empty", {}, 0}};
    for (const char* password : {"", "12345678901234567890"}) {
        const Archive archive = Archive::Open(Archive::Pack(files, password), password);
        EXPECT_EQ(archive.Names(), (std::vector<std::string>{"b.ref", "김", "empty"}));
        for (std::size_t i = 0; i < files.size(); ++i) EXPECT_EQ(archive.Read(i), files[i].content);
        // The indices end at 2; one beyond them throws instead of reading past the list.
        EXPECT_THROW((void)archive.Read(3), DataError);
    }
}

TEST(Archive, RejectsEveryWrongPassword) {
    const Bytes archive = Archive::Pack({{"a", Bytes(500, 'a'), 0}}, "right");
    EXPECT_EQ(Archive::Open(archive, "right").Read(0).size(), 500u);
    EXPECT_THROW((void)Archive::Open(archive).Read(0), DataError);
    int acceptedPasswords = 0;
    // Many tries are needed to expose a weak check: comparing a single byte would let about 3000 /
    // 256, or 12, wrong passwords through.
    for (int i = 0; i < 3000; ++i) {
        try {
            (void)Archive::Open(archive, "wrong" + std::to_string(i)).Read(0);
            ++acceptedPasswords;
        } catch (const DataError&) {
        }
    }
    EXPECT_EQ(acceptedPasswords, 0);
}

TEST(Archive, RejectsDamagedData) {
    Bytes archive = Archive::Pack({{"a", Bytes{1, 9, 3, 7, 5, 2, 8, 1}, 0}});
    // A missing end is already noticed by Open, whereas damaged content only shows when that file
    // is read.
    EXPECT_THROW(Archive::Open(Bytes(archive.begin(), archive.end() - 10)), DataError);
    EXPECT_THROW(Archive::Open({}), DataError);
    archive[33] ^= 1;  // damages the content
    EXPECT_THROW((void)Archive::Open(archive).Read(0), DataError);
}

TEST(Inflate, RejectsDamagedDataAndDataAboveTheSizeLimit) {
    const Bytes data(1000, 5), packedData = Deflate(data);
    EXPECT_EQ(Inflate(packedData, 1000), data);
    // The limit is inclusive: 1000 bytes fit into 1000 but not into 999.
    EXPECT_THROW(Inflate(packedData, 999), DataError);
    EXPECT_THROW(Inflate(ByteView(packedData).first(packedData.size() - 1), 5000), DataError);
    EXPECT_THROW(Inflate(data, 5000), DataError);
    EXPECT_EQ(Inflate(Deflate({}), 0), Bytes());
    Bytes bytes(300'000);
    // Shifts the square of i and keeps its low byte, which gives far less regular data than the
    // equal bytes above.
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = std::uint8_t(i * i >> 7);
    EXPECT_EQ(Inflate(Deflate(bytes), bytes.size()), bytes);
}

// -- settings
struct ServerSettings {
    std::string host;
    // Find falls back to this default, but Get does not accept it for a value that the settings
    // lack.
    int port = 80;
    FIELDS(host, port)
};
struct TestSettings {
    std::string key;
    ServerSettings server;
    FIELDS(key, server)
};

TEST(Settings, ErrorsNameTheMissingValue) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "settings.json";
    ASSERT_TRUE(Files::Replace(file, AsBytes(R"({"net":{"key":"k","server":{"host":"h"}}})")));
    Settings::Use(file);
    EXPECT_EQ(Settings::Find<TestSettings>("net").server.port, 80);
    EXPECT_EQ(Settings::Find<TestSettings>("other").key, "");
    try {
        (void)Settings::Get<TestSettings>("net");
        // Reached only if Get did not throw.
        FAIL();
    } catch (const DataError& error) {
        // The message has to give the whole path from the section down, not just the name of the
        // field.
        EXPECT_NE(std::string(error.what()).find("net.server.port"), std::string::npos) << error.what();
    }
    // Merged into the file's values member by member: the port is added, while host and key stay.
    // Now Get finds each value it needs.
    Settings::Override(ReadJson(R"({"net":{"server":{"port":81}},"io":{"trustFile":"t"}})"));
    EXPECT_EQ(Settings::Get<TestSettings>("net").server.port, 81);
    EXPECT_EQ(Settings::Get<TestSettings>("net").server.host, "h");
    EXPECT_EQ(Settings::TrustFile(), "t");
}

// -- comma-separated values
TEST(Csv, QuotedCellsMayContainQuotesAndLineBreaks) {
    // Within quotes, two quotes stand for one, and a line break belongs to the cell.
    const auto lines = ReadCsv("a,\"b \"\"c\"\"\nd\"\n,\n");
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].cells, (std::vector<std::string>{"a", "b \"c\"\nd"}));
    EXPECT_EQ(lines[1].line, 3);
    // A lone comma separates two empty cells.
    EXPECT_EQ(lines[1].cells.size(), 2u);
    EXPECT_THROW(ReadCsv("a,\"b\n"), DataError);
}
