/*
 * Checks that settings kept as XML survive a round trip through the disk, plain and scrambled. The
 * fixture builds a temporary data folder and then selects the practice settings, where one test
 * also finds the scrambling key. The round trip runs once per format, while the other tests name
 * their format themselves and read or replace the stored bytes directly.
 */
#include <gtest/gtest.h>

#include "game/foundation/file_log.h"
#include "game/foundation/xml_file.h"
#include "io/settings.h"
#include "tests/platform/scratch.h"

namespace {
constexpr XmlFile::IsScrambled PLAIN = false, SCRAMBLED = true;

class SettingsFile : public testing::TestWithParam<XmlFile::IsScrambled> {
protected:
    SettingsFile() { Settings::Use("settings/practice.json"); }
    const TemporaryDataFolder device;
};

TEST_P(SettingsFile, LoadsWhatItSaved) {
    const XmlFile::IsScrambled isScrambled = GetParam();
    {
        XmlFile file("options", isScrambled);
        // The constructor alone must leave a file behind, before Save is called.
        EXPECT_TRUE(XmlFile::IsExist("options", isScrambled));
        file.SetString({"a", "b", "c"}, "Zoë <&> 한");
        file.SetInt("count", -7);
        file.SetFloat("rate", 0.1f);
        file.SetDouble("size", 1e-9);
        file.SetBoolean("isOn", true);
        file.SetString("gone", "x");
        file.DeleteNode("gone");
        EXPECT_TRUE(file.Save());
    }
    // The first object is gone by now, so the values below come from what Save stored.
    XmlFile file("options", isScrambled);
    EXPECT_EQ(file.GetString({"a", "b", "c"}), "Zoë <&> 한");
    EXPECT_EQ(file.GetString({"a", "x"}), "");
    EXPECT_EQ(file.GetInt("count"), -7);
    // Exact equality needs enough digits in the stored text to restore the same float.
    EXPECT_EQ(file.GetFloat("rate"), 0.1f);
    EXPECT_EQ(file.GetDouble("size"), 1e-9);
    EXPECT_TRUE(file.GetBoolean("isOn"));
    EXPECT_FALSE(file.IsExistKey("gone"));
    EXPECT_EQ(file.GetInt("gone"), 0);
    // A key that is missing reads as 0, but a value of the wrong kind must throw.
    EXPECT_THROW(file.GetInt("isOn"), DataError);
    file.Delete();
    EXPECT_FALSE(XmlFile::IsExist("options", isScrambled));
}
INSTANTIATE_TEST_SUITE_P(PlainAndScrambled, SettingsFile, testing::Values(PLAIN, SCRAMBLED));

// TEST_F runs once, without a parameter, so GetParam must not be called here.
TEST_F(SettingsFile, IsScrambledWithTheKey) {
    const XmlFile file("options", SCRAMBLED);
    const Bytes content = Files::Read(DataFolders::Get().cache / "options.xts").value();
    const std::string key = Settings::Get<FoundationSettings>("foundation").scrambleKey;
    EXPECT_EQ(key.size(), 9u);
    std::string plainText;
    // XOR with the key undoes the scrambling. The key repeats every 9 bytes, so byte 10 meets
    // key[1]; the size check above guards that 9.
    for (size_t i = 0; i < content.size(); ++i) plainText += char(content[i] ^ key[i % 9]);
    EXPECT_NE(plainText.find("<data"), plainText.npos) << plainText;
}

TEST_F(SettingsFile, ThrowsWhenDamagedButNotWhenEmpty) {
    // The tag "a" is never closed, so parsing fails. The empty file further down counts as a new
    // document instead and accepts values.
    ASSERT_TRUE(Files::Replace(DataFolders::Get().cache / "options.xml", AsBytes("<data><a></data>")));
    EXPECT_THROW(XmlFile("options", PLAIN), DataError);
    ASSERT_TRUE(Files::Replace(DataFolders::Get().cache / "options.xml", {}));
    XmlFile file("options", PLAIN);
    file.SetInt("a", 1);
    EXPECT_EQ(file.GetInt("a"), 1);
}

TEST_F(SettingsFile, FileLogWritesNothingToDisk) {
    FileLog::Instance().WriteLog("line");
    EXPECT_FALSE(Files::Exists(FileLog::Instance().fileUrl));
    FileLog::Reset();
}
}  // namespace
