// Records the first lesson, played by a newcomer who follows the instructions.
#include "game/presentation/audio_manager.h"
#include "tests/course/course.h"
#include "tests/game/battle/tutorial/lesson_world.h"

namespace {

// The newcomer plays frame by frame until the lobby scene "main" is reached. The text compared at
// the end joins the first scene, the events by second, the screen changes and the scene shortly
// after the first message.
TEST(TutorialLooksAndSoundsAsRecorded, WhenNewcomerPlaysFirstLesson) {
    // Declared before the lesson, so the tables are destroyed after it.
    const RecordedTables tables;
    LessonWorld lesson;
    uint32_t frame = 0;
    SeedEachFrame(*lesson.world, frame);
    AudioManager::Instance().Init();
    ASSERT_TRUE(lesson.Until([] { return !GameManager::Instance().m_playerList.empty(); }, 30));
    SceneRecorder recorder(*lesson.world);
    const std::string firstScene = "at first" + recorder.Describe() + "\n";
    recorder.Begin();
    SceneRecorder snapshot(*lesson.world);
    std::string firstMessage;
    double messageTime = 0;  // game time at which the first message appeared
    Newcomer newcomer(lesson);
    const bool isInLobby = lesson.Until(
        [&] {
            newcomer.Step();
            if (lesson.world->SceneName() == "tutorial") recorder.Observe(), recorder.OnFrame();
            const double now = lesson.world->clock.now;
            if (messageTime == 0 && !lesson.Message().empty()) messageTime = now;
            // A message that appears at 12.0 is described in the first frame after 12.3, and only
            // once, because the text is no longer empty then.
            if (messageTime > 0 && now > messageTime + 0.3 && firstMessage.empty()) firstMessage = snapshot.Describe();
            return lesson.world->SceneName() == "main";
        },
        120);
    // Not an ASSERT, so a lesson that gets stuck is still compared.
    EXPECT_TRUE(isInLobby);
    CompareWithRecording(firstScene + recorder.EventsBySecond() + "\non the screen" + recorder.ScreenChanges() +
                         "\nat the first message" + firstMessage);
}

}  // namespace
