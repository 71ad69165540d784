// Assets by name: placeholders, downloads, failures, and requests that are withdrawn at bad moments.
#include "game/content/asset_manager.h"

#include "tests/game/content/asset_world.h"
#include "world/clip.h"
#include "world/template.h"

namespace {

TEST(AssetNames, AreSplitIntoBundleAndResource) {
    const struct {
        const char *name, *bundle, *resource, *base;
    } cases[] = {{"IconWeapon^Sword", "iconweapon", "Sword", ""},
                 {"Pack@Sword", "pack@sword", "Sword", "pack"},
                 {"Sound01", "sound01", "Sound01", ""},
                 {"a^b^c", "a", "b", ""},
                 {"Base@x^y", "base@x^y", "x^y", "base"}};
    for (const auto& one : cases) {
        const std::optional<AssetName> name = AssetManager::GetBundleNames(one.name);
        ASSERT_TRUE(name) << one.name;
        EXPECT_EQ(name->bundle + "|" + name->resource + "|" + name->base,
                  std::string(one.bundle) + "|" + one.resource + "|" + one.base);
    }
    for (const char* name : {"abc^", "^abc", "@x", "x@", ""}) EXPECT_FALSE(AssetManager::GetBundleNames(name)) << name;
    EXPECT_EQ(AssetManager::GetBundleFileName("Pack@Sword"), "pack@sword");
    EXPECT_EQ(AssetManager::GetBundleFileName("IconWeapon^Sword"), "iconweapon");
}

using Delivery = AssetWorld;

TEST_F(Delivery, APlaceholderComesFirstThenThePictureAndLaterOnesAtOnce) {
    Offer("iconweapon", {Picture("Sword"), Picture("Bow")});
    Assets().GetImage("IconWeapon^Sword", Note(), SaveFlag::Global, QueltoAssetEnum::IconWeapon);
    EXPECT_EQ(told, "placeholder IconWeapon^Sword!;");
    Assets().GetImage("IconWeapon^Bow", Note(), SaveFlag::Global, AssetDefines::AssetObjectEnum::None);
    ASSERT_TRUE(UntilQuiet());
    EXPECT_EQ(std::exchange(told, ""), "placeholder IconWeapon^Sword!;Sword;Bow;");
    EXPECT_EQ(Asked(), "/1/iconweapon.bundle ");
    Assets().GetImage("IconWeapon^Sword", Note(), SaveFlag::Global, QueltoAssetEnum::IconWeapon);
    EXPECT_EQ(told, "IconWeapon^Sword;");
}

TEST_F(Delivery, EachKindArrivesAsWhatItIs) {
    Offer("things",
          {Picture("t"), Text("model", "template", "- model\n"),
           Text("move", "clip", "- . position=[0: (0, 0, 0), 1: (1, 0, 0)]\n"), Text("words", "text", "hello"),
           Text("skin", "material", R"({"shader":"Solid"})"), Text("atlas", "template", "- atlas\n  Atlas\n")});
    Offer("place", {Text("place", "scene", "- here\n")});
    auto& all = Assets();
    const auto yes = [this](const char* what, bool isThere) { told += what + std::string(isThere ? ";" : "!;"); };
    all.GetGameObject("things^model",
                      {nullptr,
                       [&](bool isDefault, const std::string&, Ref<Object> one) {
                           yes(isDefault ? "helm" : "model", one && one->name == (isDefault ? "Helm01" : "model"));
                       }},
                      SaveFlag::Global, QueltoAssetEnum::Helmet, true);
    all.LoadAni("things^move", SaveFlag::Global, {nullptr, [&](Ref<Clip> one) { yes("clip", bool(one)); }});
    all.LoadScriptInfo("things^words", SaveFlag::Global,
                       {nullptr, [&](const std::string& text) { yes("text", text == "hello"); }}, true, false, {});
    all.LoadMaterial("things^skin", SaveFlag::Global,
                     {nullptr, [&](bool, const std::string&, Ref<Material> one) { yes("material", bool(one)); }}, true,
                     false, {});
    all.LoadAtlas("things^atlas", SaveFlag::Global, {nullptr, [&](Ref<Atlas> one) { yes("atlas", bool(one)); }});
    all.LoadScene(
        "place", SaveFlag::Global,
        {nullptr, [&](const std::string& name) { yes("scene", name == "place" && World::Current().Find("here")); }},
        true, false, false, {});
    all.LoadSound("things^t", SaveFlag::Global, {nullptr, [&](Ref<AudioClip> one) { yes("no sound", !one); }});
    ASSERT_TRUE(UntilQuiet());
    EXPECT_EQ(told, "helm;model;clip;text;material;atlas;scene;");  // a picture is no sound: nobody is called
}

TEST_F(Delivery, AFailedTransferIsTriedAgainAndHoldsNobodyUp) {
    Offer("dead", {Picture("a")});
    Offer("alive", {Picture("b")});
    Publish("/1/dead.bundle", AsBytes("cut sho"));
    Assets().LoadImage("dead^a", SaveFlag::Global, Note(), true);
    Assets().LoadImage("alive^b", SaveFlag::Global, Note());
    ASSERT_TRUE(Until([&] { return told == "b;"; }));
    EXPECT_FALSE(Assets().IsPreCached("dead"));
    EXPECT_TRUE(Assets().IsPreCached("alive"));
    Offer("dead", {Picture("a")});
    EXPECT_TRUE(Until([&] { return told == "b;a;"; }));
}

TEST_F(Delivery, WhatIsOnTheDeviceIsNotFetchedAgainButWhatHasChangedIs) {
    Offer("one", {Picture("a")});
    Offer("two", {Picture("b")});
    Assets().DownLoadBackgroundAssetData({"one", "two", "", "unknown"});
    ASSERT_TRUE(UntilQuiet());
    EXPECT_EQ(Asked(), "/1/one.bundle /1/two.bundle ");
    Assets().DownLoadBackgroundAssetData({"one", "two"});
    ASSERT_TRUE(UntilQuiet());
    Offer("two", {Picture("b"), Picture("c")}, 2);
    Assets().LoadImage("one^a", SaveFlag::Global, Note());
    Assets().LoadImage("two^c", SaveFlag::Global, Note());
    ASSERT_TRUE(UntilQuiet());
    EXPECT_EQ(told, "a;c;");
    EXPECT_EQ(Asked(), "/2/two.bundle ");
}

}  // namespace
