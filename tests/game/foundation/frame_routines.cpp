/*
 * Checks helpers that call back after a time, on a condition, during a wait or at the end of a
 * clip. The world moves in quarters of a second, and callbacks add words to a shared log, which
 * shows what ran and in what order. Hidden hosts, stopped routines and a paused clock are covered
 * as well.
 */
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
        // A quarter is exact in binary, so four steps make exactly one second and progress values
        // can be compared without tolerance.
        for (; frames > 0; --frames) world.Step(0.25f);
    }
    std::function<void()> Logger(const char* word) {
        return [this, word] { log += word; };
    }
    Ref<ClipPlayer> Player() {
        // At normal speed the clip takes four steps.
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
    std::string log;
};

TEST_F(Routines, WaitForTheGivenTime) {
    StartCoroutine(host, coWait(0, Logger("next ")));
    StartCoroutine(host, coWaitForce(0, Logger("now ")));
    StartCoroutine(host, StateCall([] { return false; }, Logger("state ")));
    StartCoroutine(host, coWait(0.5f, Logger("half ")));
    StartCoroutine(host, 0, [this](Ref<Object> object) { log += object->name + " "; });
    // coWaitForce with no time, and StateCall with a function that returns false, call back while
    // they are being started. coWait needs a frame even for a time of 0.
    EXPECT_EQ(log, "now state ");
    Step();
    EXPECT_EQ(log, "now state next host ");
    Step(2);
    EXPECT_EQ(log, "now state next host half ");
}

TEST_F(Routines, DoNotStartOnHiddenObjects) {
    host->SetActive(false);
    // coWaitForce would call back at once on a visible host, so the empty log shows that the
    // routine didn't begin at all.
    EXPECT_FALSE(StartCoroutine(host, coWaitForce(0, Logger("?"))));
    EXPECT_FALSE(StartCoroutine({}, coWaitForce(0, Logger("?"))));
    EXPECT_EQ(log, "");
}

TEST_F(Routines, AreStoppedByStopAllCoroutines) {
    StartCoroutine(host, coWait(0.25f, Logger("old")));
    // Ends the routines that are running now; the host can start new ones right after.
    StopAllCoroutines(host);
    StartCoroutine(host, coWait(0.25f, Logger("new")));
    Step(3);
    EXPECT_EQ(log, "new");
}

TEST_F(Routines, ReportTheirProgress) {
    std::vector<float> progressValues;
    StartCoroutine(host, coWait(
                             1, [&](float progress) { progressValues.push_back(progress); }, Logger("done ")));
    Step(6);
    // The first report comes before any time has passed, and none follows after 1, although the
    // world makes six steps.
    EXPECT_EQ(progressValues, (std::vector<float>{0, 0.25f, 0.5f, 0.75f, 1}));
    StartCoroutine(host, coWait(
                             0, [&](float progress) { progressValues.push_back(progress); }, Logger("at once")));
    // A wait of 0 reports full progress while it is being started, without a step.
    EXPECT_EQ(progressValues.back(), 1);
    EXPECT_EQ(log, "done at once");

    StartCoroutine(host, CoUpdate(1, [&](float delta, bool isDone) {
                       EXPECT_EQ(delta, 0.25f);
                       log += isDone ? "!" : ".";
                   }));
    // Drops anything logged while CoUpdate was started, so the text below comes from the steps
    // alone. The sixth step adds nothing after the "!".
    log.clear();
    Step(6);
    EXPECT_EQ(log, "....!");
}

TEST_F(Routines, CallBackWhenAClipEnds) {
    const Ref<ClipPlayer> player = Player();
    // A missing clip doesn't swallow the callback: it is called at once.
    PlayCallback(player, "Missing", Logger("missing "));
    EXPECT_EQ(log, "missing ");
    PlayCallback(player, "Wave", 2, Logger("fast "));
    // At double speed the clip lasts half a second, or two steps. The speed is back at 1 after it
    // ends.
    EXPECT_EQ(player->State("Wave")->speed, 2);
    Step(4);
    EXPECT_EQ(log, "missing fast ");
    EXPECT_EQ(player->State("Wave")->speed, 1);

    StartCoroutine(host, coWait(0.25f, Logger("never")));
    // Also stops the wait started above, although that doesn't belong to the clip.
    StopCallback(player);
    StartCoroutine(host, coAnimaitonPlay(player, "Wave", Logger("copy ")));
    Step(6);
    EXPECT_EQ(log, "missing fast copy ");
    PlayAndHide(player, "Wave");
    Step(6);
    EXPECT_FALSE(host->IsActive());
}

TEST_F(Routines, PlayClipsWhileTheGameIsPaused) {
    const Ref<ClipPlayer> player = Player();
    // With this scale game time stands still, so the clip has to advance by the unscaled step:
    // 0.75 s isn't enough to end it, 1.5 s is.
    world.clock.scale = 0;
    StartCoroutine(host, AnimationPlay(player, "Wave", Logger("end ")));
    Step(3);
    EXPECT_EQ(log, "");
    Step(3);
    EXPECT_EQ(log, "end ");
    player->State("Wave")->isLooping = true;
    // A looping clip has no end, so the given 2 seconds decide: nothing happens after 7 steps
    // (1.75 s), but the callback has come after 9 (2.25 s).
    StartCoroutine(host, AnimationPlay(player, "Wave", Logger("timed"), 2));
    Step(7);
    EXPECT_EQ(log, "end ");
    Step(2);
    EXPECT_EQ(log, "end timed");
}
}  // namespace
