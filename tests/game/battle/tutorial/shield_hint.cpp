// The hint at the shield's button.
#include "game/battle/player/network_player.h"
#include "game/battle/tutorial/tutorial_shield.h"
#include "io/preferences.h"
#include "tests/game/battle/tutorial/lesson_world.h"

namespace {

// Stores a TUTO_SHIELD preference before the lesson becomes playable, then expects that the local
// player's object has no TutorialShield component.
TEST(ShieldHint, IsShownOnlyOnce) {
    LessonWorld lesson({0, 1, 2});
    Preferences::Set("TUTO_SHIELD", "long ago");
    ASSERT_TRUE(lesson.UntilPlayable());
    EXPECT_FALSE(GameManager::Instance().Player->Host()->Get<TutorialShield>());
}

}  // namespace
