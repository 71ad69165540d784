// All downloads when the game starts: tables, the list of bundles, translations and the first bundles.
#include <algorithm>

#include "game/content/client_version.h"
#include "game/content/local_version_checker.h"
#include "game/content/resource_manager.h"
#include "game/content/version_manager.h"
#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/table_package.h"
#include "io/archive.h"
#include "tests/game/content/asset_world.h"
#include "ui/texts.h"

namespace {

// Upload fills the server and StartGame plays one start of the game against it. A second StartGame
// with the same numbers stands for the next start on the same device, because the memory is
// emptied in between while the saved files stay.
class GameStart : public AssetWorld {
protected:
    struct ServerVersions {  // version numbers on the server
        int tables, texts, list;
    };
    // Runs before the base class destroys its members, so the manager is reset while the world and
    // the server still exist.
    ~GameStart() override { VersionManager::Reset(); }

    // The file names come from the version numbers: {10, 20, 30} publishes /10.refs, /20.zip and
    // /30.av. StartGame must be given the same numbers, or it asks for files that aren't there.
    void Upload(const ServerVersions& versions, const std::map<std::string, int>& bundles) {
        const std::string textsVersion = std::to_string(versions.texts);
        // The text of Ok carries the version, so with 20 a lookup gives "Ok20" and shows which
        // package is in use.
        const std::string csvText = "Term,English [en]\nVersionInfo," + textsVersion + "\nOk,Ok" + textsVersion + "\n";
        Publish("/" + std::to_string(versions.tables) + ".refs",
                PackTables({{"RefArena", std::to_string(versions.tables)}}));
        Publish("/" + textsVersion + ".zip", Archive::Pack({{"Texts.csv", Bytes(csvText.begin(), csvText.end())}}));
        std::string list;
        for (const auto& [name, version] : bundles) {
            // The picture's name contains the version, so a new version of a bundle also has new
            // content and a new hash.
            const Bytes bundle = WriteBundle(name, {}, {Picture("picture" + std::to_string(version))});
            const std::string file = name + ".bundle", versionText = std::to_string(version);
            Publish("/" + versionText + "/" + file, bundle);
            // One line for a bundle, such as "2,winter.bundle,2," and the hash. The first number
            // is the folder on the server. The hash must come from the same bytes that were
            // published above, or the download wouldn't match the list.
            list += versionText + "," + file + "," + versionText + "," + Hash128::Of(bundle).Text() + "\n";
        }
        Publish("/" + std::to_string(versions.list) + ".av", AsBytes(list));
    }

    // Returns the requested files, sorted by name. The text begins with "failed" if the player must try again.
    std::string StartGame(const ServerVersions& versions) {
        // Empties the memory of the previous start. The cache folder isn't touched, which is why
        // an unchanged second start requests nothing.
        Assets().Clear();
        Assets().Host()->Destroy();
        AssetManager::Reset();
        VersionManager::Reset();
        // The game begins with texts of version 1. Since 20 differs from 1, the translations must
        // be applied at each start, from the saved package if there is one.
        EXPECT_EQ(Texts::ImportCsv("Term,English [en]\nVersionInfo,1\nOk,Ok1\n"), "");
        ClientVersion::Initialize();
        VersionManager::CheckDownLoadVersion();
        Assets().SetBaseUrl(Address(""));
        std::string results;
        const auto address = [&](int number, const char* extension) {
            return Address("/" + std::to_string(number) + extension);
        };
        LocalVersionChecker::Instance().CheckLocalizationVersion(address(versions.texts, ".zip"),
                                                                 {nullptr, [&] { results += "texts "; }});
        VersionManager::Instance().LoadResourceData(
            versions.tables, address(versions.tables, ".refs"), address(versions.list, ".av"), {},
            {&Assets(), &AssetManager::LoadAssetList},
            {nullptr, [&](bool isSuccess) { results += isSuccess ? "tables " : "failed "; }});
        // The two loads run side by side and may end in either order. Both add one word and a
        // space when they end, so two spaces mean that both are over. The callbacks write to a
        // local string, so the function must not return before that.
        EXPECT_TRUE(Until([&] { return std::ranges::count(results, ' ') == 2; }));
        // The bundles come last because the list loaded above says which version of them is
        // wanted.
        Assets().DownLoadBackgroundAssetData({"desert", "winter"});
        EXPECT_TRUE(UntilLoaded());
        std::vector<std::string> requestedFiles = Split(TakeRequestedPaths(), " ");
        // Sorting makes the result independent of the order in which parallel requests arrive. It
        // goes by characters, so "/1/desert.bundle" comes before "/10.refs".
        std::sort(requestedFiles.begin(), requestedFiles.end());
        std::string text = results.find("failed") == results.npos ? "" : "failed";
        for (const std::string& file : requestedFiles) text += file.empty() ? "" : " " + file;
        return text;
    }
};

TEST_F(GameStart, DownloadsOnlyWhatHasChanged) {
    Upload({10, 20, 30}, {{"desert", 1}, {"winter", 2}});
    EXPECT_EQ(StartGame({10, 20, 30}), " /1/desert.bundle /10.refs /2/winter.bundle /20.zip /30.av");
    EXPECT_EQ(Texts::Translate("Ok"), "Ok20");
    EXPECT_EQ(StartGame({10, 20, 30}), "");
    EXPECT_EQ(Texts::Translate("Ok"), "Ok20");

    // Only the list's number and winter's version change. The new list still names desert with
    // version 1 and the same hash, so its saved copy stays valid.
    Upload({10, 20, 31}, {{"desert", 1}, {"winter", 3}});
    EXPECT_EQ(StartGame({10, 20, 31}), " /3/winter.bundle /31.av");
    EXPECT_TRUE(Assets().IsPreCached("desert"));
    EXPECT_EQ(StartGame({10, 20, 31}), "");
}

TEST_F(GameStart, RecoversFromAFailingServer) {
    Upload({10, 20, 30}, {{"desert", 1}, {"winter", 2}});
    // A hundred refusals are more than one start uses up, so no retry gets through.
    RefuseRequests(100);
    EXPECT_EQ(StartGame({10, 20, 30}).substr(0, 6), "failed");
    RefuseRequests(0);
    // These are the bytes that Upload has put in the list, so the whole bundle matches the listed
    // hash and its first half doesn't.
    const Bytes bundleFile = WriteBundle("desert", {}, {Picture("picture1")});
    Publish("/1/desert.bundle", ByteView(bundleFile).first(bundleFile.size() / 2));
    // The whole bundle replaces the half while StartGame is waiting, since the routine advances
    // with the world's steps. The game must therefore ask for desert again after a damaged
    // download.
    Object::Create("server")->Add<MonoBehaviourObject>()->Start(
        After(5, [&] { Publish("/1/desert.bundle", bundleFile); }));
    // The returned text isn't compared, because the number of retries before the whole bundle
    // appears can vary.
    StartGame({10, 20, 30});
    EXPECT_TRUE(Assets().IsPreCached("desert") && Assets().IsPreCached("winter"));
    EXPECT_EQ(StartGame({10, 20, 30}), "");
    EXPECT_TRUE(ResourceManager::GetCacheData());
}

}  // namespace
