// The finger at the start button, until a match was started once.
#include "game/lobby/home/tutorial_arena_click.h"
#include "home_world.h"

TEST(StartHint, StaysWithTheFirstArenaUntilAMatchWasStarted) {
    HomeWorld home;
    home.Open();
    const Ref<Object> finger = home.screen->BtnStart->Find("TutorialFinger");
    ASSERT_TRUE(finger);
    EXPECT_TRUE(finger->IsActive());
    const Ref<TutorialArenaClick> hint = home.screen->Host()->Get<TutorialArenaClick>();
    AccountManager::Instance().SelectArenaIndex = 1;
    hint->CheckHighlight();
    EXPECT_FALSE(finger->IsActive());
    AccountManager::Instance().SelectArenaIndex = 0;
    hint->CheckHighlight();
    EXPECT_TRUE(finger->IsActive());
    EXPECT_FALSE(TutorialArenaClick::IsCompleteTutorial());
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    EXPECT_TRUE(TutorialArenaClick::IsCompleteTutorial());
    EXPECT_FALSE(finger);

    home.Restart();
    Interface::Attach(*home.world);
    home.Open();
    EXPECT_FALSE(home.screen->BtnStart->Find("TutorialFinger"));
}
