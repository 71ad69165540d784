#include "game/presentation/effects/clip_events.h"

#include <gtest/gtest.h>

#include "game/presentation/effects/animation_time_line.h"
#include "world/world.h"

class Notes : public Component {  // writes down what it is asked for
public:
    std::string heard;
    OPERATIONS(A, B)
    void A() { heard += 'A'; }
    void B() { heard += 'B'; }
    void Secret() { heard += '!'; }
};
COMPONENT(Notes, Component)

namespace {
class ClipEvents : public testing::Test {
protected:
    ClipEvents() {
        for (const char* name : {"first", "second", "rest"}) {
            auto clip = std::make_unique<Clip>();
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

TEST_F(ClipEvents, OnlyListedOperationsAreCalled) {
    const Ref<Notes> notes = object->Add<Notes>();
    const Ref<AnimationEventFunction> sender = object->Add<AnimationEventFunction>();
    sender->m_Functions = {"A", "", "Secret", "Nothing"};
    sender->DoEvent(0);  // no target
    sender->m_Target = object;
    for (int index = -1; index < 6; ++index) sender->DoEvent(index);
    EXPECT_EQ(notes->heard, "A");
}

TEST_F(ClipEvents, NamesAreSentInTurnUpToAGapOrAllAtOnce) {
    const Ref<Notes> notes = object->Add<Notes>();
    const Ref<AnimationEventListener> sender = object->Add<AnimationEventListener>();
    sender->m_Target = object;
    sender->m_Functions = {"A", "", "B"};
    sender->m_isUseIndex = true;
    for (int i = 0; i < 3; ++i) sender->DoEvent();
    EXPECT_EQ(std::exchange(notes->heard, ""), "A");
    object->SetActive(false);
    object->SetActive(true);
    sender->DoEvent();
    EXPECT_EQ(std::exchange(notes->heard, ""), "A");
    sender->m_isUseIndex = false;
    sender->DoEvent();
    EXPECT_EQ(notes->heard, "AB");
}

TEST_F(ClipEvents, ObjectsSwitchThemselvesOffAtTheEndAndPlayAgain) {
    const Ref<AnimationObject> all = object->Add<AnimationObject>();
    all->deactiveWhenAnimationEnd = true;
    for (int i = 0; i < 2; ++i) {
        all->PlayAnimation();
        Run(0.05f);
        EXPECT_TRUE(object->IsActive());
        Run(0.1f);
        EXPECT_FALSE(object->IsActive());
    }
}

TEST_F(ClipEvents, AQueuePlaysOneAfterTheOther) {
    const Ref<AnimationQueue> queue = object->Add<AnimationQueue>();
    queue->animations = {"first", "second"};
    queue->Play();
    Run(0.05f);
    EXPECT_TRUE(player->IsPlaying("first"));
    Run(0.1f);
    EXPECT_FALSE(player->IsPlaying("first"));
    EXPECT_TRUE(player->IsPlaying("second"));
}

TEST_F(ClipEvents, ATimeLineEndsOneSpanAndBeginsTheNextInOneCall) {
    const Ref<AnimationTimeLine> line = object->Add<AnimationTimeLine>();
    std::string told;
    line->SetAnimationStartDelegate({nullptr, [&](std::string name, float, float) { told += "+" + name; }});
    line->SetAnimationEndDelegate({nullptr, [&](std::string name, float, float) { told += "-" + name; }});
    line->defaultAnimationName = "rest";
    line->AddAnimationEvent("first", 0, 2);
    line->AddAnimationEvent("second", 2, 3);
    line->UpdateTime(1);
    line->PauseAnimationTimeLine();
    EXPECT_EQ(player->State("first")->speed, 0);
    line->UpdateTime(2);
    EXPECT_EQ(std::exchange(told, ""), "+first");
    line->ResumeAnimationTimeLine();
    EXPECT_EQ(player->State("first")->speed, 1);
    line->UpdateTime(2);
    EXPECT_EQ(std::exchange(told, ""), "-first+second");
    line->UpdateTime(5);
    EXPECT_EQ(told, "-second");
    EXPECT_TRUE(player->IsPlaying("rest"));
}
}  // namespace
