/*
 * Runs loads of tables and asset lists through VersionManager and checks what is delivered, what
 * is requested from the server and what is saved. LoadFiles starts one load, steps the world until
 * it ends and turns the callbacks into a line of text, which the tests compare with the paths that
 * the server has recorded. The cache folder and the version kept by ClientVersion last from one
 * load to the next, even across RestartManager. The order of loads within a test therefore
 * matters: a file that one load has saved isn't requested by the next.
 */
#include "game/content/version_manager.h"

#include "game/content/client_version.h"
#include "game/content/resource_manager.h"
#include "game/refdata/table_package.h"
#include "tests/game/content/web_world.h"
#include "tests/platform/io/raw_server.h"

namespace {
class ResourceFiles : public WebWorld {
protected:
    // The manager is shared by all tests, so it starts anew once the base class has set up this
    // test's own data folder.
    ResourceFiles() { RestartManager(); }
    ~ResourceFiles() override { VersionManager::Reset(); }

    // Different cells give different packages, so a test can tell which one it got. A real package
    // is needed because the manager refuses tables that it can't read.
    static Bytes TablesWith(const std::string& cell) { return PackTables({{"RefArena", cell}}); }
    // Stands for a new start of the game on the same device. CheckDownLoadVersion comes after
    // Initialize because it sets the version back to 0 if the package that belongs to it is gone.
    void RestartManager() {
        VersionManager::Reset();
        ClientVersion::Initialize();
        VersionManager::CheckDownLoadVersion();
    }
    // Returns what arrived, in order, and "end" or "failed".
    std::string LoadFiles(int revision, const std::string& tables, const std::string& list) {
        std::string arrivals;
        VersionManager::Instance().LoadResourceData(
            revision, tables, list, {nullptr, [&](const Bytes&) { arrivals += "tables "; }},
            {nullptr,
             [&](bool isBuiltIn, const Bytes& data) {
                 // Stands for a list that the game can't read. The manager takes the exception as
                 // a sign of damage: it tries the download once more and doesn't save the file.
                 if (ToText(data) == "damaged") throw DataError("no list");
                 arrivals += (isBuiltIn ? "built-in:" : "list:") + ToText(data) + " ";
             }},
            {nullptr, [&](bool isSuccess) { arrivals += isSuccess ? "end" : "failed"; }});
        // The last callback adds "end" or "failed", so nothing more arrives after that. The
        // callbacks refer to the local string, which is why the load must be over before the
        // function returns.
        EXPECT_TRUE(Until([&] { return arrivals.ends_with("end") || arrivals.ends_with("failed"); }));
        VersionManager::Instance().Clear();
        return arrivals;
    }
    static Path CachePath(const std::string& name) { return DataFolders::Get().cache / name; }
};

TEST_F(ResourceFiles, AreDownloadedOnce) {
    Publish("/57.refs", TablesWith("1"));
    Publish("/58.refs", TablesWith("2"));
    Publish("/9.av", AsBytes("nine"));
    EXPECT_EQ(ClientVersion::ResVersion(), 0);
    // The revision becomes the resource version, here 500, although the file is number 57.
    EXPECT_EQ(LoadFiles(500, Address("/57.refs"), Address("/9.av")), "tables list:nine end");
    EXPECT_EQ(TakeRequestedPaths(), "/57.refs /9.av ");

    RestartManager();
    EXPECT_EQ(ClientVersion::ResVersion(), 500);
    EXPECT_EQ(LoadFiles(500, Address("/57.refs"), Address("/9.av")), "tables list:nine end");
    EXPECT_EQ(TakeRequestedPaths(), "");

    // The file name must be taken from the part before the question mark: the slash and the dot in
    // "?a=/1.5" don't count. The list is still saved from the first load, so it isn't requested.
    EXPECT_EQ(LoadFiles(0, Address("/58.refs?a=/1.5"), Address("/9.av")), "tables list:nine end");
    EXPECT_EQ(TakeRequestedPaths(), "/58.refs ");
    EXPECT_EQ(ClientVersion::ResVersion(), 58);  // without a revision, the file's number is the version
    EXPECT_TRUE(Files::Delete(CachePath("58.refs")));
    RestartManager();
    EXPECT_EQ(ClientVersion::ResVersion(), 0);
}

TEST_F(ResourceFiles, DeliverTheShippedAssetListFirst) {
    // The 8 is the number of the shipped list, 8.av, which is put in the content folder next.
    AddBuiltInResource("Android", "3,8");
    ASSERT_TRUE(Files::Replace(DataFolders::Get().content / "Android/8.av", AsBytes("eight")));
    Publish("/7.av", AsBytes("seven"));
    RestartManager();
    // Without an address, or with the shipped number 8, the shipped list is enough. Number 7
    // differs from 8 and is downloaded although it is lower. A name without a number delivers no
    // list at all, not even the shipped one, but still counts as a success.
    const struct {
        std::string address, arrivals;
    } cases[] = {{"", "built-in:eight end"},
                 {Address("/8.av"), "built-in:eight end"},
                 {Address("/7.av"), "built-in:eight list:seven end"},
                 {Address("/seven.av"), "end"}};
    for (const auto& [address, arrivals] : cases) EXPECT_EQ(LoadFiles(0, "", address), arrivals) << address;
}

TEST_F(ResourceFiles, AreRetriedAndNeverSavedWhenDamaged) {
    Publish("/57.refs", TablesWith("1"));
    Publish("/6.refs", AsBytes("no package"));
    Publish("/9.av", AsBytes("nine"));
    Publish("/6.av", AsBytes("damaged"));
    Publish("/7.av", {});
    // A file gets two attempts. One refusal leaves the second attempt to succeed, while two
    // refusals or a file that stays damaged use up both. When the tables fail, the list isn't
    // requested. The rows build on each other: the first saves 57.refs, so the third and fourth
    // deliver the tables without requesting them.
    const struct {
        int refusals;
        const char *tables, *list, *arrivals, *requests;
    } cases[] = {{1, "/57.refs", "/9.av", "tables list:nine end", "/57.refs /57.refs /9.av "},
                 {0, "/6.refs", "/9.av", "failed", "/6.refs /6.refs "},
                 {0, "/57.refs", "/6.av", "tables failed", "/6.av /6.av "},
                 {0, "/57.refs", "/7.av", "tables failed", "/7.av /7.av "},
                 {2, "/58.refs", "/9.av", "failed", "/58.refs /58.refs "}};
    for (const auto& test : cases) {
        RefuseRequests(test.refusals);
        EXPECT_EQ(LoadFiles(500, Address(test.tables), Address(test.list)), test.arrivals);
        EXPECT_EQ(TakeRequestedPaths(), test.requests);
    }
    // The two files are 57.refs and 9.av from the first row. The failed loads have added nothing
    // and haven't changed the name of the package in use.
    EXPECT_EQ(Files::List(DataFolders::Get().cache).size(), 2u);
    EXPECT_EQ(ClientVersion::ResFileName(), "57");
}

TEST_F(ResourceFiles, AreNotSavedFromAnIncompleteTransfer) {
    const Bytes package = TablesWith("1");
    // Declared before the server, so that it outlives the handler that counts with it.
    std::atomic<int> requestCount = 0;
    const RawServer cuttingServer([&](auto send, const auto&) {
        send("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(package.size()) + "\r\n\r\n");
        // The header promises the whole package, but the first answer stops 9 bytes short. The
        // second request finds the count at 2 and gets everything.
        send(std::string(package.begin(), package.end() - (++requestCount < 2 ? 9 : 0)));
    });
    EXPECT_EQ(LoadFiles(0, cuttingServer.Address() + "57.refs", ""), "tables end");
    EXPECT_EQ(requestCount, 2);
    EXPECT_EQ(Files::Read(CachePath("57.refs")), package);
}

TEST_F(ResourceFiles, AreDownloadedAgainWhenTheSavedCopyIsDamaged) {
    const Bytes tables = TablesWith("1");
    Publish("/57.refs", tables);
    Publish("/9.av", AsBytes("nine"));
    // The two saved copies are damaged in different ways. The tables are cut to 40 bytes, which
    // the package itself reveals, while the list turns out to be unreadable only when the callback
    // throws.
    ASSERT_TRUE(Files::Replace(CachePath("57.refs"), ByteView(tables).first(40)));
    ASSERT_TRUE(Files::Replace(CachePath("9.av"), AsBytes("damaged")));
    EXPECT_EQ(LoadFiles(500, Address("/57.refs"), Address("/9.av")), "tables list:nine end");
    EXPECT_EQ(TakeRequestedPaths(), "/57.refs /9.av ");
    EXPECT_EQ(Files::Read(CachePath("57.refs")), tables);
}

TEST_F(ResourceFiles, CanBeUsedWhenTheDiskIsFull) {
    Publish("/57.refs", TablesWith("1"));
    // With a file where the folder should be, nothing can be saved. The tables are still delivered
    // from memory, but the version stays 0, so the next start downloads them again.
    ASSERT_TRUE(Files::Replace(DataFolders::Get().cache, AsBytes("a file in the folder's place")));
    EXPECT_EQ(LoadFiles(500, Address("/57.refs"), ""), "tables end");
    EXPECT_EQ(ClientVersion::ResVersion(), 0);
    EXPECT_EQ(ClientVersion::ResFileName(), "");
}

TEST_F(ResourceFiles, AreDeliveredOnlyToTheLatestRequest) {
    Publish("/57.refs", TablesWith("1"));
    bool isOldRequestAnswered = false;
    VersionManager::Instance().LoadResourceData(0, Address("/57.refs"), Address("/9.av"),
                                                {nullptr, [&](const Bytes&) { isOldRequestAnswered = true; }}, {}, {});
    // Lets the first load begin, so that the second one replaces a load that is already under way.
    Step();
    EXPECT_EQ(LoadFiles(0, Address("/57.refs"), ""), "tables end");
    EXPECT_FALSE(isOldRequestAnswered);
}

TEST_F(ResourceFiles, FallBackToBuiltInTablesWhenDamaged) {
    AddBuiltInResource("Data/table", "built in");
    // Reads the tables anew at each call, so it follows changes to the saved file.
    const auto usedTables = [] { return ResourceManager::GetCacheData().value_or(Bytes()); };
    const Bytes downloadedTables = TablesWith("1");
    EXPECT_EQ(ToText(usedTables()), "built in");
    Publish("/57.refs", downloadedTables);
    LoadFiles(500, Address("/57.refs"), "");
    EXPECT_EQ(usedTables(), downloadedTables);
    ASSERT_TRUE(Files::Replace(CachePath("57.refs"), AsBytes("damaged")));
    EXPECT_EQ(ToText(usedTables()), "built in");
    // Reading the damaged package has also deleted it, so it won't be tried again.
    EXPECT_FALSE(Files::Exists(CachePath("57.refs")));
}
}  // namespace
