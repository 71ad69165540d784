/*
 * Runs the check for newer texts against a local web server and looks at the translation of "Ok"
 * afterwards. The tests start from a table with VersionInfo 15, so an address ending in 14.zip or
 * 16.zip leads to a download, while 15.zip does not. They also cover the saved package in the
 * cache, damaged data, a silent server and an address obtained from the server. The last test is
 * separate: it encrypts an archive itself and extracts it into a temporary folder.
 */
#include "game/content/local_version_checker.h"

#include "game/content/encryption.h"
#include "io/archive.h"
#include "io/cipher.h"
#include "tests/game/content/web_world.h"
#include "tests/platform/free_port.h"
#include "ui/texts.h"

namespace {
// The packed table says VersionInfo 15 whatever number the address has, so importing it leaves
// 14.zip still different from the current version.
Bytes Package(const std::string& okText) {
    const std::string table = "Term,English [en]\nVersionInfo,15\nOk," + okText + "\n";
    return Archive::Pack({{"Texts.csv", Bytes(table.begin(), table.end())}, {"second", {1}}});
}

class Translations : public WebWorld {
protected:
    Translations() { EXPECT_EQ(Texts::ImportCsv("Term,English [en]\nVersionInfo,15\nOk,Old\n"), ""); }
    // Waits for the first callback, then runs one more step so that a second one would be noticed.
    // The checker's instance must be gone by then, which lets the next call start with a new one.
    std::string TextAfterCheck(const std::string& address) {  // returns the text of the term "Ok" afterwards
        int callbackCount = 0;
        LocalVersionChecker::Instance().CheckLocalizationVersion(address, {nullptr, [&] { ++callbackCount; }});
        EXPECT_TRUE(Until([&] { return callbackCount > 0; }));
        Step();
        EXPECT_EQ(callbackCount, 1);
        EXPECT_FALSE(LocalVersionChecker::Instance_noneCreate());
        return Texts::Translate("Ok");
    }
};

TEST_F(Translations, AreDownloadedOnceIfTheServersVersionDiffers) {
    Publish("/14.zip", Package("New"));
    EXPECT_EQ(TextAfterCheck(""), "Old");
    EXPECT_EQ(TextAfterCheck(Address("/15.zip")), "Old");
    EXPECT_EQ(TakeRequestedPaths(), "");
    EXPECT_EQ(TextAfterCheck("http" + Address("/14.zip").substr(5)), "New");  // always requested with https
    EXPECT_EQ(TakeRequestedPaths(), "/14.zip ");
    // Brings back the old text, so that "New" can only come from the saved package: the list of
    // requests stays empty this time.
    EXPECT_EQ(Texts::ImportCsv("Term,English [en]\nVersionInfo,15\nOk,Old\n"), "");
    EXPECT_EQ(TextAfterCheck(Address("/14.zip")), "New");
    EXPECT_EQ(TakeRequestedPaths(), "");
}

// The server's texts may belong to an older version of the game.
TEST_F(Translations, UseBuiltInTextsForMissingTerms) {
    AddBuiltInResource("Texts", "Term,German [de],English [en]\nOk,Gut,Fine\nMenuShop,Laden,Shop\n");
    Publish("/14.zip", Package("New"));
    EXPECT_EQ(TextAfterCheck(Address("/14.zip")), "New");
    EXPECT_EQ(Texts::Translate("MenuShop"), "Shop");
}

TEST_F(Translations, DelayTheStartOnlyBrieflyIfTheServerIsSilent) {
    const SilentServer silentServer;
    const std::string address = "https://127.0.0.1:" + std::to_string(silentServer.number) + "/14.zip";
    int callbackCount = 0;
    LocalVersionChecker::Instance().CheckLocalizationVersion(address, {nullptr, [&] { ++callbackCount; }});
    EXPECT_TRUE(Until([&] { return callbackCount == 1; }, 15));  // the request is limited to 5 s
}

TEST_F(Translations, AreNeitherUsedNorSavedWhenDamaged) {
    const Path savedPackage = DataFolders::Get().cache / "14.zip";
    // Nothing is published yet, so the damaged copy is rejected, the download is tried and fails,
    // and the old text stays.
    ASSERT_TRUE(Files::Replace(savedPackage, AsBytes("damaged")));
    EXPECT_EQ(TextAfterCheck(Address("/14.zip")), "Old");
    EXPECT_EQ(TakeRequestedPaths(), "/14.zip ");
    EXPECT_FALSE(Files::Exists(savedPackage));
    Publish("/14.zip", AsBytes("no archive"));
    EXPECT_EQ(TextAfterCheck(Address("/14.zip")), "Old");
    EXPECT_FALSE(Files::Exists(savedPackage));
}

TEST_F(Translations, DoNotOverwriteOtherFilesInTheCache) {
    // None of these names is a package name like 14.zip. The package is still used, but the file
    // of the same name in the cache must keep its content. Each text equals its name, so a text
    // left from the round before would be noticed.
    for (const std::string name : {"shop", "57.refs", "9.av"}) {
        ASSERT_TRUE(Files::Replace(DataFolders::Get().cache / name, AsBytes("the player's")));
        Publish("/" + name, Package(name));
        EXPECT_EQ(TextAfterCheck(Address("/" + name)), name);
        EXPECT_EQ(ToText(Files::Read(DataFolders::Get().cache / name).value()), "the player's");
    }
}

TEST_F(Translations, AreDownloadedFromTheAddressThatTheServerReturns) {
    // The reply is the address in quotation marks, not a package.
    Publish("/info", AsBytes("\"" + Address("/16.zip") + "\""));
    Publish("/16.zip", Package("New"));
    LocalVersionChecker::Instance().CheckLocalizationVersion(Address("/info"));
    // No callback was passed, so the end shows only in the disappearance of the instance.
    EXPECT_TRUE(Until([] { return !LocalVersionChecker::Instance_noneCreate(); }));
    EXPECT_EQ(Texts::Translate("Ok"), "New");
}

TEST(EncryptedPackages, AreExtractedOnlyIntoTheirFolder) {
    const TemporaryDataFolder device;
    const auto makePackage = [&](const std::string& name) {
        Bytes package(32, 7);  // salt and initialization vector
        // The view points into package, so key and cipher text must be finished before insert,
        // which may move the bytes. The first 16 bytes are the salt, the next 16 the
        // initialization vector, and the encrypted archive follows.
        const ByteView packageView = package;
        const Bytes encryptedFiles = Encrypt(Cipher::Aes, DeriveKey("word", packageView.first(16), 1000, 16),
                                             packageView.subspan(16), Archive::Pack({{"a.txt", {1}}, {name, {2}}}));
        package.insert(package.end(), encryptedFiles.begin(), encryptedFiles.end());
        const Path file = device.folder / "inner/package";
        EXPECT_TRUE(Files::Replace(file, package));
        return file;
    };
    const Path goodPackage = makePackage("b.txt");
    // The result is keyed by file name without extension: "b.txt" is found under "b".
    EXPECT_EQ(Encryption::ProcessDecryption(goodPackage, "word").value().at("b"), Bytes{2});
    EXPECT_FALSE(Encryption::ProcessDecryption(goodPackage, "other"));
    EXPECT_TRUE(Encryption::ProcessDecryptionToFile(goodPackage, "word"));
    EXPECT_EQ(Files::Read(device.folder / "inner/a.txt"), Bytes{1});
    // makePackage writes to the same path each time, so this replaces the good package and has to
    // come after its checks. From "inner", the name "../b.txt" would lead to b.txt in the device
    // folder.
    EXPECT_FALSE(Encryption::ProcessDecryptionToFile(makePackage("../b.txt"), "word"));
    EXPECT_FALSE(Files::Exists(device.folder / "b.txt"));
}
}  // namespace
