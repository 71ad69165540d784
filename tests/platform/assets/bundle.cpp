/*
 * Tests how bundles find, share and release their resources, and how the bundle store downloads,
 * checks and caches bundle files. The first tests pack small bundles in memory with Text and Open
 * and read them through two asset types made for this purpose. The store's tests use a local web
 * server and a scratch folder instead. Background work delivers its results through
 * MainThreadQueue, so the tests have to run that queue before they can see an answer. Open
 * bundles, the built-in bundle and the Preparing hook are shared by the whole program, which is
 * why tests close or reset them at the end.
 */
#include "assets/bundle.h"

#include <gtest/gtest.h>

#include <thread>

#include "assets/bundle_store.h"
#include "core/bundle_rules.h"
#include "core/preparing.h"
#include "core/text.h"
#include "io/http.h"
#include "server/web_server.h"
#include "tests/platform/scratch.h"

// A resource that refers to texts by their names.
struct Poem : Asset {
    std::vector<Ref<TextAsset>> lines;
    Ref<Poem> other;
    // Initialised while the reader creates the poem, so it records whether the rules were active
    // during that read.
    bool usesBundleRules = BundleRulesScope::IsActive();
};
struct SceneText : Asset {
    std::string text;
};
// The variable exists for its initialiser, which registers the readers before main starts and so
// before any test opens a bundle.
static const bool READERS_ADDED = [] {
    AddReader("poem", TypeOf<Poem>(), [](ByteView content) {
        auto poem = std::make_unique<Poem>();
        // Looks up each name both as a text and as a poem. `lines` gets one entry per name, null
        // if there is no such text, while `other` keeps just the result for the last name.
        for (const std::string& name : Split(ToText(content), " ")) {
            if (name == "damaged") throw DataError("no poem");
            poem->lines.push_back(Load<TextAsset>(name));
            poem->other = Load<Poem>(name);
        }
        return poem;
    });
    AddReader("scene", TypeOf<SceneText>(), [](ByteView content) {
        auto scene = std::make_unique<SceneText>();
        scene->text = ToText(content);
        return scene;
    });
    return true;
}();

static BundleResource Text(std::string name, std::string_view text, std::string kind = "text") {
    return {std::move(name), std::move(kind), Bytes(text.begin(), text.end())};
}
// Packs and opens a bundle without a file. The hash comes from the content, so two calls with
// equal arguments give bundles with the same hash, which the test of Close needs.
static Ref<Bundle> Open(const std::string& name, const std::vector<BundleResource>& resources,
                        const std::vector<std::string>& usedBundles = {}) {
    const Bytes content = WriteBundle(name, usedBundles, resources);
    return Bundle::Open(BundleFile(content), Hash128::Of(content));
}
// Makes a missing asset comparable, and keeps it apart from a text that exists but is empty.
static std::string TextOf(const Ref<TextAsset>& asset) { return asset ? asset->text : "none"; }

TEST(Bundle, FindsResourcesByTypeAndName) {
    const Ref<Bundle> bundle =
        Open("a", {Text("x.1", "with dot"), Text("x", "plain"), Text("x", "y", "poem"), Text("y", "")});
    EXPECT_EQ(TextOf(bundle->Load<TextAsset>("x")), "plain");
    EXPECT_EQ(TextOf(bundle->Load<TextAsset>("x.1")), "with dot");
    // The ending is dropped if no resource has the full name. "x.1" above does exist under its
    // full name, so it must not end up at "x".
    EXPECT_EQ(TextOf(bundle->Load<TextAsset>("x.txt")), "plain");
    EXPECT_EQ(TextOf(bundle->Load<TextAsset>("X")), "none");
    EXPECT_TRUE(bundle->Load<Poem>("x"));
    EXPECT_FALSE(bundle->Load<Poem>("y"));
    EXPECT_EQ(bundle->Load<TextAsset>("x"), bundle->Load<TextAsset>("x.txt"));
    EXPECT_EQ(bundle->Load<TextAsset>("x")->name, "x");
    bundle->Close(LoadedResources::Destroy);
}

TEST(Bundle, LoadsOwnResourcesBeforeThoseOfUsedAndBuiltInBundles) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "builtin.bundle";
    ASSERT_TRUE(
        Files::Replace(file, WriteBundle("builtin", {}, {Text("a", "set"), Text("b", "set"), Text("c", "set")})));
    OpenBuiltInBundle(file);
    const Ref<Bundle> baseBundle = Open("base", {Text("a", "base"), Text("b", "base")});
    const Ref<Bundle> unrelatedBundle = Open("stranger", {Text("c", "stranger"), Text("d", "stranger")});
    // Each letter of the poem tests one step of the search: "a" is in the bundle itself, "b" in
    // the used bundle "base", and "c" in the built-in one, although the unrelated bundle has a "c"
    // too. "d" is only in the unrelated bundle and must not be found. The used bundle "missing"
    // isn't open, which must not stop the search.
    const Ref<Bundle> ownBundle = Open("own", {Text("a", "own"), Text("p", "a b c d", "poem")}, {"missing", "base"});
    const Ref<Poem> poem = ownBundle->Load<Poem>("p");
    ASSERT_TRUE(poem);
    std::string texts;
    for (const auto& line : poem->lines) texts += TextOf(line) + " ";
    EXPECT_EQ(texts, "own base set none ");
    EXPECT_EQ(TextOf(Load<TextAsset>("a")), "set");  // searches only the built-in bundle
    for (const auto& bundle : {baseBundle, unrelatedBundle, ownBundle}) bundle->Close(LoadedResources::Destroy);
    // An empty path takes the built-in bundle away, so that later tests don't find its resources.
    OpenBuiltInBundle({});
    EXPECT_FALSE(Load<TextAsset>("a"));
}

TEST(Bundle, AssetReadersKnowWhetherTheirBundleIsBuiltIn) {
    const TemporaryDataFolder scratch;
    const Path file = scratch.folder / "builtin.bundle";
    ASSERT_TRUE(Files::Replace(file, WriteBundle("builtin", {}, {Text("own", "", "poem")})));
    OpenBuiltInBundle(file);
    const Ref<Bundle> bundle = Open("o", {Text("a", "own", "poem"), Text("b", "", "poem")});
    const Ref<Poem> poem = bundle->Load<Poem>("a");  // also reads the built-in poem "own"
    EXPECT_TRUE(bundle->Load<Poem>("b")->usesBundleRules);
    // The built-in poem was read in the middle of reading "a", whose rules were active. They have
    // to be switched off for the inner read.
    EXPECT_FALSE(poem->other->usesBundleRules);
    EXPECT_FALSE(BundleRulesScope::IsActive());
    bundle->Close(LoadedResources::Destroy);
    OpenBuiltInBundle({});
}

TEST(Bundle, ScenesAreLoadedFromTheNewestOpenBundle) {
    const Ref<Bundle> olderBundle = Open("s1", {Text("Arena", "old", "scene"), Text("x", "")}),
                      newerBundle = Open("s2", {Text("Arena", "new", "scene")});
    EXPECT_EQ(olderBundle->Scenes(), std::vector<std::string>{"Arena"});
    EXPECT_EQ(Load<SceneText>("Arena")->text, "new");
    // Keep leaves loaded assets alive, yet a closed bundle no longer takes part in the search by
    // name, so the older scene shows up again.
    newerBundle->Close(LoadedResources::Keep);
    EXPECT_EQ(Load<SceneText>("Arena")->text, "old");
    olderBundle->Close(LoadedResources::Keep);
    EXPECT_FALSE(Load<SceneText>("Arena"));
}

TEST(Bundle, LoadsUsedResourcesFirstWhenLoadingAhead) {
    // Names in angle brackets are references. Arena needs Floor and Sky, and Floor needs Sky, so
    // the order must be Sky, Floor, Arena, with Sky loaded once. The reference to itself must not
    // cause a loop, the lone "<" is no reference, and nobody names Sea, so it isn't loaded.
    const Ref<Bundle> bundle = Open("f", {Text("Arena", "floor=<Floor> sky=<Sky> self=<Arena> 1 < 2", "scene"),
                                          Text("Floor", "sky=<Sky>", "scene"), Text("Sky", ""), Text("Sea", "")});
    std::string loadedNames;
    Preparing::Prepare = [&](const Asset& asset) {
        loadedNames += asset.name + " ";
        EXPECT_TRUE(Preparing::isAhead);
    };
    bundle->LoadAhead("Arena");
    EXPECT_EQ(loadedNames, "");
    MainThreadQueue::RunUntil([&] { return loadedNames.ends_with("Arena "); }, 10);
    // The hook refers to a local variable, so it must be gone before the test ends.
    Preparing::Prepare = {};
    EXPECT_EQ(loadedNames, "Sky Floor Arena ");
    bundle->Close(LoadedResources::Destroy);
}

TEST(Bundle, GivesNullForCyclicReferencesAndDamagedResources) {
    const Ref<Bundle> bundle =
        Open("c", {Text("a", "b", "poem"), Text("b", "a", "poem"), Text("bad", "damaged", "poem")});
    const Ref<Poem> a = bundle->Load<Poem>("a");
    ASSERT_TRUE(a && a->other);
    // Reading "a" reads "b", which asks for "a" again while that is still unfinished. That inner
    // request gives null instead of recursing forever, so the chain ends after "b".
    EXPECT_FALSE(a->other->other);
    EXPECT_FALSE(bundle->Load<Poem>("bad"));
    bundle->Close(LoadedResources::Destroy);
}

TEST(Bundle, CloseKeepsOrDestroysItsResourcesAsRequested) {
    const std::vector<BundleResource> content = {Text("x", "1")};
    Ref<Bundle> firstBundle = Open("k", content);
    const Ref<Bundle> copy = firstBundle;
    const Ref<TextAsset> loadedText = firstBundle->Load<TextAsset>("x");
    firstBundle->Close(LoadedResources::Keep);
    // A Ref to a destroyed object reads as null, so this shows that Close destroyed the bundle,
    // while the text below lives on.
    EXPECT_FALSE(copy);
    ASSERT_TRUE(loadedText);

    // The first two have the same content and share their assets, including the text kept from
    // before. The third has the same name but other content, so it must get a text of its own.
    const Ref<Bundle> reopenedBundle = Open("k", content), sameBundle = Open("k", content),
                      newerBundle = Open("k", {Text("x", "2")});
    std::vector<Ref<TextAsset>> list = {reopenedBundle->Load<TextAsset>("x"), newerBundle->Load<TextAsset>("x")};
    EXPECT_EQ(list[0], loadedText);
    reopenedBundle->Close(LoadedResources::Destroy);
    EXPECT_TRUE(list[0]);  // `sameBundle` is still open and keeps it alive
    sameBundle->Close(LoadedResources::Destroy);
    EXPECT_FALSE(list[0]);
    EXPECT_EQ(TextOf(list[1]), "2");
    newerBundle->Close(LoadedResources::Destroy);
    EXPECT_FALSE(list[1]);
}

TEST(Bundle, LoadLaterFinishesOnTheMainThread) {
    const Ref<Bundle> bundle = Open("l", {Text("x", "1"), Text("y", "2")});
    const Pending<Ref<Asset>> x = bundle->LoadLater(TypeOf<TextAsset>(), "x");
    const Pending<Ref<Asset>> missingAsset = bundle->LoadLater(TypeOf<TextAsset>(), "z");
    // Results arrive only when the main thread's queue runs, which hasn't happened yet.
    EXPECT_FALSE(x.Done());
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return x.Done() && missingAsset.Done(); }, 60));
    EXPECT_EQ(TextOf(x.Result().As<TextAsset>()), "1");
    EXPECT_FALSE(missingAsset.Result());
    const Pending<Ref<Asset>> lateAsset = bundle->LoadLater(TypeOf<TextAsset>(), "y");
    // Closes the bundle while the request is still open. The request must finish all the same,
    // with null, or its caller would wait forever.
    bundle->Close(LoadedResources::Destroy);
    ASSERT_TRUE(MainThreadQueue::RunUntil([&] { return lateAsset.Done(); }, 60));
    EXPECT_FALSE(lateAsset.Result());
}

TEST(Bundle, NamedCopyIsSharedAndFreedWithItsLastReference) {
    const Ref<Bundle> bundle = Open("n", {Text("x", "1")});
    const Ref<TextAsset> original = bundle->Load<TextAsset>("x");
    Ref<TextAsset> copy = CopyWithName(original, "other");
    // The name belongs to the copy, the text "1" comes from the original, and the original keeps
    // its name "x".
    EXPECT_EQ(copy->name + copy->text + original->name, "other1x");
    EXPECT_EQ(CopyWithName(original, "other"), copy);
    EXPECT_FALSE(CopyWithName(original, "third") == copy);
    copy = {};
    EXPECT_FALSE(FindCopy(*original, "other"));
    bundle->Close(LoadedResources::Destroy);
}

// -- bundle store
class BundleStoreTest : public testing::Test {
protected:
    // Waits for the store's answer by running the main thread's queue. Even a cached bundle must
    // not be there at once. After a timeout it returns an error text, so that callers don't read
    // an unfinished result.
    static OpenedBundle OpenBundle(const std::string& path, const Hash128& wantedHash) {
        const Pending<OpenedBundle> answer = BundleStore::Open(path, wantedHash);
        EXPECT_FALSE(answer.Done());
        EXPECT_TRUE(MainThreadQueue::RunUntil([&] { return answer.Done(); }, 60));
        return answer.Done() ? answer.Result() : OpenedBundle{{}, "none"};
    }
    static void OpenAndClose(const std::string& path, const Hash128& wantedHash) {
        const OpenedBundle openedBundle = OpenBundle(path, wantedHash);
        EXPECT_EQ(openedBundle.error, "");
        if (openedBundle.bundle) openedBundle.bundle->Close(LoadedResources::Destroy);
    }
    std::string UrlOf(const std::string& name) const {
        return "http://127.0.0.1:" + std::to_string(server.Port()) + name;
    }
    // The cache has one folder per bundle name and in it one file per content hash, so several
    // versions can lie side by side.
    Path CachedFile(const Hash128& contentHash) const {
        return scratch.folder / "saved/bundles/words" / contentHash.Text();
    }

    const TemporaryDataFolder scratch;
    const Bytes content = WriteBundle("words", {}, {Text("x", "1")});
    const Hash128 hash = Hash128::Of(content);
    std::atomic<int> requestCount{0};
    std::atomic<bool> sendsWholeFile{true};
    // Declared last and therefore destroyed first, while the content and the counters that its
    // handler uses still exist.
    const WebServer server{{},
                           [this](const HttpRequest& request) {
                               ++requestCount;
                               if (request.address.find(".bundle") == std::string::npos)
                                   return HttpResponse{"", 404, {}};
                               Bytes body = content;
                               // One byte less is enough to give the body another hash than the
                               // one asked for.
                               if (!sendsWholeFile) body.resize(body.size() - 1);
                               return HttpResponse{"", 200, body};
                           },
                           {}};
};

TEST_F(BundleStoreTest, DownloadsAgainOnlyWhenTheCachedFileIsDamaged) {
    const std::string path = UrlOf("/7/Words.bundle");
    EXPECT_FALSE(BundleStore::IsOnDevice(path, hash));
    OpenAndClose(path, hash);
    OpenAndClose(path, hash);
    EXPECT_EQ(requestCount, 1);
    EXPECT_TRUE(BundleStore::IsOnDevice(UrlOf("/8/words.bundle"), hash));  // the version in the path doesn't matter

    Bytes changedContent = content;
    // Flips a single bit and keeps the length, so that the damage can't be noticed by the file's
    // size.
    changedContent.back() ^= 1;
    ASSERT_TRUE(Files::Replace(CachedFile(hash), changedContent));
    OpenAndClose(path, hash);
    EXPECT_EQ(requestCount, 2);
    EXPECT_EQ(Files::Read(CachedFile(hash)), content);
}

TEST_F(BundleStoreTest, RejectsContentWithAnotherHash) {
    sendsWholeFile = false;
    EXPECT_NE(OpenBundle(UrlOf("/words.bundle"), hash).error, "");
    EXPECT_FALSE(Files::Exists(CachedFile(hash)));
    sendsWholeFile = true;
    EXPECT_NE(OpenBundle(UrlOf("/words.bundle"), Hash128()).error, "");
    EXPECT_NE(OpenBundle(UrlOf("/words.bundle"), Hash128::Of(Bytes{1})).error, "");
    EXPECT_NE(OpenBundle(UrlOf("/lost"), hash).error, "");
    EXPECT_NE(OpenBundle(UrlOf("/"), hash).error, "");
    // A failed download must not even leave an empty folder behind.
    EXPECT_FALSE(std::filesystem::exists(scratch.folder / "saved/bundles/words"));
}

TEST_F(BundleStoreTest, ReadsShippedBundlesWithoutCopyingThem) {
    const Path file = scratch.folder / "content/Android/words.bundle";
    EXPECT_FALSE(BundleStore::IsOnDevice("file://" + file.string(), hash));
    ASSERT_TRUE(Files::Replace(file, content));
    EXPECT_TRUE(BundleStore::IsOnDevice("file://" + file.string(), hash));
    OpenAndClose("file://" + file.string(), hash);
    // A shipped file is checked against the wanted hash just like a download.
    EXPECT_NE(OpenBundle("file://" + file.string(), Hash128::Of(Bytes{1})).error, "");
    ASSERT_TRUE(Files::Replace(file, WriteBundle("words", {}, {})));  // replaced while the program runs
    EXPECT_NE(OpenBundle("file://" + file.string(), hash).error, "");
    EXPECT_FALSE(std::filesystem::exists(scratch.folder / "saved/bundles"));
}

TEST_F(BundleStoreTest, RemovesLeastRecentlyUsedBundlesAboveTheLimit) {
    const auto oldTime = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
    const Hash128 a = Hash128::Of(Bytes{1}), b = Hash128::Of(Bytes{2}), c = Hash128::Of(Bytes{3});
    for (const Hash128& contentHash : {a, b, c}) {
        // Fills each file with zeros of the real bundle's size. Its bytes don't match the hash in
        // its name, but IsOnDevice is still expected to find it below.
        ASSERT_TRUE(Files::Replace(CachedFile(contentHash), Bytes(content.size())));
        std::filesystem::last_write_time(CachedFile(contentHash), oldTime);
    }
    BundleStore::MarkUsed("words", b);
    // There is room for two files. The download makes four of equal size, so two have to go: "a"
    // and "c", which are an hour old, while "b" was just marked as used.
    BundleStore::SetCacheLimit(2 * content.size());
    OpenAndClose(UrlOf("/words.bundle"), hash);
    // The limit isn't tied to this test object, so it is raised again for whatever runs later.
    BundleStore::SetCacheLimit(1 << 30);
    EXPECT_TRUE(BundleStore::IsOnDevice("words", hash) && BundleStore::IsOnDevice("words", b));
    EXPECT_FALSE(BundleStore::IsOnDevice("words", a) || BundleStore::IsOnDevice("words", c));

    BundleStore::RemoveOtherVersions("words", hash);
    EXPECT_TRUE(BundleStore::IsOnDevice("words", hash));
    EXPECT_FALSE(BundleStore::IsOnDevice("words", b));
    BundleStore::Clear();
    EXPECT_FALSE(BundleStore::IsOnDevice("words", hash));
}

TEST_F(BundleStoreTest, ClosesTheBundleOfACancelledRequest) {
    // Puts the file into the cache, so that the requests below need no download.
    OpenAndClose(UrlOf("/words.bundle"), hash);
    (void)BundleStore::Open(UrlOf("/words.bundle"), hash);
    Pending<OpenedBundle> answer = BundleStore::Open(UrlOf("/words.bundle"), hash);
    // Gives the background work time to get ahead, so that the cancellation comes when the bundle
    // may already have been opened for the request.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    MainThreadQueue::Run();
    answer.Cancel();
    for (int i = 0; i < 5; ++i) MainThreadQueue::Run();
    EXPECT_FALSE(answer.Done());
    // Bundles with equal content share their assets, and Destroy spares them as long as another
    // such bundle is open. This makes a forgotten bundle visible.
    const Ref<Bundle> bundle = Bundle::Open(BundleFile(content), hash);
    const Ref<TextAsset> text = bundle->Load<TextAsset>("x");
    bundle->Close(LoadedResources::Destroy);
    EXPECT_FALSE(text);  // it would still exist if the cancelled request had left the bundle open
}
