#include "game/foundation/frame_routines.h"

#include <gtest/gtest.h>

#include "render/effects.h"
#include "world/clip.h"
#include "world/object.h"
#include "world/world.h"

using namespace Utility;

namespace {
class Routines : public testing::Test {
protected:
    void Step(int frames = 1) {
        for (; frames > 0; --frames) world.Step(0.25f);
    }
    std::function<void()> Say(const char* word) {
        return [this, word] { said += word; };
    }
    Ref<ClipPlayer> Player() {
        clip->length = 1;
        clip->name = "Wave";
        clip->events = {{0.5f, "Nothing", {}}};
        const Ref<ClipPlayer> player = host->Add<ClipPlayer>();
        player->clips = {clip};
        return player;
    }
    World world;
    const Ref<Object> host = Object::Create("host");
    const Ref<Clip> clip = Own(std::make_unique<Clip>());
    std::string said;
};

TEST_F(Routines, WaitAsLongAsTheySay) {
    StartCoroutine(host, coWait(0, Say("next ")));
    StartCoroutine(host, coWaitForce(0, Say("now ")));
    StartCoroutine(host, StateCall([] { return false; }, Say("state ")));
    StartCoroutine(host, coWait(0.5f, Say("half ")));
    StartCoroutine(host, 0, [this](Ref<Object> one) { said += one->name + " "; });
    EXPECT_EQ(said, "now state ");
    Step();
    EXPECT_EQ(said, "now state next host ");
    Step(2);
    EXPECT_EQ(said, "now state next host half ");
}

TEST_F(Routines, AHiddenObjectRunsNothing) {
    host->SetActive(false);
    EXPECT_FALSE(StartCoroutine(host, coWaitForce(0, Say("?"))));
    EXPECT_FALSE(StartCoroutine({}, coWaitForce(0, Say("?"))));
    EXPECT_EQ(said, "");
}

TEST_F(Routines, ANewTimerReplacesTheOldOne) {
    StartCoroutine(host, coWait(0.25f, Say("old")));
    StopAllCoroutines(host);
    StartCoroutine(host, coWait(0.25f, Say("new")));
    Step(3);
    EXPECT_EQ(said, "new");
}

TEST_F(Routines, ReportTheirProgress) {
    std::vector<float> rates;
    StartCoroutine(host, coWait(
                             1, [&](float rate) { rates.push_back(rate); }, Say("done ")));
    Step(6);
    EXPECT_EQ(rates, (std::vector<float>{0, 0.25f, 0.5f, 0.75f, 1}));
    StartCoroutine(host, coWait(
                             0, [&](float rate) { rates.push_back(rate); }, Say("at once")));
    EXPECT_EQ(rates.back(), 1);
    EXPECT_EQ(said, "done at once");

    StartCoroutine(host, CoUpdate(1, [&](float delta, bool isDone) {
                       EXPECT_EQ(delta, 0.25f);
                       said += isDone ? "!" : ".";
                   }));
    said.clear();
    Step(6);
    EXPECT_EQ(said, "....!");
}

TEST_F(Routines, ClipsCallBackAtTheirEnd) {
    const Ref<ClipPlayer> player = Player();
    PlayCallback(player, "Missing", Say("missing "));
    EXPECT_EQ(said, "missing ");
    PlayCallback(player, "Wave", 2, Say("fast "));
    EXPECT_EQ(player->State("Wave")->speed, 2);
    Step(4);
    EXPECT_EQ(said, "missing fast ");
    EXPECT_EQ(player->State("Wave")->speed, 1);

    StartCoroutine(host, coWait(0.25f, Say("never")));
    StopCallback(player);
    StartCoroutine(host, coAnimaitonPlay(player, "Wave", Say("copy ")));
    Step(6);
    EXPECT_EQ(said, "missing fast copy ");
    PlayAndHide(player, "Wave");
    Step(6);
    EXPECT_FALSE(host->IsActive());
}

TEST_F(Routines, AClipCanRunWhileTheGameIsHalted) {
    const Ref<ClipPlayer> player = Player();
    world.clock.scale = 0;
    StartCoroutine(host, AnimationPlay(player, "Wave", Say("end ")));
    Step(3);
    EXPECT_EQ(said, "");
    Step(3);
    EXPECT_EQ(said, "end ");
    player->State("Wave")->isLooping = true;
    StartCoroutine(host, AnimationPlay(player, "Wave", Say("timed"), 2));
    Step(7);
    EXPECT_EQ(said, "end ");
    Step(2);
    EXPECT_EQ(said, "end timed");
}
}  // namespace
