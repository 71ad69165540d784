// Models for a place in the scene: what is still awaited is known, can be withdrawn, and holds nobody up for ever.
#include "game/content/asset_loading.h"

#include "core/flag.h"
#include "tests/game/content/asset_world.h"

namespace {

class ModelLoading : public AssetWorld {
protected:
    ModelLoading() { Offer("buggy", {Text("buggy", "template", "- buggy\n")}); }
    ~ModelLoading() override {
        Utility::CancelReserveIngame();
        Utility::CancelReserveGlobal();
    }
    Utility::AssetLoaded Place() {
        return {nullptr, [this](bool isDefault, Ref<Object> model, Ref<Object> parent) {
                    told += (isDefault ? "placeholder " : "") + model->name + " in " + parent->name + ";";
                }};
    }
    const Ref<Object> seat = Object::Create("seat");
    const AssetDefines::AssetObjectEnum helmet = QueltoAssetEnum::Helmet;
};

TEST_F(ModelLoading, AModelComesWithItsPlaceAfterItsPlaceholder) {
    Utility::LoadAssetGlobal(helmet, "buggy", seat, Place());
    Utility::LoadAssetGlobal(QueltoAssetEnum::Vehicle, "buggy", seat, Place());
    EXPECT_EQ(Utility::DictGlobalAsset["buggy"].size(), 2u);
    ASSERT_TRUE(UntilQuiet());
    EXPECT_EQ(std::exchange(told, ""), "placeholder Helm01 in seat;buggy in seat;buggy in seat;");
    EXPECT_TRUE(Utility::DictGlobalAsset.empty());
    Utility::LoadAssetGlobal(helmet, "buggy", seat, Place());
    EXPECT_EQ(told, "buggy in seat;");
    EXPECT_TRUE(Utility::DictGlobalAsset.empty());
}

TEST_F(ModelLoading, WhatABattleStillAwaitsEndsWithIt) {
    Utility::LoadAssetIngame(QueltoAssetEnum::Vehicle, "buggy", seat, Place());
    Utility::LoadAssetGlobal(QueltoAssetEnum::Vehicle, "buggy", seat, Place());
    Utility::CancelReserveIngame();
    Utility::CancelReserveIngame();
    ASSERT_TRUE(UntilQuiet());
    EXPECT_EQ(told, "buggy in seat;");
}

TEST_F(ModelLoading, ARoutineLastsUntilTheModelIsInPlace) {
    const RoutineHandle waiting = Assets().Start(Utility::CoGetAssetIngame("buggy", helmet, seat, ASYNC, Place()));
    EXPECT_EQ(told, "placeholder Helm01 in seat;");
    ASSERT_TRUE(Until([&] { return !waiting.IsRunning(); }));
    EXPECT_EQ(told, "placeholder Helm01 in seat;buggy in seat;");
}

TEST_F(ModelLoading, NobodyWaitsForEver) {
    const auto wait = [&](const char* name) {
        const RoutineHandle waiting = Assets().Start(Utility::CoLoadAssetIngame(name, seat, ASYNC, Place()));
        float seconds = 0;
        for (; waiting.IsRunning() && seconds < 60; seconds += 0.1f) Step(0.1f);
        return seconds;
    };
    Publish("/1/buggy.bundle", {});
    EXPECT_NEAR(wait("buggy"), 10, 1);
    EXPECT_LT(wait("unknown"), 1);  // not once more for each
    Offer("buggy", {Text("buggy", "template", "- buggy\n")});
    ASSERT_TRUE(Until([&] { return told == "buggy in seat;"; }));  // late, but there
    EXPECT_NEAR(wait("unknown"), 10, 1);
    Utility::LoadAssetGlobal(helmet, "buggy", seat, Place());  // comes, and so the next ones have their time again
}

}  // namespace
