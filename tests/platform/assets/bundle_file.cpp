/*
 * Builds a bundle with two resources in memory and reads it back, checking names, contents and
 * that repetitive content gets a smaller recorded size than it has in memory. Copies with one
 * defect each must then be refused by the constructor with DataError. The last test checks that a
 * hash survives the way through its text.
 */
#include "assets/bundle_file.h"

#include <gtest/gtest.h>

#include "assets/hash.h"

static Bytes Text(std::string_view text) { return Bytes(text.begin(), text.end()); }
static const std::string LONG(5000, 'x');
static Bytes SampleBundle() {
    return WriteBundle("common", {"base"}, {{"a/Word", "text", Text("word")}, {"Long", "text", Text(LONG)}});
}

TEST(BundleFile, ReadsWhatWasWritten) {
    const BundleFile file(SampleBundle());
    EXPECT_EQ(file.Manifest().name, "common");
    EXPECT_EQ(file.Manifest().uses, std::vector<std::string>{"base"});
    ASSERT_EQ(file.Manifest().resources.size(), 2u);
    EXPECT_EQ(file.Manifest().resources[0].name, "a/Word");
    EXPECT_EQ(file.Read(file.Manifest().resources[0]), Text("word"));
    EXPECT_LT(file.Manifest().resources[1].size, LONG.size());
    EXPECT_EQ(file.Read(file.Manifest().resources[1]), Text(LONG));
}

TEST(BundleFile, RejectsDamagedFiles) {
    Bytes cutFile = SampleBundle();
    cutFile.resize(cutFile.size() - 3);
    EXPECT_THROW(BundleFile{cutFile}, DataError);
    EXPECT_THROW(BundleFile{Bytes{}}, DataError);
    Bytes invalidFile = SampleBundle();
    std::string_view text(reinterpret_cast<char*>(invalidFile.data()), invalidFile.size());
    // The text searched for has eight characters, so +7 is its digit: the manifest then claims 9
    // bytes instead of 4.
    invalidFile[text.find("\"size\":4") + 7] = '9';
    EXPECT_THROW(BundleFile{invalidFile}, DataError);
    Bytes length = SampleBundle();
    length[11] = 0x7F;
    EXPECT_THROW(BundleFile{length}, DataError);
}

TEST(Hash128, ParsesItsOwnText) {
    const Hash128 hash = Hash128::Of(Text("abc"));
    EXPECT_EQ(hash.Text(), "ba7816bf8f01cfea414140de5dae2223");
    EXPECT_EQ(Hash128::Parse(hash.Text()), hash);
    // Text that is too short or has characters other than hex digits gives the zero hash, not an
    // exception.
    EXPECT_EQ(Hash128::Parse("ba78"), Hash128{});
    EXPECT_EQ(Hash128::Parse("zz7816bf8f01cfea414140de5dae2223"), Hash128{});
}
