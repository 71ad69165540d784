// Loading assets by name: placeholders, downloads, failures, and requests that are cancelled at difficult moments.
#include "game/content/asset_manager.h"

#include "audio/audio.h"
#include "core/flag.h"
#include "tests/game/content/asset_world.h"
#include "tests/platform/free_port.h"
#include "tests/platform/full_disk.h"
#include "tests/platform/ogg.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/template.h"

namespace {

TEST(AssetNames, AreSplitIntoBundleAndResource) {
    const struct {
        const char *name, *bundle, *resource, *baseBundle;
    } cases[] = {{"IconWeapon^Sword", "iconweapon", "Sword", ""},
                 {"Pack@Sword", "pack@sword", "Sword", "pack"},
                 {"Sound01", "sound01", "Sound01", ""},
                 {"a^b^c", "a", "b", ""},
                 {"Base@x^y", "base@x^y", "x^y", "base"}};
    // A "^" separates bundle and resource, and a further part is dropped. With "@" the whole name
    // is the bundle, the part behind it the resource and the part in front the base bundle; it
    // takes precedence over "^". Bundle names become lower case, resource names keep theirs.
    for (const auto& test : cases) {
        const std::optional<AssetName> name = AssetManager::GetBundleNames(test.name);
        ASSERT_TRUE(name) << test.name;
        EXPECT_EQ(name->bundle + "|" + name->resource + "|" + name->base,
                  std::string(test.bundle) + "|" + test.resource + "|" + test.baseBundle);
    }
    // An empty name or an empty half is no valid name.
    for (const char* name : {"abc^", "^abc", "@x", "x@", ""}) EXPECT_FALSE(AssetManager::GetBundleNames(name)) << name;
    EXPECT_EQ(AssetManager::GetBundleFileName("Pack@Sword"), "pack@sword");
    EXPECT_EQ(AssetManager::GetBundleFileName("IconWeapon^Sword"), "iconweapon");
}

using AssetDelivery = AssetWorld;

TEST_F(AssetDelivery, SendsAPlaceholderUntilThePictureIsLoaded) {
    AddBundle("iconweapon", {Picture("Sword"), Picture("Bow")});
    // The type IconWeapon asks for a placeholder, which is sent during the call; None below asks
    // for none.
    Assets().GetImage("IconWeapon^Sword", Recorder(), SaveFlag::Global, QueltoAssetEnum::IconWeapon);
    EXPECT_EQ(answers, "placeholder IconWeapon^Sword!;");
    Assets().GetImage("IconWeapon^Bow", Recorder(), SaveFlag::Global, AssetDefines::AssetObjectEnum::None);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(std::exchange(answers, ""), "placeholder IconWeapon^Sword!;Sword;Bow;");
    // Both pictures are in one bundle, so one download serves the two requests.
    EXPECT_EQ(TakeRequestedPaths(), "/1/iconweapon.bundle ");
    Assets().GetImage("IconWeapon^Sword", Recorder(), SaveFlag::Global, QueltoAssetEnum::IconWeapon);
    // Loaded assets are answered within the call, without a placeholder. The answer then shows the
    // whole requested name instead of the resource's.
    EXPECT_EQ(answers, "IconWeapon^Sword;");
}

TEST_F(AssetDelivery, SupportsEachKindOfAsset) {
    AddBundle("things",
              {Picture("t"), Text("model", "template", "- model\n"),
               Text("move", "clip", "- . position=[0: (0, 0, 0), 1: (1, 0, 0)]\n"), Text("words", "text", "hello"),
               Text("skin", "material", R"({"shader":"Solid"})"), Text("atlas", "template", "- atlas\n  Atlas\n")});
    AddBundle("noise", {{"horn", "sound", ToOgg(std::vector<float>(24000), 1, 48000)}});
    AddBundle("place", {Text("place", "scene", "- here\n")});
    auto& assets = Assets();
    // A wrong result adds "!", so comparing the answers checks both their order and their
    // validity.
    const auto recordAnswer = [this](const char* what, bool isValid) {
        answers += what + std::string(isValid ? ";" : "!;");
    };
    assets.GetGameObject("things^model",
                         {nullptr,
                          [&](bool isDefault, const std::string&, Ref<Object> model) {
                              recordAnswer(isDefault ? "helm" : "model",
                                           model && model->name == (isDefault ? "Helm01" : "model"));
                          }},
                         SaveFlag::Global, QueltoAssetEnum::Helmet, AssetManager::WITH_SCRIPTS);
    assets.LoadAni("things^move", SaveFlag::Global,
                   {nullptr, [&](Ref<Clip> clip) { recordAnswer("clip", bool(clip)); }});
    assets.LoadScriptInfo("things^words", SaveFlag::Global,
                          {nullptr, [&](const std::string& text) { recordAnswer("text", text == "hello"); }}, ASYNC,
                          AssetManager::IN_TURN, {});
    assets.LoadMaterial(
        "things^skin", SaveFlag::Global,
        {nullptr, [&](bool, const std::string&, Ref<Material> material) { recordAnswer("material", bool(material)); }},
        ASYNC, AssetManager::IN_TURN, {});
    assets.LoadAtlas("things^atlas", SaveFlag::Global,
                     {nullptr, [&](Ref<Atlas> atlas) { recordAnswer("atlas", bool(atlas)); }});
    // The scene's name arrives once its objects are in the world, which the callback checks by
    // looking for "here".
    assets.LoadScene(
        "place", SaveFlag::Global,
        {nullptr,
         [&](const std::string& name) { recordAnswer("scene", name == "place" && World::Current().Find("here")); }},
        ASYNC, AssetManager::IN_TURN, AssetManager::WITHOUT_SCRIPTS, {});
    // 24000 samples at 48000 per second last 0.5 s, so a length above 0.4 s shows that the sound
    // was decoded.
    const auto onSound = [&](Ref<AudioClip> sound) { answers += sound->name + (sound->Length() > 0.4f ? ";" : "!;"); };
    assets.LoadSound("noise^horn", SaveFlag::Global, {nullptr, onSound});
    assets.LoadSound("things^t", SaveFlag::Global,
                     {nullptr, [&](Ref<AudioClip> sound) { recordAnswer("no sound", !sound); }});
    ASSERT_TRUE(UntilLoaded());
    // "things^t" is a picture, so the request for a sound of this name isn't answered.
    EXPECT_EQ(std::exchange(answers, ""), "helm;model;clip;text;material;atlas;scene;horn;");
    assets.LoadSound("noise^horn", SaveFlag::Global, {nullptr, onSound});
    EXPECT_EQ(answers, "noise^horn;");
}

TEST_F(AssetDelivery, RepeatsFailedDownloadsWithoutDelayingOthers) {
    AddBundle("dead", {Picture("a")});
    AddBundle("alive", {Picture("b")});
    // Overwrites the file on the server with broken content, so downloads of "dead" fail.
    Publish("/1/dead.bundle", AsBytes("cut sho"));
    // Put in the urgent queue, ahead of "alive", which still has to arrive first.
    Assets().LoadImage("dead^a", SaveFlag::Global, Recorder(), AssetManager::FIRST);
    Assets().LoadImage("alive^b", SaveFlag::Global, Recorder());
    ASSERT_TRUE(Until([&] { return answers == "b;"; }));
    EXPECT_FALSE(Assets().IsPreCached("dead"));
    EXPECT_TRUE(Assets().IsPreCached("alive"));
    // Publishes a usable version 2. The first request is still waiting and gets its answer without
    // being repeated.
    AddBundle("dead", {Picture("a")}, 2);
    EXPECT_TRUE(Until([&] { return answers == "b;a;"; }));
}

// Each attempt downloads the whole file, so two of them must be followed by a long pause.
TEST_F(AssetDelivery, RetriesABundleThatDiffersFromTheListOnlyOnce) {
    AddBundle("changed", {Picture("a")});
    // The file now differs from its entry in the list, which could mean that the list is outdated.
    Publish("/1/changed.bundle", AsBytes("a newer one"));
    int noticeCount = 0;
    Assets().OnListOutdated.Set({nullptr, [&] { ++noticeCount; }});
    Assets().LoadImage("changed^a", SaveFlag::Global, Recorder());
    ASSERT_TRUE(Until([&] { return noticeCount == 1; }));
    // 400 * 0.1 = 40 s pass within the pause, so exactly the first try and one repetition were
    // requested.
    for (int i = 0; i < 400; ++i) Step(0.1f);
    EXPECT_EQ(TakeRequestedPaths(), "/1/changed.bundle /1/changed.bundle ");
    AddBundle("other", {Picture("b")});  // doesn't change the first bundle's entry
    Step(1);
    EXPECT_EQ(TakeRequestedPaths(), "");
    // A new version of the entry ends the pause. The waiting request is answered, and no second
    // notice is sent.
    AddBundle("changed", {Picture("a")}, 2);
    EXPECT_TRUE(Until([&] { return answers == "a;"; }));
    EXPECT_EQ(noticeCount, 1);
}

// The match button waits for the match's bundles, so they must count as present even if they can't be saved.
TEST_F(AssetDelivery, KeepsTheNextBattlesBundlesInMemoryWhenTheDiskIsFull) {
    AddBundle("weapon", {Picture("a")});
    Assets().ArenaDownLoadAssetData({"weapon"});
    ASSERT_TRUE(UntilLoaded());
    // Version 2 makes the saved copy out of date, so the bundle counts as absent again.
    AddBundle("weapon", {Picture("a"), Picture("b")}, 2);
    EXPECT_FALSE(Assets().IsPreCached("weapon"));
    const FullDisk fullDisk(10);
    Assets().LoadImage("weapon^a", SaveFlag::Global, {});
    ASSERT_TRUE(UntilLoaded());
    EXPECT_FALSE(Assets().IsPreCached("weapon"));  // the lobby's copy in memory doesn't count: a battle closes it
    Assets().ArenaDownLoadAssetData({"weapon"});
    ASSERT_TRUE(UntilLoaded());
    EXPECT_TRUE(Assets().IsPreCached("weapon"));
    Assets().ClearGlobalAssets();  // as when a battle starts
    // "b" exists in version 2 only, and the immediate answer shows that it comes from the copy in
    // memory.
    Assets().LoadImage("weapon^b", SaveFlag::Ingame, Recorder());
    EXPECT_EQ(answers, "weapon^b;");
    Assets().ClearIngameAssets();
    // The battle's end drops the copy in memory, and the device has no current one.
    EXPECT_FALSE(Assets().IsPreCached("weapon"));
}

TEST_F(AssetDelivery, UsesTheNewModelAfterItsBundleWasUpdated) {
    AddBundle("gun", {Text("gun", "template", "- old\n")});
    const delegateGameObjectLoading recorder(
        nullptr, [this](bool, const std::string&, Ref<Object> model) { answers += model->name + ";"; });
    Assets().LoadGameObject("gun^gun", SaveFlag::Global, recorder, AssetManager::WITHOUT_SCRIPTS);
    ASSERT_TRUE(UntilLoaded());
    AddBundle("gun", {Text("gun", "template", "- new\n")}, 2);
    // The old model is still loaded under this name, so the new version has to replace it.
    Assets().LoadGameObject("gun^gun", SaveFlag::Global, recorder, AssetManager::WITHOUT_SCRIPTS);
    ASSERT_TRUE(UntilLoaded());
    Assets().LoadGameObject("gun^gun", SaveFlag::Global, recorder, AssetManager::WITHOUT_SCRIPTS);
    EXPECT_EQ(answers, "old;new;new;");
}

TEST_F(AssetDelivery, LoadsLocalBundlesWhileTheServerIsSilent) {
    AddBundle("here", {Picture("a")});
    AddBundle("far", {Picture("b")});
    Assets().DownLoadBackgroundAssetData({"here"});
    ASSERT_TRUE(UntilLoaded());
    const SilentServer silentServer;
    Assets().SetBaseUrl("http://127.0.0.1:" + std::to_string(silentServer.number));
    Assets().LoadImage("far^b", SaveFlag::Global, Recorder(), AssetManager::FIRST);
    // Two steps let the transfer of "far" start and stall before the local bundle is requested.
    Step();
    Step();
    Assets().LoadImage("here^a", SaveFlag::Global, Recorder());
    ASSERT_TRUE(Until([&] { return answers == "a;"; }, 15));  // the stalled transfer only times out after 20 s
    // "far" is still waiting, so the answer didn't depend on the end of its transfer.
    EXPECT_FALSE(Assets().IsCompleted());
}

TEST_F(AssetDelivery, DownloadsOnlyChangedBundles) {
    AddBundle("one", {Picture("a")});
    AddBundle("one.dark", {Picture("b")});
    // An empty name and an unlisted bundle are passed over. "one" is also the beginning of
    // "one.dark", yet they are separate bundles.
    Assets().DownLoadBackgroundAssetData({"one", "one.dark", "", "unknown"});
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(TakeRequestedPaths(), "/1/one.bundle /1/one.dark.bundle ");
    // Both are on the device, so this requests nothing; the last check of the paths would show it.
    Assets().DownLoadBackgroundAssetData({"one", "one.dark"});
    ASSERT_TRUE(UntilLoaded());
    AddBundle("one.dark", {Picture("b"), Picture("c")}, 2);
    Assets().LoadImage("one^a", SaveFlag::Global, Recorder());
    Assets().LoadImage("one.dark^c", SaveFlag::Global, Recorder());
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "a;c;");
    EXPECT_EQ(TakeRequestedPaths(), "/2/one.dark.bundle ");
}

// -- cancelled requests

TEST_F(AssetDelivery, AllowsCancellingAtAnyMoment) {
    AddBundle("a", {Picture("1"), Picture("2"), Picture("3")});
    AddBundle("b", {Picture("1")});
    const delegateImageLoading other = Recorder();
    // Builds a callback that cancels its own request either at the placeholder or at the asset. It
    // needs itself as the key for CancelReserve, so it holds a weak pointer to itself; a shared
    // one would keep it alive forever. The caller must keep the returned pointer until the last
    // call.
    const auto makeCanceller = [this](const char* name,
                                      bool cancelsAtPlaceholder) {  // the callback cancels its own request
        auto callback = std::make_shared<delegateImageLoading>();
        *callback = {nullptr,
                     [=, this, self = std::weak_ptr(callback)](bool isDefault, const std::string&, Ref<Texture>) {
                         answers += isDefault ? "placeholder;" : "own;";
                         if (isDefault == cancelsAtPlaceholder) Assets().CancelReserve(name, *self.lock());
                     }};
        return callback;
    };
    const auto earlyCancel = makeCanceller("a^1", AssetManager::PLACEHOLDER),
               lateCancel = makeCanceller("a^2", AssetManager::ASSET);
    // Cancelled while GetImage is still sending the placeholder, so the real picture must not
    // follow: "own;" below comes from "a^2" alone.
    Assets().GetImage("a^1", *earlyCancel, SaveFlag::Global, QueltoAssetEnum::IconCoin);
    EXPECT_EQ(std::exchange(answers, ""), "placeholder;");
    // Cancels a request that is just being answered, which must not disturb the others in the
    // queue.
    Assets().LoadImage("a^2", SaveFlag::Global, *lateCancel);
    Assets().LoadImage("b^1", SaveFlag::Global, other);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(std::exchange(answers, ""), "own;1;");  // the request for "b^1" isn't cancelled

    const delegateImageLoading thirdReceiver = Recorder();
    Assets().ClearGlobalAssets();
    Assets().LoadImage("a^3", SaveFlag::Global, thirdReceiver);
    Step();  // starts the transfer
    Assets().CancelReserve("a^3", thirdReceiver);
    Assets().CancelReserve("a^3", thirdReceiver);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "");
    Assets().LoadImage("a^3", SaveFlag::Global, thirdReceiver);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "3;");
}

TEST_F(AssetDelivery, CanBeClearedInsideACallback) {
    AddBundle("a", {Picture("1"), Picture("2")});
    AddBundle("b", {Picture("1")});
    // Clears the manager while it is delivering, then adds a request that has to survive.
    const auto clearAndLoad = [this](bool, const std::string&, Ref<Texture>) {
        answers += "clear;";
        Assets().Clear();
        Assets().LoadImage("b^1", SaveFlag::Global, Recorder());
    };
    for (const bool isAsync : {true, false}) {
        Assets().LoadImage("a^1", SaveFlag::Global, {nullptr, clearAndLoad}, AssetManager::IN_TURN, isAsync);
        // Waits for the same bundle; Clear in the first callback drops it, so "2;" must not
        // appear.
        Assets().LoadImage("a^2", SaveFlag::Global, Recorder(), AssetManager::IN_TURN, isAsync);
        ASSERT_TRUE(UntilLoaded());
        EXPECT_EQ(std::exchange(answers, ""), "clear;1;");
    }
    Assets().Clear();
    Assets().LoadImage("a^1", SaveFlag::Global, Recorder(), AssetManager::IN_TURN, ASYNC,
                       {nullptr, [](const std::string&, float rate) {
                            // A rate of 1 comes before the picture is delivered, so clearing here
                            // must suppress the answer.
                            if (rate == 1) Assets().Clear();
                        }});
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "");
}

TEST_F(AssetDelivery, DoesNotCallDestroyedReceivers) {
    // Tracked lets the delegate notice that its receiver was destroyed, so the answer is skipped
    // instead of reaching freed memory.
    struct Receiver : Tracked {
        std::string& answers;
        explicit Receiver(std::string& to) : answers(to) {}
        void OnImage(bool, const std::string&, Ref<Texture>) { answers += "called"; }
    };
    AddBundle("a", {Picture("1")});
    auto receiver = std::make_unique<Receiver>(answers);
    Assets().LoadImage("a^1", SaveFlag::Global, {receiver.get(), &Receiver::OnImage});
    receiver.reset();
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "");
}

// -- download queues

TEST_F(AssetDelivery, MergesRequestsForABundleAndStartsWithUrgentOnes) {
    for (const char* name : {"a", "b", "c"}) AddBundle(name, {Picture("1")});
    const delegateImageLoading recorders[] = {Recorder(), Recorder(), Recorder()};
    Assets().LoadImage("a^1", SaveFlag::Global, recorders[0]);
    Assets().LoadImage("b^1", SaveFlag::Global, recorders[0]);
    Assets().LoadImage("c^1", SaveFlag::Global, recorders[0], AssetManager::FIRST);
    // The same bundle again, but urgent and for a battle: the waiting entry moves to the urgent
    // queue, the flags are joined, and the count rises to 2.
    Assets().LoadImage("b^1", SaveFlag::Ingame, recorders[1], AssetManager::FIRST);
    ASSERT_EQ(Assets().GetListBundlesToDownloadFirst().size(), 2u);
    // Refers into the queue, so it is read before the cancels change it.
    const DownloadData& mergedDownload = Assets().GetListBundlesToDownloadFirst()[1];
    EXPECT_EQ(mergedDownload.bundleName, "b");
    EXPECT_EQ(mergedDownload.saveFlag, SaveFlag::Global | SaveFlag::Ingame);
    EXPECT_EQ(mergedDownload.referenceCount, 2);
    Assets().CancelReserve("b^1", recorders[2]);  // recorders[2] has requested nothing
    Assets().CancelReserve("b^1", recorders[1]);
    EXPECT_EQ(Assets().GetListBundlesToDownloadFirst().size(), 2u);
    // The last user is gone, so the entry leaves the queue and "b" isn't downloaded.
    Assets().CancelReserve("b^1", recorders[0]);
    EXPECT_EQ(Assets().GetListBundlesToDownloadFirst().size(), 1u);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(TakeRequestedPaths(), "/1/c.bundle /1/a.bundle ");
}

TEST_F(AssetDelivery, OneCancelRemovesAllRequestsWithTheSameCallback) {
    AddBundle("a", {Picture("1")});
    const delegateImageLoading recorder = Recorder();
    for (int i = 0; i < 3; ++i) Assets().LoadImage("a^1", SaveFlag::Global, recorder);
    // Requests are matched by their callback, so three equal ones count as the same.
    Assets().CancelReserve("a^1", recorder);
    EXPECT_TRUE(Assets().IsCompleted());
    for (int i = 0; i < 3; ++i)
        Assets().LoadImage("a^1", SaveFlag::Global, {});  // requests without a callback can't be distinguished
    // An empty callback matches them all, so each cancel takes away one request; otherwise the
    // first would also cancel those of others. The work ends after the third.
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(Assets().IsCompleted());
        Assets().CancelReserve("a^1", delegateImageLoading());
    }
    EXPECT_TRUE(Assets().IsCompleted());
}

TEST_F(AssetDelivery, ClosesCachedBundlesThatNoRequestUses) {
    AddBundle("a", {Picture("1")});
    AddBundle("b", {Picture("1")});
    // Downloads both without asking for an asset; "b" stays open just because of the picture
    // below.
    Assets().ArenaDownLoadAssetData({"a", "b"});
    Assets().LoadImage("b^1", SaveFlag::Ingame, Recorder());
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "1;");
    EXPECT_TRUE(Assets().IsPreCached("a"));
    // "a" is on the device but closed, so its picture can't be found in memory.
    EXPECT_FALSE(Assets().GetLoadedData<Texture>("a^1", SaveFlag::None));
    EXPECT_TRUE(Assets().GetLoadedData<Texture>("b^1", SaveFlag::None));
}

TEST_F(AssetDelivery, KeepsABundleOpenWhileTheLobbyOrABattleUsesIt) {
    AddBundle("a", {Picture("1")});
    AddBundle("b", {Picture("1")});
    Assets().LoadImage("a^1", SaveFlag::Global, {});
    Assets().LoadImage("b^1", SaveFlag::Global | SaveFlag::Ingame, {});
    ASSERT_TRUE(UntilLoaded());
    // A Ref turns empty when its asset is destroyed, which shows below what each clear closes.
    const Ref<Texture> lobbyTexture = Assets().GetLoadedData<Texture>("a^1", SaveFlag::None);
    const Ref<Texture> sharedTexture = Assets().GetLoadedData<Texture>("b^1", SaveFlag::None);
    ASSERT_TRUE(lobbyTexture && sharedTexture);
    Assets().ClearGlobalAssets();
    EXPECT_FALSE(lobbyTexture);
    // "b" was also requested for a battle, so it closes after both kinds of use are cleared.
    EXPECT_TRUE(sharedTexture);
    Assets().ClearIngameAssets();
    EXPECT_FALSE(sharedTexture);
}

TEST_F(AssetDelivery, LoadsABaseBundleBeforeItsDependents) {
    AddBundle("pack", {Text("leaf", "template", "- leaf\n")});
    AddBundle("pack@tree", {Text("tree", "template", "- tree\n  - <leaf>\n")}, 1, {"pack"});
    RefuseRequests(1);  // the first download of "pack" fails
    // Without "^", the name means the resource "tree" in the bundle "pack@tree".
    Assets().LoadGameObject("pack@tree", SaveFlag::Global,
                            {nullptr, [&](bool, const std::string&, Ref<Object> model) { answers = TreeText(*model); }},
                            AssetManager::WITH_SCRIPTS);
    ASSERT_TRUE(UntilLoaded());
    // The leaf comes from "pack", so it would be absent if the dependent had opened first.
    EXPECT_EQ(answers, "- tree\n  - leaf\n");
    // "pack" is tried twice before "pack@tree" is requested at all.
    EXPECT_EQ(TakeRequestedPaths(), "/1/pack.bundle /1/pack.bundle /1/pack@tree.bundle ");
}

TEST_F(AssetDelivery, ReloadsDependentsWithTheirBase) {
    AddBundle("pack", {Picture("skin")});
    for (const std::string plant : {"tree", "bush"})
        AddBundle("pack@" + plant, {Text(plant, "template", "- plant\n  Picture texture=<skin>\n")}, 1, {"pack"});
    const auto loadPlant = [&](const std::string& name) {
        Assets().LoadGameObject(name, SaveFlag::Global | SaveFlag::Ingame,
                                {nullptr,
                                 [&](bool, const std::string&, Ref<Object> model) {
                                     // "bare" means that the plant's picture has no texture, as
                                     // happens if its base was closed.
                                     answers += model && model->Get<::Picture>()->texture ? "skin;" : "bare;";
                                 }},
                                AssetManager::WITHOUT_SCRIPTS);
        EXPECT_TRUE(UntilLoaded());
    };
    const auto loadPlants = [&] {
        loadPlant("pack@tree");
        loadPlant("pack@bush");
        return std::exchange(answers, "");
    };
    EXPECT_EQ(loadPlants(), "skin;skin;");
    Assets().ClearGlobalAssets();  // also closes "pack", although a battle uses the plants
    // The plants refer to a skin that is gone, so they must be closed as well and not handed out.
    EXPECT_FALSE(Assets().GetLoadedData<Template>("pack@tree", SaveFlag::None));
    EXPECT_EQ(loadPlants(), "skin;skin;");

    Assets().ClearGlobalAssets();
    Assets().LoadImage("pack^skin", SaveFlag::Global, {});  // opens "pack" again, before a plant needs it
    EXPECT_TRUE(UntilLoaded());
    EXPECT_EQ(loadPlants(), "skin;skin;");
}

TEST_F(AssetDelivery, PicturesStayWhenTheirBaseOpensAgainForOthers) {
    AddBundle("pack", {Picture("skin")});
    AddBundle("pack@tree", {Picture("tree")}, 1, {"pack"});
    AddBundle("pack@bush", {Picture("bush")}, 1, {"pack"});
    Ref<Texture> shownTexture;
    Assets().LoadImage("pack@tree", SaveFlag::Ingame,
                       {nullptr, [&](bool, const std::string&, Ref<Texture> texture) { shownTexture = texture; }});
    ASSERT_TRUE(UntilLoaded());
    Assets().ClearGlobalAssets();
    // Opens "pack" again for another dependent. The picture shown from "pack@tree" must not be
    // reloaded, or its Ref would turn empty.
    Assets().LoadImage("pack@bush", SaveFlag::Ingame, Recorder());
    ASSERT_TRUE(UntilLoaded());
    EXPECT_TRUE(shownTexture);
}

TEST_F(AssetDelivery, LoadingADependentDoesNotCloseItsUpdatedBaseBundle) {
    AddBundle("pack", {Picture("skin")});
    AddBundle("pack@tree", {Picture("tree")}, 1, {"pack"});
    AddBundle("pack@bush", {Picture("bush")}, 1, {"pack"});
    Assets().LoadImage("pack@tree", SaveFlag::Global, Recorder());
    ASSERT_TRUE(UntilLoaded());
    // "bark" exists in version 2 only, so the load below has to replace the open base.
    AddBundle("pack", {Picture("skin"), Picture("bark")}, 2);
    Ref<Texture> loadedTexture;
    Assets().LoadImage("pack^bark", SaveFlag::Global,
                       {nullptr, [&](bool, const std::string&, Ref<Texture> texture) { loadedTexture = texture; }});
    ASSERT_TRUE(UntilLoaded());
    ASSERT_TRUE(loadedTexture);
    // The bush needs "pack" too, but the open one is already current; opening it again would
    // destroy the bark.
    Assets().LoadImage("pack@bush", SaveFlag::Global, Recorder());
    ASSERT_TRUE(UntilLoaded());
    EXPECT_TRUE(loadedTexture);
}

// -- lists of bundles

TEST_F(AssetDelivery, UsesShippedBundlesOfTheCurrentVersion) {
    // Lines start with the version and the file name. Both line endings, "\r\n" and "\n", and a
    // surplus field at the end are accepted.
    const std::string hash(32, 'a'), ownList = "1,x.bundle,1," + hash + "\r\n2,y.bundle,2," + hash + "\n3,x.other,3,\n",
                                     newList = "1,x.bundle,1," + hash + "\n3,y.bundle,3," + hash + ",more";
    Assets().LoadAssetList(AssetManager::ATTACHED_LIST, Bytes(ownList.begin(), ownList.end()));
    EXPECT_EQ(Assets().GetAssetVersion("x"), 1);  // the first line for a name wins
    EXPECT_EQ(Assets().GetBundlePath("y"), AssetManager::GetStreamingAssetResourceFolder() + "y.bundle");
    Assets().LoadAssetList(AssetManager::DOWNLOADED_LIST, Bytes(newList.begin(), newList.end()));
    // "x" has version 1 in both lists, so the shipped file is used; "y" is 2 in the shipped list
    // and 3 in the new one, so it comes from the server.
    EXPECT_TRUE(Assets().IsLoadFromAttached("x"));
    EXPECT_EQ(Assets().GetBundlePath("y"), Address("/3/y.bundle"));
    EXPECT_EQ(Assets().GetBundlePath("z"), "");
    EXPECT_FALSE(Assets().IsPreCached("z"));

    // Too few fields, a version that isn't a number, names that lead to other folders, and empty
    // fields. The name becomes part of a path, so such names must be refused.
    for (const std::string line : {"1,x.bundle,1", "one,x.bundle,1,h", "1,../x.bundle,1,h", "1,/x.bundle,1,h", ",,,"})
        EXPECT_THROW(Assets().LoadAssetList(AssetManager::DOWNLOADED_LIST, Bytes(line.begin(), line.end())), DataError)
            << line;
    // A refused list leaves the former one in force.
    EXPECT_EQ(Assets().GetAssetVersion("y"), 3);
}

TEST_F(AssetDelivery, DownloadsABundleWhoseShippedCopyIsDamaged) {
    AddBundle("x", {Picture("1")});
    // Version and hash equal those of the server, so the shipped copy is preferred at first.
    const std::string list = "1,x.bundle,1," + Assets().GetAssetHash("x");
    Assets().LoadAssetList(AssetManager::ATTACHED_LIST, Bytes(list.begin(), list.end()));
    // The file no longer fits its hash, so the request has to fall back to the server.
    ASSERT_TRUE(Files::Replace(DataFolders::Get().content / "Android/x.bundle", AsBytes("damaged")));
    Assets().LoadImage("x^1", SaveFlag::Global, Recorder());
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "1;");
    EXPECT_EQ(TakeRequestedPaths(), "/1/x.bundle ");
}

TEST_F(AssetDelivery, PreloadsTheBundlesListedInTheBuild) {
    // "a" and "c" are loaded: case and spaces around the flag don't matter. An unlisted name and
    // "b" without a flag are skipped, and the invalid flag of "d" ends the reading, so "e" isn't
    // reached.
    AddBuiltInResource("preloadasset", "a,true\r\nunknown,true\nb\nc, False \nd,maybe\ne,true\n");
    for (const char* name : {"a", "b", "c", "d", "e"}) AddBundle(name, {Picture("1")});
    Assets().PreloadAssetData();
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(TakeRequestedPaths(), "/1/a.bundle /1/c.bundle ");
    EXPECT_TRUE(Assets().GetLoadedData<Texture>("c^1", SaveFlag::None));
}

}  // namespace
