/*
 * Checks how version texts with three or more parts are parsed, formatted and packed into
 * integers, and which texts are refused.
 */
#include "game/net/engine/build_version.h"

#include <gtest/gtest.h>

#include "core/bytes.h"

namespace {

TEST(BuildVersion, ReadsAndWritesTexts) {
    // A missing fourth part becomes 1, and a fifth is ignored. 256 is too large for the first
    // part, and 40000 for the third.
    const struct {
        const char* text;
        bool isValid;
        CBuildVersion version;
    } cases[] = {
        {"3.2.10", true, {3, 2, 10, 1}},
        {"1.01.01.000001.7", true, {1, 1, 1, 1}},
        {"2.03.45.001234", true, {2, 3, 45, 1234}},
        {"1.2", false, {}},
        {"", false, {}},
        {"256.1.1", false, {}},
        {"1..1", false, {}},
        {"1.2.40000", false, {}},
        {"1.2.3.x", false, {1, 2, 3, 1}},  // only the last part is invalid
    };
    for (const auto& [text, isValid, version] : cases) {
        CBuildVersion parsedVersion;
        EXPECT_EQ(parsedVersion.Create(text), isValid) << text;
        EXPECT_EQ(parsedVersion, version) << text;
    }
    EXPECT_EQ((CBuildVersion{2, 3, 45, 1234}).ToDetailString(), "2.03.45.001234");
    EXPECT_EQ(CBuildVersion::MinValue().ToString(), "1.01.01");
    // An empty text gives no version, whereas a malformed one throws.
    EXPECT_FALSE(CBuildVersion::Of(""));
    EXPECT_THROW(CBuildVersion::Of("1.2"), DataError);
}

TEST(BuildVersion, ConvertsToNumbers) {
    const CBuildVersion version{1, 2, 3, 4};
    // The 32-bit form leaves out the fourth part. A negative third part borrows from the second:
    // 0x01020000 - 1 = 0x0101FFFF.
    EXPECT_EQ(version.ToInt32(), 0x01020003);
    EXPECT_EQ(version.ToInt64(), 0x0102000300000004);
    EXPECT_EQ((CBuildVersion{1, 2, -1, 0}).ToInt32(), 0x0101FFFF);  // the minor version -1 lowers the major one to 1
}

}  // namespace
