// A beginner reaches the end of the first lesson, however the device and the thumb behave.
#include "game/battle/player/network_player.h"
#include "tests/game/battle/tutorial/lesson_world.h"

namespace {

struct Beginner {
    const char* name;
    float frame;       // seconds
    bool isImpatient;  // lets go at once before doing what the lesson asks for
};

class FirstLesson : public testing::TestWithParam<Beginner> {};

TEST_P(FirstLesson, IsFinishedByBeginner) {
    LessonWorld lesson;
    Newcomer newcomer(lesson);
    TouchSimulator hasty;
    bool wasWanted = false;
    const auto isHome = [&] { return lesson.world->SceneName() == "main"; };
    for (float passed = 0; passed < 150 && !isHome(); passed += GetParam().frame) {
        WaitForModels(*lesson.world);
        lesson.world->Step(GetParam().frame);
        const bool isWanted = lesson.IsThumbWanted();
        if (GetParam().isImpatient && isWanted && !std::exchange(wasWanted, isWanted)) {
            hasty.Touch({Screen::Width() * 0.5f, Screen::Height() * 0.4f});
            lesson.Run(0.1f);
            hasty.Release();
            lesson.Run(0.5f);
        }
        wasWanted = isWanted;
        newcomer.Step();
    }
    EXPECT_TRUE(isHome()) << lesson.Message();
}

INSTANTIATE_TEST_SUITE_P(Of, FirstLesson,
                         testing::Values(Beginner{"FastDevice", 1 / 60.0f, false},
                                         Beginner{"SlowDevice", 1 / 20.0f, false},
                                         Beginner{"HastyThumb", 1 / 60.0f, true},
                                         Beginner{"HastyThumbOnSlowDevice", 1 / 20.0f, true}),
                         [](const auto& one) { return std::string(one.param.name); });

}  // namespace
