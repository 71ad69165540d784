// Clips: the fields they change, when they end, and how several are mixed.
#include "world/clip_track.h"

#include <gtest/gtest.h>

#include "files.h"
#include "world/template.h"
#include "world/world.h"

// Plays clips written as text on a small object tree and compares fields, events and playing
// states with values worked out by hand. CreateHost must run first: it stores the texts, builds
// the tree from a template and fills host, player and sheet. Step then moves the world on in
// frames of 0.125 seconds, in which the player advances its clips and writes to the objects. Sheet
// is the target that records the effects: changes counts the calls of Changed, and callLog joins
// the arguments of events.
class Sheet : public Component {
public:
    float alpha = 1;
    Color tint;
    int page = 0;
    std::string word;
    int changes = 0;
    std::string callLog;
    // Runs after the argument is logged, so that a test can stop the player or destroy the host in
    // the middle of an event.
    std::function<void(std::string)> afterCall;
    void Changed() override { ++changes; }
    void OnCall(std::string argument) {
        callLog += argument;
        if (afterCall) afterCall(argument);
    }
    void OnAsset(Ref<TextAsset> argument) { callLog += argument->text; }
    FIELDS(alpha, tint, page, word)
    OPERATIONS(OnCall, OnAsset)
};
COMPONENT(Sheet, Component)
class SpecialSheet : public Sheet {};
COMPONENT(SpecialSheet, Sheet)

struct Clips : testing::Test {
    // Members are destroyed in reverse order: first the references, then the world, then the
    // assets. The asset source is therefore still in place while the world ends.
    TestAssets assets;
    World world;
    Ref<Object> host;
    Ref<ClipPlayer> player;
    Ref<Sheet> sheet;

    // Creates the object "Host" with two children: "Window", which contains "button", and "other".
    void CreateHost(std::map<std::string, std::string> clips, std::string playerFields = "") {
        std::string clipList;
        for (auto& [name, text] : clips) {
            assets.texts["Clips/" + name + ".clip"] = text;
            // A reference has no file ending: the text stored as "Clips/Intro.clip" is named
            // <Clips/Intro>, and TestAssets appends the ending.
            clipList += (clipList.empty() ? "" : ", ") + ("<Clips/" + name + ">");
        }
        // The host carries a SpecialSheet while the clips and Get ask for Sheet, so both must
        // accept a derived class.
        assets.texts["Host.template"] = "- Host\n  SpecialSheet\n  ClipPlayer clips=[" + clipList + "] " +
                                        playerFields + "\n  - Window\n    - button\n  - other\n    Sheet\n";
        host = FindTemplate("Host")->Copy();
        player = host->Get<ClipPlayer>();
        sheet = host->Get<Sheet>();
        // Counting starts here, whatever calls of Changed the building of the tree has caused.
        sheet->changes = 0;
        // The streamed part is evaluated when the check fails, so reports[0] is not read from an
        // empty list.
        EXPECT_TRUE(assets.reports.empty()) << assets.reports[0];
    }
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) world.Step(0.125f);  // exact in binary, so that steps add up
    }
};

// The text gives no length, so the length of 1 follows from the latest keys and the latest event.
// The track for "nobody" names an object that the tree lacks, and the other tracks must work all
// the same.
TEST_F(Clips, ChangeFieldsOverTime) {
    CreateHost({{"Intro", R"(events=[{time=0, call=OnCall, argument=a}, {time=1, call=OnCall, argument=b}]
- .
  Sheet alpha=[0: 0, 0.5: 1] tint.a=[0: 1, 1: 0] page=[0: 1, 0.5: 3] word=step[0: 5, 0.25: "two words"]
- Window scale=smooth[0: (0, 0, 1), 0.5: (1, 1, 1), 1: (2, 2, 1)] position.y=[0: 0, 1: 8]
- Window/button active=step[0: false, 0.5: true]
- other rotation=[0: (0, 0, 0, 1), 1: (0, 1, 0, 0)] angles.x=[0: 0]
- nobody position=[0: (1, 1, 1)]
)"}});
    auto state = player->Play("Intro");
    ASSERT_TRUE(state);
    EXPECT_EQ(state->Length(), 1);
    Step(2);
    EXPECT_EQ(state->time, 0.25f);
    EXPECT_EQ(sheet->alpha, 0.5f);
    EXPECT_EQ(sheet->tint, (Color{1, 1, 1, 0.75f}));
    // Between 1 at time 0 and 3 at time 0.5 a linear curve would give 2 here. A field of whole
    // numbers keeps the value of the last key reached instead.
    EXPECT_EQ(sheet->page, 1);
    EXPECT_EQ(sheet->word, "two words");
    // Two steps give two calls, although several fields of the sheet change in one step.
    EXPECT_EQ(sheet->changes, 2);
    auto window = host->Find("Window");
    // The cubic gives 0.5 + (0 - 2) * 0.5 / 8 = 0.375: the middle of the values, then the
    // difference of the slopes times the 0.5 seconds between the keys.
    EXPECT_NEAR(window->LocalScale().x, 0.375f, 1e-6f);  // halfway from 0 to 1 on a curve with end slopes 0 and 2
    EXPECT_EQ(window->LocalPosition(), Vector3(0, 2, 0));
    EXPECT_FALSE(host->Find("button")->IsActive());
    Step(6);
    EXPECT_TRUE(host->Find("button")->IsActive());
    EXPECT_EQ(sheet->callLog, "ab");
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_EQ(state->time, 1);
    EXPECT_EQ(sheet->tint.a, 0);
    int changes = sheet->changes;
    // The state has ended, so moving its time back must not write the pose: tint.a would return to
    // 1 otherwise.
    state->time = 0;
    Step();
    EXPECT_EQ(sheet->tint.a, 0);
    EXPECT_EQ(sheet->changes, changes);
}

TEST_F(Clips, NotifyEachComponentOfItsChangedValues) {
    CreateHost({{"Pages", "- .\n  Sheet word=step[0: first, 0.25: second]\n- other\n  Sheet page=[0: 1, 0.25: 3]\n"}});
    Sheet& otherSheet = *host->Find("other")->Get<Sheet>();
    otherSheet.changes = 0;
    player->Play("Pages");
    Step();
    EXPECT_EQ(std::exchange(sheet->changes, 0), 1);
    EXPECT_EQ(std::exchange(otherSheet.changes, 0), 1);
    // The first of these steps reaches 0.25, where both values change. The second changes nothing
    // and so must not add a call.
    Step(2);
    EXPECT_EQ(sheet->word, "second");
    EXPECT_EQ(sheet->changes, 1);
    EXPECT_EQ(otherSheet.page, 3);
    EXPECT_EQ(otherSheet.changes, 1);
}

// Clips find objects by name in the same way as fields do.
TEST_F(Clips, ChangeTheNearestObjectWithTheGivenName) {
    CreateHost({{"Intro", "- button position=[0: (1, 0, 0)]"}});
    // It is created later than the button in Window but lies one level higher, so depth decides
    // here and not age.
    const Ref<Object> nearButton = Object::Create("button", host);
    player->Play("Intro");
    Step();
    EXPECT_EQ(nearButton->LocalPosition().x, 1);
    EXPECT_EQ(host->Find("Window")->Find("button")->LocalPosition().x, 0);
}

// Compares a clip's end with a loop that subtracts the frame time from 0.35. Rounding matters most
// at 0.05 seconds, where seven frames add up to exactly 0.35 on paper, so a tiny error would cost
// or save a whole frame.
TEST_F(Clips, EndInTheSameFrameAsACountdownOfTheirLength) {
    CreateHost({{"Wait", "length=0.35"}});
    for (float frameSeconds : {1 / 60.f, 1 / 30.f, 0.05f, 0.01f, 0.0071f}) {
        int waitedFrames = 0, countedFrames = 0;
        sheet->Start([&]() -> Routine {
            // Both routines first wait for a frame, so that the clip and the countdown begin in
            // the same one.
            co_await NextFrame();
            player->Play("Wait");
            while (player->IsPlaying("Wait")) {
                ++waitedFrames;
                co_await NextFrame();
            }
        });
        sheet->Start([&]() -> Routine {
            co_await NextFrame();
            for (float secondsLeft = player->State("Wait")->Length(); secondsLeft > 0;
                 secondsLeft -= WorldClock().delta) {
                ++countedFrames;
                co_await NextFrame();
            }
        });
        // Half a second covers the first wait and the 0.35 seconds, so both loops end while the
        // counters they refer to still exist.
        world.Run(Seconds(0.5f), frameSeconds);
        EXPECT_EQ(waitedFrames, countedFrames) << frameSeconds;
    }
}

TEST_F(Clips, PlayInBothDirections) {
    CreateHost({{"Move",
                 "events=[{time=0, call=OnCall, argument=s}, {time=0.5, call=OnCall, argument=m}, "
                 "{time=1, call=OnCall, argument=e}]\n- .\n  Sheet alpha=[0: 0, 1: 1]\n"}});
    auto state = player->State("Move");
    state->speed = -1;
    // With a negative speed, playing starts at the end: one step leads from 1 to 0.875, and the
    // events come in the order e, m, s.
    player->Play("Move");
    Step();
    EXPECT_EQ(sheet->alpha, 0.875f);
    Step(7);
    EXPECT_FALSE(state->IsPlaying());
    EXPECT_EQ(sheet->alpha, 0);
    EXPECT_EQ(std::exchange(sheet->callLog, {}), "ems");
    // A length of 1 divided by 0.5 gives speed 2, so a step covers 0.25 and the fourth one reaches
    // the end.
    state->speed = state->Length() / 0.5f;  // plays within half a second
    player->Play("Move");
    Step(3);
    EXPECT_TRUE(state->IsPlaying());
    Step();
    EXPECT_FALSE(state->IsPlaying());
    EXPECT_EQ(sheet->callLog, "sme");
    // Shows the clip's beginning again.
    player->Play("Move");
    state->time = 0;
    // Writes the pose for time 0 at once, without a step of the world. It must come before Stop,
    // as a stopped state no longer changes fields.
    player->ApplyPose();
    state->Stop();
    EXPECT_EQ(sheet->alpha, 0);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(Clips, CallEventsInEachLoop) {
    CreateHost({{"Loop",
                 "length=0.25 isLooping=true events=[{time=0, call=OnCall, argument=a}, "
                 "{time=0.125, call=OnCall, argument=b}]"}},
               "defaultClip=<Clips/Loop>");
    // The loop of 0.25 seconds spans two steps, so five steps call a and b in turns and end with
    // a.
    Step(5);
    EXPECT_EQ(sheet->callLog, "ababa");
    host->SetActive(false);
    EXPECT_FALSE(player->IsPlaying());
    // Without a name, Play takes the default clip. It returns an empty reference while the host is
    // hidden.
    EXPECT_FALSE(player->Play());
    Step();
    sheet->callLog.clear();
    // Showing the host starts the default clip by itself and from its beginning, hence the a in
    // the next step.
    host->SetActive(true);
    EXPECT_TRUE(player->IsPlaying("Loop"));
    Step();
    EXPECT_EQ(sheet->callLog, "a");
}

TEST_F(Clips, OfLengthZeroHoldTheirPoseWhileLooping) {
    CreateHost({{"Pose", "isLooping=true events=[{time=0, call=OnCall, argument=a}]\n- .\n  Sheet alpha=[0: 0.5]\n"}});
    player->Play("Pose");
    Step(2);
    // Overwrites the pose by hand to prove that the clip writes it again in later steps, while its
    // event at time 0 is not repeated.
    sheet->alpha = 1;
    Step(2);
    EXPECT_TRUE(player->IsPlaying());
    EXPECT_EQ(sheet->alpha, 0.5f);
    EXPECT_EQ(sheet->callLog, "a");
}

TEST_F(Clips, CallNoMoreEventsOnceAnEventStopsThem) {
    assets.texts["Sounds/x.text"] = "asset";
    CreateHost({{"Once",
                 "length=1 events=[{time=0, call=OnAsset, argument=<Sounds/x>}, {time=0, call=OnCall, argument=a}, "
                 "{time=0, call=OnCall, argument=b}]"}});
    // The three events share time 0 and are called in the order of the text. Stopping the player
    // during a must keep b from being called.
    sheet->afterCall = [&](std::string) { player->Stop(); };
    player->Play("Once");
    Step(2);
    EXPECT_EQ(sheet->callLog, "asseta");
    // Destroys the owner of both the player and the sheet while the player is still going through
    // its events.
    sheet->afterCall = [&](std::string) { host->Destroy(); };
    player->Play("Once");
    Step();
    EXPECT_FALSE(host);
}

TEST_F(Clips, AreMixedByLayerAndWeight) {
    CreateHost({{"Low", "length=9\n- Window position=[0: (1, 1, 0)]\n- other position=[0: (1, 0, 0)]"},
                {"Low2", "length=9\n- Window position=[0: (5, 0, 0)]"},
                {"High",
                 "length=9\n- Window position=[0: (9, 0, 0)] active=step[0: false]\n- other position=[0: (9, 0, 0)]"}});
    auto window = host->Find("Window"), other = host->Find("other");
    auto highState = player->State("High");
    highState->layer = 10;
    highState->weight = 0.25f;
    player->Play("High");
    Step();
    EXPECT_EQ(window->LocalPosition().x, 9);  // weights are relative: a clip that plays alone has full effect
    player->Play("Low");
    Step();
    EXPECT_TRUE(highState->IsPlaying());
    // High has weight 0.25 and Low takes the other 0.75: x = 0.25 * 9 + 0.75 * 1 = 3 and y = 0.75
    // * 1.
    EXPECT_EQ(window->LocalPosition(), Vector3(3, 0.75f, 0));
    // Limits High to the tree of Window, so "other" now follows Low alone and is at 1.
    highState->animatedRoot = window;
    Step();
    EXPECT_EQ(window->LocalPosition().x, 3);
    EXPECT_EQ(other->LocalPosition().x, 1);
    highState->Stop();
    player->Play("Low2", {.fadeSeconds = 0.25f});
    Step();
    // Halfway through the fade of 0.25 seconds both clips count equally: (1 + 5) / 2 = 3. The next
    // step completes the fade and stops Low.
    EXPECT_NEAR(window->LocalPosition().x, 3, 1e-3f);
    EXPECT_TRUE(player->IsPlaying("Low"));
    Step();
    EXPECT_FALSE(player->IsPlaying("Low"));
    EXPECT_EQ(window->LocalPosition().x, 5);
}

TEST_F(Clips, CanBePlayedAgainWhileTheyFadeOut) {
    CreateHost({{"Low", "length=9\n- Window position=[0: (1, 0, 0)]"},
                {"Low2", "length=9\n- Window position=[0: (5, 0, 0)]"}});
    player->Play("Low");
    Step();
    player->Play("Low2", {.fadeSeconds = 0.5f});
    Step(2);
    // Low is halfway through fading out here. Its earlier fade must be dropped, or it would stop
    // Low within the next five steps, which last 0.625 seconds.
    player->Play("Low", {.fadeSeconds = 0.5f});
    Step(5);
    EXPECT_EQ(host->Find("Window")->LocalPosition().x, 1);
    EXPECT_TRUE(player->IsPlaying("Low"));
    EXPECT_FALSE(player->IsPlaying("Low2"));
}

TEST_F(Clips, CanBeQueuedAndCopied) {
    CreateHost({{"A", "length=0.25"}, {"B", "length=0.25"}});
    player->Play("A");
    // A queued clip gets a state of its own, which IsPlaying already counts while it waits. It
    // starts from 0 when A ends and is removed at its own end, which empties the reference.
    auto queuedClip = player->Play("B", {.isQueued = true});
    EXPECT_TRUE(player->IsPlaying("B"));
    EXPECT_NE(queuedClip, player->State("B"));
    Step(2);
    EXPECT_FALSE(player->IsPlaying("A"));
    EXPECT_EQ(queuedClip->time, 0);
    Step(2);
    EXPECT_FALSE(queuedClip);
    EXPECT_FALSE(player->IsPlaying());
    // A copy leaves the clip's own state alone, while IsPlaying finds it by the clip's name.
    // Stopping the copy removes it.
    auto copiedClip = player->Play("A", {.playsCopy = true});
    EXPECT_FALSE(player->State("A")->IsPlaying());
    EXPECT_TRUE(player->IsPlaying("A"));
    copiedClip->Stop();
    EXPECT_FALSE(copiedClip);
}

TEST_F(Clips, LogErrorsAndLoadTheRest) {
    assets.texts["Bad.clip"] =
        "length=1 events=[{time=2, call=A}]\n- .\n  Nobody x=[0: 1]\n  Sheet alpha=5 nothing=[0: 1]\n"
        "- Window position=[0: (1, 2)]\n- Window position=[0: (1, 2, 3)]\n  Nobody\n    x=[0: 1]\n";
    auto clip = Load<Clip>("Bad");
    EXPECT_EQ(clip->tracks.size(), 1u);
    EXPECT_EQ(assets.reports, (std::vector<std::string>{
                                  "Bad.clip:3: there is no component Nobody",
                                  "Bad.clip:4: a curve begins with \"[\", \"step[\" or \"smooth[\"",
                                  "Bad.clip:5: 3 numbers are needed, not 2", "Bad.clip:7: there is no component Nobody",
                                  "Bad.clip:1: an event is outside the clip's length"}));
}

TEST_F(Clips, ReportTooManyNestedBrackets) {
    const struct {
        size_t depth;
        const char* report;
    } cases[] = {{90, ""}, {300000, "there are more than 100 nested brackets"}};
    for (const auto& test : cases) {
        const std::string argument = std::string(test.depth, '[') + std::string(test.depth, ']');
        const auto clip = ReadClip("Deep", "length=1 events=[{time=0, call=A, argument=" + argument + "}]");
        EXPECT_EQ(clip->findings.empty() ? "" : clip->findings[0].text, test.report) << test.depth;
    }
}
