// Records the first lesson, played by a newcomer who follows the instructions.
#include "tests/course/course.h"
#include "tests/game/battle/tutorial/lesson_world.h"

namespace {

TEST(TutorialIsAsRecorded, WhenNewcomerPlaysFirstLesson) {
    LessonWorld lesson;
    uint32_t frame = 0;
    SeedEachFrame(*lesson.world, frame);
    AudioManager::Instance().Init();
    ASSERT_TRUE(lesson.Until([] { return !GameManager::Instance().m_playerList.empty(); }, 30));
    SceneRecorder recorder(*lesson.world);
    recorder.Begin();
    Newcomer newcomer(lesson);
    const bool isHome = lesson.Until(
        [&] {
            newcomer.Step();
            if (lesson.world->SceneName() == "tutorial") recorder.Look(), recorder.Listen();
            return lesson.world->SceneName() == "main";
        },
        120);
    EXPECT_TRUE(isHome);
    CompareWithText(recorder.EventsBySecond());
}

}  // namespace
