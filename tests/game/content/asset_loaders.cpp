// Loaders that use the asset manager: pictures in widgets, sets of assets, total progress of several bundles.
#include <algorithm>

#include "core/bundle_rules.h"
#include "core/flag.h"
#include "game/content/asset_loader_image.h"
#include "game/content/base_asset_loader.h"
#include "tests/game/content/asset_world.h"
#include "ui/sprite.h"

namespace {
constexpr AssetLoaderImage::ClearWidget CLEAR_WIDGET = true;
constexpr AssetLoaderImage::UsePictureSize USE_PICTURE_SIZE = true;

using AssetLoaders = AssetWorld;

TEST_F(AssetLoaders, ShowAPictureUnlessItWasCancelled) {
    AddBundle("a", {Picture("1"), Picture("2")});
    const Ref<Object> host = Object::Create("picture");
    const Ref<::Picture> widget = host->Add<::Picture>();
    const Ref<AssetLoaderImage> loader = host->Add<AssetLoaderImage>();
    const Ref<Texture> oldTexture = Own(std::make_unique<Texture>(2, 2));
    widget->SetTexture(oldTexture);
    // Nothing has been requested through the loader yet, so even CLEAR_WIDGET must leave the
    // widget's own picture alone.
    loader->Clear(CLEAR_WIDGET);
    EXPECT_EQ(widget->texture, oldTexture);

    loader->SetUIImageWithDefault(QueltoAssetEnum::IconCoin, "a^1", SaveFlag::Global, AssetManager::FIRST, !AT_ONCE,
                                  USE_PICTURE_SIZE);
    EXPECT_FALSE(host->IsActiveSelf());  // there is no placeholder
    ASSERT_TRUE(UntilLoaded());
    EXPECT_TRUE(host->IsActiveSelf());
    EXPECT_EQ(widget->texture->name, "1");
    // The old texture was 2 wide; USE_PICTURE_SIZE makes the widget take the size of the loaded
    // one.
    EXPECT_EQ(widget->width, 1);

    Assets().Clear();
    loader->SetUIImageNoDefault("a^2", SaveFlag::Global, AssetManager::FIRST);
    // Cancels the waiting request and empties the widget; without the cancelling, "2" would appear
    // afterwards.
    loader->Clear(CLEAR_WIDGET);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_FALSE(widget->texture);
}

TEST_F(AssetLoaders, ReportTheTotalProgressOfSeveralBundles) {
    AddBundle("a", {Picture("1")});
    AddBundle("b", {Picture("1")});
    AssetDownloadChecker checker;
    std::vector<float> progressValues;
    const Callback<float> onProgress(nullptr, [&](float progress) { progressValues.push_back(progress); });
    checker.CheckPreloadState({"a^1"}, onProgress);  // the bundle isn't being downloaded
    EXPECT_EQ(std::exchange(progressValues, {}), std::vector{1.f});
    Assets().DownLoadBackgroundAssetData({"a", "b"});
    // "a^1" and "A^2" are one bundle because bundle names ignore case, and the unlisted "c"
    // doesn't hold up the total. Two bundles count, so one finished and one waiting gives (1 + 0)
    // / 2 = 0.5.
    checker.CheckPreloadState({"a^1", "A^2", "b", "c"}, onProgress);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_TRUE(std::is_sorted(progressValues.begin(), progressValues.end()));
    // A receiver may treat 1 as the end, so it must come exactly once.
    EXPECT_EQ(std::count(progressValues.begin(), progressValues.end(), 1.f), 1);
    EXPECT_GE(std::count(progressValues.begin(), progressValues.end(), 0.5f), 1);
}

TEST_F(AssetLoaders, CallBackOnceWhenAllBattleAssetsArrived) {
    AddBundle("a", {Picture("1"), Text("model", "template", "- model\n")});
    AddBundle("arena", {Text("arena", "scene", "- ground\n")});
    BaseAssetLoaderIngames loader;
    using enum BaseAssetLoaderIngames::IngameAssetType;
    // The answer shows whether the scene was in the world when the end was reported; "early;"
    // means that the callback came too soon.
    const auto loadBattleAssets = [&] {
        loader.Load(
            {{Scene, "arena"}, {GameObject, "a^model"}, {::BaseAssetLoaderIngames::IngameAssetType::Texture, "a^1"}},
            {}, {nullptr, [&] { answers += World::Current().Find("ground") ? "end;" : "early;"; }});
    };
    loadBattleAssets();
    // Drops the first request, which must not answer any more: the two later loads alone produce
    // "end;end;".
    loader.Clear();
    Step();
    loadBattleAssets();
    ASSERT_TRUE(Until([&] { return !answers.empty(); }));
    EXPECT_TRUE(UntilLoaded());
    loadBattleAssets();  // everything is on the device now
    ASSERT_TRUE(Until([&] { return answers == "end;end;"; }));
}

TEST_F(AssetLoaders, FinishWithoutBattleAssetsThatCannotBeLoaded) {
    AddBundle("a", {Picture("1")});
    AddBundle("dead", {Picture("1")});
    // Overwrites the published file with broken content, so this bundle can't be opened.
    Publish("/1/dead.bundle", AsBytes("cut sho"));
    BaseAssetLoaderIngames loader;
    const auto textureType = BaseAssetLoaderIngames::IngameAssetType::Texture;
    loader.Load({{textureType, "a^1"}, {textureType, "a^lost"}, {textureType, "unknown^1"}, {textureType, "dead^1"}},
                {}, {nullptr, [&] { answers += "end;"; }});
    // Simulates 150 * 0.1 = 15 s. A resource that "a" lacks and a bundle that isn't listed can't
    // arrive later, unlike "dead".
    for (int i = 0; i < 150; ++i) Step(0.1f);
    EXPECT_EQ(answers, "");  // still waits for "dead", which may yet arrive
    ASSERT_TRUE(Until([&] { return !answers.empty(); }));
    // The loader has given up on "dead", but the manager still keeps its request.
    EXPECT_FALSE(Assets().IsCompleted());
}

struct Card : Component {
    std::vector<Ref<Texture>> faces;
    Ref<Texture> back;
    FIELDS(faces, back)
};

// Turns the short names in script data into sources: "1" becomes "a^1" from a bundle, while "own"
// is read from the built-in resource "Texture/own".
class CardLoader : public BaseAssetLoaderWithScriptData {
protected:
    std::string GetPostAssetFileNameFormat(const Type&, const std::string& name) const override { return "a^" + name; }
    bool IsLoadFromResourcesDirectly(const Type&, const std::string& name) const override { return name == "own"; }
    std::string GetPostAssetFilePathInResources(const Type&, const std::string&) const override {
        return "Texture/own";
    }
};

}  // namespace
COMPONENT(Card, Component)
FOR_BUNDLES(Card)
namespace {

TEST_F(AssetLoaders, LoadTheAssetsOfScriptData) {
    AddBundle("a", {Picture("1"), Picture("2")});
    const Bytes pixel = FromBase64(PIXEL);
    AddBuiltInResource("Texture/own", ToText(pixel), "texture");
    const Ref<Object> root = Object::Create("model");
    const Ref<AssetBundleEtcData> script = root->Add<AssetBundleEtcData>();
    script->objLists = {root};
    script->ScriptData = R"({"Card": {"pos": "0", "data": {"back": "1", "faces": {"0": "own", "1": "1", "2": "2"}}}})";
    CardLoader loader;
    loader.Load({root}, SaveFlag::Global, {nullptr, [&] { answers += "end;"; }});
    ASSERT_TRUE(Until([&] { return answers == "end;"; }));
    const Ref<Card> card = root->Get<Card>();
    EXPECT_EQ(card->back->name, "1");
    ASSERT_EQ(card->faces.size(), 3u);
    // The keys "0", "1" and "2" must decide the places, although the pictures come from different
    // sources.
    EXPECT_EQ(card->faces[0]->name + card->faces[1]->name + card->faces[2]->name, "Texture/own12");
}

TEST_F(AssetLoaders, CanBeDestroyedInTheirEndCallback) {
    AddBundle("a", {Picture("1")});
    // Loads the picture in advance, so that Load below finishes within its own call.
    Assets().LoadImage("a^1", SaveFlag::Global, {nullptr, [](bool, const std::string&, Ref<Texture>) {}});
    ASSERT_TRUE(UntilLoaded());
    const Ref<Object> root = Object::Create("model");
    const Ref<AssetBundleEtcData> script = root->Add<AssetBundleEtcData>();
    script->objLists = {root};
    script->ScriptData = R"({"Card": {"pos": "0", "data": {"back": "1"}}})";
    auto loader = std::make_unique<CardLoader>();
    loader->Load({root}, SaveFlag::Global, {nullptr, [&] {
                                                // Destroys the loader while its Load is still
                                                // running, so Load may not touch a member after this
                                                // callback.
                                                loader.reset();
                                                answers += "end;";
                                            }});
    EXPECT_EQ(answers, "end;");  // at once, because the picture was already loaded
    // The field has to be filled before the end is reported, as no loader exists afterwards.
    EXPECT_TRUE(root->Get<Card>()->back);
}

TEST_F(AssetLoaders, LeaveFieldsOfMissingAssetsEmpty) {
    AddBundle("a", {Picture("2")});
    const Ref<Object> root = Object::Create("model");
    const Ref<AssetBundleEtcData> script = root->Add<AssetBundleEtcData>();
    script->objLists = {root};
    script->ScriptData = R"({"Card": {"pos": "0", "data": {"faces": {"0": "lost", "1": "2"}}}})";
    CardLoader loader;
    loader.Load({root}, SaveFlag::Global, {nullptr, [&] { answers += "end;"; }});
    ASSERT_TRUE(Until([&] { return answers == "end;"; }));
    const Ref<Card> card = root->Get<Card>();
    ASSERT_EQ(card->faces.size(), 2u);
    // The failed asset keeps its place empty, so "2" doesn't move to index 0.
    EXPECT_FALSE(card->faces[0]);
    EXPECT_EQ(card->faces[1]->name, "2");
}

TEST_F(AssetLoaders, ApplyScriptDataToTemplates) {
    // The JSON is escaped because the template holds it as a quoted string. "0/0" is the first
    // child of the first entry in objLists, the hand.
    const std::string script = R"("{\"Card\": {\"pos\": \"0/0\", \"data\": {\"back\": \"skin\"}}}")";
    const auto makeModel = [&](const std::string& name, const std::string& text) {
        return Text(name, "template",
                    "- " + name + "\n  AssetBundleEtcData objLists=[.] objAttached=[<skin>] ScriptData=" + text +
                        "\n  - hand\n");
    };
    AddBundle("cards", {Picture("skin"), makeModel("good", script), makeModel("broken", "\"[\"")});
    std::vector<Ref<Object>> loadedModels;
    const auto loadModel = [&](const std::string& name, bool hasScripts) {
        Assets().LoadGameObject(
            name, SaveFlag::Global,
            {nullptr, [&](bool, const std::string&, Ref<Object> loaded) { loadedModels.push_back(loaded); }},
            hasScripts);
        EXPECT_TRUE(UntilLoaded());
        // An unanswered request would return an older model here; the count of loadedModels
        // reveals that.
        return loadedModels.empty() ? Ref<Object>() : loadedModels.back();
    };
    const auto hasCard = [](const Ref<Object>& layout) {
        // Looks at a copy, since an object made from the template must bring the card and its
        // picture along.
        const Ref<Object> copy = layout->Copy();
        const Ref<Card> card = copy->Below<Card>();
        return card && card->Host()->name == "hand" && card->back && card->back->name == "skin";
    };
    // Both variants come from the same template, so applying the script must not change the plain
    // one.
    const Ref<Object> plainCard = loadModel("cards^good", AssetManager::WITHOUT_SCRIPTS),
                      scriptedCard = loadModel("cards^good", AssetManager::WITH_SCRIPTS);
    ASSERT_TRUE(plainCard && scriptedCard);
    EXPECT_FALSE(plainCard->Below<Card>());
    EXPECT_TRUE(hasCard(scriptedCard));
    // The same object again: the script isn't applied a second time.
    EXPECT_EQ(loadModel("cards^good", AssetManager::WITH_SCRIPTS), scriptedCard);
    // Its script is "[", which can't be parsed, yet the model is still delivered.
    const Ref<Object> brokenCard = loadModel("cards^broken", AssetManager::WITH_SCRIPTS);
    EXPECT_EQ(brokenCard->name, "broken");
    EXPECT_EQ(loadModel("cards^broken", AssetManager::WITH_SCRIPTS), brokenCard);
    // Five calls, one answer each.
    EXPECT_EQ(loadedModels.size(), 5u);
    Assets().ClearGlobalAssets();
    // The scripted template belongs to the lobby's assets and goes with them.
    EXPECT_FALSE(scriptedCard);
}

}  // namespace
