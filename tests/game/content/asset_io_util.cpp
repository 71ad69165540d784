// Tests script data: texts in bundles that add components to models and set their fields.
#include "game/content/asset_io_util.h"

#include <gtest/gtest.h>

#include "core/bundle_rules.h"
#include "core/log.h"
#include "render/render.h"
#include "world/template.h"
#include "world/world.h"

namespace {

enum class Mood { Calm, Wild };
NAMES(Mood, Calm, Wild)

struct Dial {
    int number = 0;
    Ref<Texture> face;
    FIELDS(number, face)
};
// Its fields cover plain values, structures, references to objects, components and assets, as well
// as lists, so that each kind of conversion is tested.
struct Gadget : Component {
    float weight = 0;
    std::string label;
    Mood mood = Mood::Calm;
    Vector3 place;
    Color tint;
    Rect window;
    Bounds size;
    Ref<Object> arm;
    Ref<Gadget> partner;
    Ref<Texture> picture;
    std::vector<Ref<Texture>> pictures;
    std::vector<Dial> dials;
    std::vector<int> numbers;
    FIELDS(weight, label, mood, place, tint, window, size, arm, partner, picture, pictures, dials, numbers)
};
struct Safe : Component {};  // bundles may not create it: it has no FOR_BUNDLES

}  // namespace
// Registered outside the anonymous namespace, which is therefore closed here and opened again
// below.
COMPONENT(Gadget, Component)
FOR_BUNDLES(Gadget)
COMPONENT(Safe, Component)

namespace {

// The tree is model > body > left and right. A "pos" starts with an index into objLists and goes
// on with child indexes, so "0/0/1" is right.
struct ScriptData : testing::Test {
    ScriptData() {
        OnLog.Add(nullptr, [this](const LogEntry& entry) { log += entry.text; });
        const Ref<Object> body = Object::Create("body", root);
        Object::Create("left", body);
        Object::Create("right", body);
    }
    // The log callback captures this, so it must be gone before the fixture's memory is.
    ~ScriptData() override { OnLog.Clear(); }
    // Puts the script on the root as a bundle would, then applies it; wanted assets that weren't
    // attached are collected in missingAssets.
    bool ApplyScript(const std::string& script, const std::vector<Ref<Asset>>& attachedAssets = {}) {
        const Ref<AssetBundleEtcData> holder = root->Add<AssetBundleEtcData>();
        holder->objLists = {root};
        holder->ScriptData = script;
        holder->objAttached = attachedAssets;
        return AssetIOUtil::CheckScriptData(&missingAssets, root);
    }
    // Comes before root, whose initializer already creates an object.
    World world;
    Ref<Object> root = Object::Create("model");
    AssetIOUtil::PostLoadList missingAssets;
    std::string log;
};

TEST_F(ScriptData, AddsComponentsAndFillsTheirFields) {
    ASSERT_TRUE(ApplyScript(R"json({
        "Gadget#1": {"pos": "0/0/0", "data": {"weight": 1.5, "label": "L", "mood": "Wild", "place": "(1, 2, -3)",
            "tint": "RGB(1, 0.5, 0)", "window": "(x:1.00, y:2.00, width:3.00, height:4.00)",
            "size": {"Center": "(1, 1, 1)", "Extents": "(2, 2, 2)"}, "arm": "0/0/1", "partner": "0/0/1",
            "numbers": {"0": 7, "1": 8}, "unknown": 1, "dials": {"0": {"number": 5}}}},
        "Gadget#2": {"pos": "0/0/1", "data": {"weight": "heavy", "label": "R"}},
        "Gadget#3": {"pos": "0/0/5", "data": {}}, "Gadget#4": {"pos": "0"}, "Nothing": {"pos": "0", "data": {}}})json"));
    // #3 points at a sixth child that body doesn't have, #4 has no "data" and "Nothing" is no
    // component, so two of five entries count.
    ASSERT_EQ(root->AllBelow<Gadget>().size(), 2u);
    const Ref<Gadget> leftGadget = root->Find("left")->Get<Gadget>(), rightGadget = root->Find("right")->Get<Gadget>();
    EXPECT_EQ(leftGadget->weight, 1.5f);
    EXPECT_EQ(leftGadget->mood, Mood::Wild);
    EXPECT_EQ(leftGadget->place, Vector3(1, 2, -3));
    EXPECT_EQ(leftGadget->tint, (Color{1, 0.5f, 0, 1}));
    EXPECT_EQ(leftGadget->window, (Rect{1, 2, 3, 4}));
    // Extents are half sizes: 2 gives 4.
    EXPECT_EQ(leftGadget->size.size, Vector3(4, 4, 4));
    EXPECT_EQ(leftGadget->arm, root->Find("right"));
    // The partner is created by a later entry, so references must not depend on the order of the
    // entries.
    EXPECT_EQ(leftGadget->partner, rightGadget);
    EXPECT_EQ(leftGadget->numbers, (std::vector{7, 8}));
    EXPECT_EQ(leftGadget->dials.at(0).number, 5);
    EXPECT_EQ(rightGadget->weight, 0);  // not a number; other fields are still set
    EXPECT_EQ(rightGadget->label, "R");
    // The script component is removed once its data has been applied.
    EXPECT_FALSE(root->Get<AssetBundleEtcData>());
}

TEST_F(ScriptData, CreatesOnlyAllowedComponents) {
    // The script itself is valid, so the result is true; the forbidden component is skipped and
    // its name logged.
    EXPECT_TRUE(ApplyScript(R"({"Safe": {"pos": "0", "data": {}}})"));
    EXPECT_FALSE(root->Get<Safe>());
    EXPECT_NE(log.find("Safe"), std::string::npos);
}

TEST_F(ScriptData, IsIgnoredWhenDamaged) {
    // Empty text, JSON that is no object, and JSON that is cut off.
    for (const char* text : {"", "[1]", "{\"Gadget\": "}) EXPECT_FALSE(ApplyScript(text)) << text;
    EXPECT_FALSE(AssetIOUtil::CheckScriptData(nullptr, Object::Create("plain")));
}

TEST_F(ScriptData, UsesAttachedAssetsAndRequestsMissingOnes) {
    const auto makeTexture = [](const char* name) {
        auto texture = std::make_unique<Texture>(1, 1);
        texture->name = name;
        return Own(std::move(texture));
    };
    const Ref<Texture> nearTexture = makeTexture("near"), farTexture = makeTexture("far");
    ASSERT_TRUE(ApplyScript(R"({"Gadget": {"pos": "0", "data": {"picture": "far",
        "pictures": {"0": "far", "1": "near"}, "dials": {"0": {"number": 1}, "1": {"face": "far"}}}}})",
                            {nearTexture}));
    const Ref<Gadget> gadget = root->Get<Gadget>();
    // "far" is wanted in three places: picture, pictures[0] and dials[1].face. "near" was
    // attached, so it needs no request.
    ASSERT_EQ(missingAssets.size(), 3u);
    EXPECT_EQ(gadget->pictures.at(1), nearTexture);
    for (const PostLoadingAssetInfo& info : missingAssets) {
        EXPECT_EQ(info.asset_name, "far");
        // Each record must find its own field again, even one inside an element of dials.
        AssetIOUtil::ApplyLoadedAsset(info, farTexture);
    }
    EXPECT_EQ(gadget->picture, farTexture);
    EXPECT_EQ(gadget->pictures, (std::vector{farTexture, nearTexture}));
    EXPECT_EQ(gadget->dials.at(1).face, farTexture);
}

}  // namespace
