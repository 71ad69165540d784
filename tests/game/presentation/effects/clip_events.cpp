/*
 * Checks the components that tie clips to function calls, to the visibility of an object and to
 * the start of further clips. The fixture puts a ClipPlayer with three short clips on one object,
 * and each test adds the component under test to that object. Calls made by name end up in
 * CallLog, whose string shows which functions ran and in what order.
 */
#include "game/presentation/effects/clip_events.h"

#include <gtest/gtest.h>

#include "game/presentation/effects/animation_time_line.h"
#include "world/world.h"

class CallLog : public Component {  // records the called functions
public:
    std::string calls;
    OPERATIONS(A, B)
    void A() { calls += 'A'; }
    void B() { calls += 'B'; }
    // Left out of OPERATIONS, so a call by this name must not reach it.
    void Secret() { calls += '!'; }
};
COMPONENT(CallLog, Component)

namespace {
class ClipEvents : public testing::Test {
protected:
    ClipEvents() {
        for (const char* name : {"first", "second", "rest"}) {
            auto clip = std::make_unique<Clip>();
            // The tests ask for "first" and not "Clips/first", so the player has to match the last
            // part of the name.
            clip->name = std::string("Clips/") + name;
            clip->length = 0.1f;
            player->clips.push_back(Own(std::move(clip)));
        }
        player->defaultClip = player->clips[0];
        player->playOnShow = false;
    }
    void Run(float seconds) { world.Run(Seconds(seconds), 0.01f); }
    World world;
    Ref<Object> object = Object::Create("object");
    Ref<ClipPlayer> player = object->Add<ClipPlayer>();
};

TEST_F(ClipEvents, CallOnlyRegisteredOperations) {
    const Ref<CallLog> log = object->Add<CallLog>();
    const Ref<AnimationEventFunction> sender = object->Add<AnimationEventFunction>();
    sender->m_Functions = {"A", "", "Secret", "Nothing"};
    sender->DoEvent(0);  // does nothing without a target
    sender->m_Target = object;
    // Only index 0 leads to a call: 1 is empty, 2 isn't registered, 3 names no function, and -1, 4
    // and 5 lie outside the list.
    for (int index = -1; index < 6; ++index) sender->DoEvent(index);
    EXPECT_EQ(log->calls, "A");
}

TEST_F(ClipEvents, EachEventCallsTheNextFunctionOrAllFunctions) {
    const Ref<CallLog> log = object->Add<CallLog>();
    const Ref<AnimationEventListener> sender = object->Add<AnimationEventListener>();
    sender->m_Target = object;
    sender->m_Functions = {"A", "", "B"};
    sender->m_isUseIndex = true;
    // The empty second name calls nothing, and the third event doesn't get past it to B.
    for (int i = 0; i < 3; ++i) sender->DoEvent();
    EXPECT_EQ(std::exchange(log->calls, ""), "A");
    // Showing the object again starts the list from its first function.
    object->SetActive(false);
    object->SetActive(true);
    sender->DoEvent();
    EXPECT_EQ(std::exchange(log->calls, ""), "A");
    sender->m_isUseIndex = false;
    sender->DoEvent();
    EXPECT_EQ(log->calls, "AB");
}

TEST_F(ClipEvents, ObjectIsHiddenAfterItsClipAndCanPlayItAgain) {
    const Ref<AnimationObject> animation = object->Add<AnimationObject>();
    animation->deactiveWhenAnimationEnd = true;
    // The second round starts with a hidden object, so PlayAnimation must show it again as well.
    for (int i = 0; i < 2; ++i) {
        animation->PlayAnimation();
        Run(0.05f);
        EXPECT_TRUE(object->IsActive());
        Run(0.1f);
        EXPECT_FALSE(object->IsActive());
    }
}

TEST_F(ClipEvents, PlayQueuedClipsInOrder) {
    const Ref<AnimationQueue> queue = object->Add<AnimationQueue>();
    queue->animations = {"first", "second"};
    queue->Play();
    Run(0.05f);
    EXPECT_TRUE(player->IsPlaying("first"));
    Run(0.1f);
    EXPECT_FALSE(player->IsPlaying("first"));
    EXPECT_TRUE(player->IsPlaying("second"));
}

TEST_F(ClipEvents, TimeLineEndsOneClipAndStartsTheNextInOneUpdate) {
    const Ref<AnimationTimeLine> line = object->Add<AnimationTimeLine>();
    std::string calls;
    line->SetAnimationStartDelegate({nullptr, [&](std::string name, float, float) { calls += "+" + name; }});
    line->SetAnimationEndDelegate({nullptr, [&](std::string name, float, float) { calls += "-" + name; }});
    line->defaultAnimationName = "rest";
    line->AddAnimationEvent("first", 0, 2);
    line->AddAnimationEvent("second", 2, 3);
    line->UpdateTime(1);
    line->PauseAnimationTimeLine();
    EXPECT_EQ(player->State("first")->speed, 0);
    // While paused, reaching the time 2 reports nothing. The same time after resuming ends the
    // first clip and then starts the second.
    line->UpdateTime(2);
    EXPECT_EQ(std::exchange(calls, ""), "+first");
    line->ResumeAnimationTimeLine();
    EXPECT_EQ(player->State("first")->speed, 1);
    line->UpdateTime(2);
    EXPECT_EQ(std::exchange(calls, ""), "-first+second");
    line->UpdateTime(5);
    EXPECT_EQ(calls, "-second");
    EXPECT_TRUE(player->IsPlaying("rest"));
}
}  // namespace
