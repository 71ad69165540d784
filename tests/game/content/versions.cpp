// Tables, lists and translations come in the versions that the server names, each once.
#include "game/content/encryption.h"
#include "game/content/local_version_checker.h"
#include "game/content/version_manager.h"
#include "io/archive.h"
#include "tests/game/lobby_world.h"

namespace {

struct Versions : testing::Test {
    std::string Offer(const std::string& name, std::string_view content) {
        const Path file = world.device.folder / "server" / name;
        EXPECT_TRUE(Files::Replace(file, AsBytes(content)));
        return "file://" + file.string();
    }
    // What was delivered, in order.
    std::string Fetch(int revision, const std::string& tables, const std::string& list) {
        // Tables end with a semicolon and a list with nothing, so a full run reads "tables T;list
        // L end".
        std::string told;
        VersionManager::Instance().LoadResourceData(
            revision, tables, list, {nullptr, [&](const Bytes& body) { told += "tables " + ToText(body) + ";"; }},
            {nullptr,
             [&](bool isBuiltIn, const Bytes& body) { told += (isBuiltIn ? "own " : "list ") + ToText(body); }},
            {nullptr, [&](bool isSuccess) { told += isSuccess ? " end" : " failed"; }});
        // If the load doesn't end in time, the text has no ending and the comparison in the test
        // fails.
        Intake::RunUntil([&] { return told.ends_with(" end") || told.ends_with(" failed"); }, 5);
        return told;
    }
    LobbyWorld world;
};

TEST_F(Versions, AreFetchedOnceAndThenTakenFromTheDevice) {
    const std::string tables = Offer("123.refs", "T"), list = Offer("9.av", "L");
    EXPECT_EQ(Fetch(57, tables, list), "tables T;list L end");
    EXPECT_EQ(ClientVersion::ResVersion(), 57);
    EXPECT_EQ(ClientVersion::ResFileName(), "123");
    EXPECT_EQ(ToText(ResourceManager::GetCacheData().value()), "T");

    // From here on, whatever arrives must come from the device.
    std::filesystem::remove_all(world.device.folder / "server");
    EXPECT_EQ(Fetch(57, tables, list), "tables T;list L end");
    // Cutting four characters removes "9.av", so the address now ends in 10.av, which was never
    // saved. The tables are still delivered under revision 58 because their file is the same.
    EXPECT_EQ(Fetch(58, tables, list.substr(0, list.size() - 4) + "10.av"), "tables T; failed");

    // Dropping the saved tables also sets the version back to 0, so the game no longer claims to
    // have them.
    ResourceManager::DropCacheData();
    EXPECT_EQ(ClientVersion::ResVersion(), 0);
    EXPECT_EQ(Fetch(57, tables, list), " failed");  // neither the lists nor anything else
}

TEST_F(Versions, ALostPackageIsAskedForAnew) {
    Fetch(57, Offer("123.refs", "T"), "");
    // The first check finds the package and keeps version 57. The second comes after its deletion
    // and must give up the version, or the tables wouldn't be downloaded again.
    VersionManager::Instance().CheckDownLoadVersion();
    EXPECT_EQ(ClientVersion::ResVersion(), 57);
    Files::Delete(Places::Get().cache / "123.refs");
    VersionManager::Instance().CheckDownLoadVersion();
    EXPECT_EQ(ClientVersion::ResVersion(), 0);
}

TEST_F(Versions, AListThatCannotBeReadEndsTheRun) {
    // Becomes true only if the last callback reports a failure. If it reported success, or if the
    // exception stopped the run, the wait below would time out.
    bool hasFailed = false;
    VersionManager::Instance().LoadResourceData(0, "", Offer("9.av", "?"), {},
                                                {nullptr, [](bool, const Bytes&) { throw DataError("no list"); }},
                                                {nullptr, [&](bool isSuccess) { hasFailed = !isSuccess; }});
    EXPECT_TRUE(Intake::RunUntil([&] { return hasFailed; }, 5));
}

TEST(VersionNames, AreNumbers) {
    // Only a file name that is a plain number counts. "new" and "-3" give 0, and so does "../57/",
    // where the number belongs to a folder.
    const std::pair<const char*, int> cases[] = {{"https://host/a/57.refs", 57}, {"57.av", 57}, {"", 0},
                                                 {"https://host/new.refs", 0},   {"-3.av", 0},  {"../57/", 0}};
    for (const auto& [address, version] : cases) EXPECT_EQ(VersionManager::GetVersionFromUrl(address), version);
}

// -- translations

struct Translations : Versions {
    // The texts in use have version 15, which the addresses in the tests are compared with.
    Translations() { EXPECT_EQ(Texts::ImportCsv("Term,English [en]\nVersionInfo,15\nOk,Ok\n"), ""); }
    // Returns how often the check has reported its end, so 1 is right and 0 means that it got
    // stuck. The wait is split into 200 rounds of 0.05, and the world is stepped whenever the
    // condition is tested.
    int Check(const std::string& address) {
        int ended = 0;
        LocalVersionChecker::Instance().CheckLocalizationVersion(address, {nullptr, [&] { ++ended; }});
        for (int i = 0; i < 200 && ended == 0; ++i) Intake::RunUntil([&] { return world.Step(), ended > 0; }, 0.05f);
        return ended;
    }
    // Puts a package straight into the cache, as if it had been downloaded earlier. The second
    // entry makes sure that Texts.csv is found by its name and needn't be alone.
    void Keep(const std::string& name, const std::string& text) {
        const Bytes package = Archive::Pack({{"Texts.csv", Bytes(text.begin(), text.end())}, {"b", {1}}});
        EXPECT_TRUE(Files::Replace(Places::Get().cache / name, package));
    }
};

TEST_F(Translations, AreReplacedWhenTheServerNamesOthers) {
    // This text must not appear: the server names version 15, which is already in use, so the
    // saved package isn't opened.
    Keep("15.zip", "Term,English [en]\nOk,Wrong\n");
    EXPECT_EQ(Check(""), 1);
    EXPECT_EQ(Check("https://127.0.0.1:1/15.zip"), 1);
    EXPECT_EQ(Texts::Translate("Ok"), "Ok");
    // 14 is lower than 15 but still replaces it, since any other number counts as a change. The
    // test runs no server at this address, so the texts must come from the saved package.
    Keep("14.zip", "Term,English [en]\nVersionInfo,14\nOk,Fine\n");
    EXPECT_EQ(Check("https://127.0.0.1:1/14.zip"), 1);
    EXPECT_EQ(Texts::Translate("Ok"), "Fine");
}

// The check must still report its end once, or the start of the game would wait forever. The old
// texts stay in use.
TEST_F(Translations, ADamagedPackageIsDroppedAndHoldsNobody) {
    ASSERT_TRUE(Files::Replace(Places::Get().cache / "16.zip", AsBytes("no archive")));
    EXPECT_EQ(Check("http://127.0.0.1:1/16.zip"), 1);
    EXPECT_FALSE(Files::Exists(Places::Get().cache / "16.zip"));
    EXPECT_EQ(Texts::Translate("Ok"), "Ok");
}

}  // namespace
