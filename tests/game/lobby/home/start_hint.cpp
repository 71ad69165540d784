// The pointing hand at the start button, shown until the player has started a match.
#include "game/lobby/home/tutorial_arena_click.h"
#include "home_world.h"

// Checks that the hand follows the selected arena as long as the hint is open, that tapping the
// start button completes the hint and removes the hand, and that a restarted lobby is built
// without it.
TEST(StartHint, IsShownInFirstArenaUntilMatchStarts) {
    HomeWorld home;
    home.Open();
    const Ref<Object> hand = home.screen->BtnStart->Find("TutorialFinger");
    ASSERT_TRUE(hand);
    EXPECT_TRUE(hand->IsActive());
    const Ref<TutorialArenaClick> hint = home.screen->Host()->Get<TutorialArenaClick>();
    AccountManager::Instance().SelectArenaIndex = 1;
    // Setting SelectArenaIndex alone is not relied on here; CheckHighlight reads it again.
    hint->CheckHighlight();
    EXPECT_FALSE(hand->IsActive());
    AccountManager::Instance().SelectArenaIndex = 0;
    hint->CheckHighlight();
    EXPECT_TRUE(hand->IsActive());
    EXPECT_FALSE(TutorialArenaClick::IsCompleteTutorial());
    EXPECT_TRUE(home.touch.Tap(home.screen->BtnStartKill));
    EXPECT_TRUE(TutorialArenaClick::IsCompleteTutorial());
    EXPECT_FALSE(hand);

    home.Restart();
    Interface::Attach(*home.world);
    home.Open();
    EXPECT_FALSE(home.screen->BtnStart->Find("TutorialFinger"));
}
