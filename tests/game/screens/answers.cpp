/*
 * Checks how requests to the server are tied to the screens that made them. The first test sends
 * answers by hand and records which screens receive them; the second lets simulated time pass and
 * counts timeouts. A request ends with its answer, with its screen, by StopAwaitingAnswer or after
 * thirty seconds. OnServerTimeout is static, so the second test sets it at the start and clears it
 * at the end.
 */
#include "game/screens/answers.h"

#include "core/flag.h"
#include "game/screens/panel_wait_popup.h"
#include "screen_world.h"

TEST(Answers, ReachVisibleScreensInOrderOfTheirRequests) {
    ScreenWorld world;
    Ref<Sheet> chestSheet = world.AddSheet(), shopSheet = world.AddSheet();
    UIPopupPanelManager::PlayPopup(chestSheet, SILENTLY);
    UIPopupPanelManager::PlayPopup(shopSheet, SILENTLY);
    Event<int> answer;
    std::string answeredScreens;
    const auto ask = [&](const Ref<Sheet>& asker, char letter) {
        AwaitAnswer(answer, &*asker, [&answeredScreens, letter](int) { answeredScreens += letter; });
    };
    ask(chestSheet, 'c');
    ask(shopSheet, 's');
    answer(0);
    answer(0);  // the shop waits for this answer
    EXPECT_EQ(answeredScreens, "cs");
    // Both askers below disappear before their answers come, one closed and one destroyed. The
    // text starts at "s" and must stay so, since a callback that still ran would add a letter.
    answeredScreens = "s";
    ask(chestSheet, 'c');
    chestSheet->OutNow();
    answer(0);
    ask(shopSheet, 's');
    shopSheet->Host()->Destroy();
    answer(0);
    EXPECT_EQ(answeredScreens, "s");
    chestSheet->In();
    ask(chestSheet, 'c');
    StopAwaitingAnswer(answer, &*world.AddSheet());  // must not drop the chest's request
    answer(0);
    ask(chestSheet, 'c');
    StopAwaitingAnswer(answer, &*chestSheet);
    answer(0);
    EXPECT_EQ(answeredScreens, "sc");
}

TEST(Waiting, EndsAfterThirtySecondsWithoutAnAnswer) {
    ScreenWorld world;
    UIPopupPanelManager& screens = world.Screens();
    int timeoutCount = 0, unansweredCount = 0;
    UIPopupPanelManager::OnServerTimeout = {nullptr, [&] { ++timeoutCount; }};
    const Ref<Sheet> asker = world.AddSheet();
    UIPopupPanelManager::PlayPopup(asker, SILENTLY);
    Event<int> answers;
    const auto ask = [&] {
        AwaitAnswer(
            answers, &*asker, [](int) {}, [&] { ++unansweredCount; });
    };

    screens.OpenTouchDefence();
    ask();
    world.touch.Wait(29);
    EXPECT_TRUE(screens.IsTouchDefence() && Waiting::HasWait(*asker));
    // 29 + 2 = 31 seconds pass the limit of 30. Both the touch block and the wait must end, with
    // one call to each of the two handlers.
    world.touch.Wait(2);
    EXPECT_FALSE(screens.IsTouchDefence() || Waiting::HasWait(*asker));
    EXPECT_EQ(timeoutCount, 1);
    EXPECT_EQ(unansweredCount, 1);

    ask();  // touches aren't blocked, so a missing answer doesn't count as a lost connection
    world.touch.Wait(31);
    EXPECT_FALSE(Waiting::HasWait(*asker));
    EXPECT_EQ(timeoutCount, 1);
    Waiting::Begin(*asker, &answers);  // if no answer arrives, the connection counts as lost
    world.touch.Wait(31);
    EXPECT_EQ(timeoutCount, 2);

    screens.BlockTouches(asker);  // neither this block nor the next one has a time limit
    world.touch.Wait(40);
    EXPECT_TRUE(screens.IsTouchDefence());
    screens.SetInputDefenceBlackBack(true, 0, 1);
    world.touch.Wait(40);
    EXPECT_TRUE(screens.IsTouchDefence());
    EXPECT_EQ(timeoutCount, 2);
    screens.CloseTouchDefence();

    screens.PlayWaitPopup("");  // waits for the server
    world.touch.Wait(31);
    EXPECT_FALSE(PrefabManager::Shown<PanelWaitPopup>());
    EXPECT_EQ(timeoutCount, 3);
    screens.PlayWaitPopup("");
    // The pause has to hold back the timeout of a popup that is already open.
    screens.PauseServerTimeout(true);
    world.touch.Wait(40);
    EXPECT_TRUE(PrefabManager::Shown<PanelWaitPopup>());
    EXPECT_EQ(timeoutCount, 3);
    // The handler refers to a local counter, so it must be removed before the test returns.
    UIPopupPanelManager::OnServerTimeout = {};
}
