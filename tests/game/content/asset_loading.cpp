// Loading models for the lobby and battles: waiting requests are recorded, can be cancelled, and time out.
#include "game/content/asset_loading.h"

#include "core/flag.h"
#include "tests/game/content/asset_world.h"

namespace {

class ModelLoading : public AssetWorld {
protected:
    ModelLoading() { AddBundle("buggy", {Text("buggy", "template", "- buggy\n")}); }
    // Waiting requests are recorded in static data with receivers that point to this fixture, so
    // they must go before it does.
    ~ModelLoading() override {
        Utility::CancelReserveIngame();
        Utility::CancelReserveGlobal();
    }
    Utility::OnAssetLoaded Receiver() {
        return {nullptr, [this](bool isDefault, Ref<Object> model, Ref<Object> parent) {
                    answers += (isDefault ? "placeholder " : "") + model->name + " in " + parent->name + ";";
                }};
    }
    const Ref<Object> seat = Object::Create("seat");
    const AssetDefines::AssetObjectEnum helmet = QueltoAssetEnum::Helmet;
};

TEST_F(ModelLoading, DeliversThePlaceholderThenTheModel) {
    Utility::LoadAssetGlobal(helmet, "buggy", seat, Receiver());
    // A Vehicle gets no placeholder here, so this request answers once and the helmet twice.
    Utility::LoadAssetGlobal(QueltoAssetEnum::Vehicle, "buggy", seat, Receiver());
    EXPECT_EQ(Utility::DictGlobalAsset["buggy"].size(), 2u);
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(std::exchange(answers, ""), "placeholder Helm01 in seat;buggy in seat;buggy in seat;");
    EXPECT_TRUE(Utility::DictGlobalAsset.empty());
    // The model is now in memory, so it is delivered within the call, without a placeholder and
    // without a record.
    Utility::LoadAssetGlobal(helmet, "buggy", seat, Receiver());
    EXPECT_EQ(answers, "buggy in seat;");
    EXPECT_TRUE(Utility::DictGlobalAsset.empty());
}

TEST_F(ModelLoading, IsCancelledWhenTheBattleEnds) {
    Utility::LoadAssetIngame(QueltoAssetEnum::Vehicle, "buggy", seat, Receiver());
    Utility::LoadAssetGlobal(QueltoAssetEnum::Vehicle, "buggy", seat, Receiver());
    Utility::CancelReserveIngame();
    // The second call finds nothing to cancel. The lobby's request for the same model must survive
    // both.
    Utility::CancelReserveIngame();
    ASSERT_TRUE(UntilLoaded());
    EXPECT_EQ(answers, "buggy in seat;");
}

TEST_F(ModelLoading, RoutineEndsWhenTheModelArrives) {
    // The routine runs up to its first wait inside Start, so the placeholder is there at once.
    const RoutineHandle waiting = Assets().Start(Utility::CoGetAssetIngame("buggy", helmet, seat, ASYNC, Receiver()));
    EXPECT_EQ(answers, "placeholder Helm01 in seat;");
    ASSERT_TRUE(Until([&] { return !waiting.IsRunning(); }));
    EXPECT_EQ(answers, "placeholder Helm01 in seat;buggy in seat;");
}

TEST_F(ModelLoading, WaitsLessAfterAModelTimedOut) {
    const auto loadSeconds = [&](const char* name) {
        const RoutineHandle waiting = Assets().Start(Utility::CoLoadAssetIngame(name, seat, ASYNC, Receiver()));
        float seconds = 0;
        // The limit of 60 s ends the loop if the routine doesn't end itself.
        for (; waiting.IsRunning() && seconds < 60; seconds += 0.1f) Step(0.1f);
        return seconds;
    };
    // An empty file makes the download fail until a real bundle replaces it.
    Publish("/1/buggy.bundle", {});
    EXPECT_NEAR(loadSeconds("buggy"), 10, 1);
    EXPECT_LT(loadSeconds("unknown"), 1);  // after a time-out, the next wait is shorter
    AddBundle("buggy", {Text("buggy", "template", "- buggy\n")});
    // The routine of the first wait has ended, but its request stayed; its answer also sets the
    // next wait back to 10 s.
    ASSERT_TRUE(Until([&] { return answers == "buggy in seat;"; }));  // late, but it arrived
    EXPECT_NEAR(loadSeconds("unknown"), 10, 1);
    Utility::LoadAssetGlobal(helmet, "buggy", seat, Receiver());  // restores the normal wait for later tests
}

}  // namespace
