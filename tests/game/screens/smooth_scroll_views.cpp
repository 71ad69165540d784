// Scroll views with pages: one page per touch, or one page per fast swipe.
#include <gtest/gtest.h>

#include "core/flag.h"
#include "game/screens/system_ui_screen_orientation.h"
#include "game/screens/ui_scroll_view_smooth.h"
#include "io/preferences.h"
#include "tests/platform/scratch.h"
#include "ui/interface.h"
#include "ui/testing.h"
#include "world/template.h"

static constexpr bool FORWARD = true;  // bool: selects the overload of OnMoveScroll that moves by one page

// Three pages, each 300 units wide. The first one is in the screen's centre.
template <class View>
struct Album {
    // The view's type name is pasted into the layout text, so one layout serves both view classes.
    // Indentation in that text decides which object is whose child, and the pasted line must stay
    // level with DrawLayer to land on the same object.
    Album() {
        Interface::Attach(world);
        const std::string viewType = TypeOf<View>().name;
        const auto layout = ReadTemplate("album", R"(
- interface
  Camera isOrthographic=true nearClip=-10 farClip=10
  - root
    Root
    - view
      DrawLayer clips=true region=(-150, -100, 300, 200)
      )" + viewType + R"( movement=Horizontal m_centerOnChild=pages
      - pages
        CenterOnChild
        - a
          Widget width=300
        - b position=(300, 0, 0)
          Widget width=300
        - c position=(600, 0, 0)
          Widget width=300
)");
        EXPECT_TRUE(layout->findings.empty());
        scroll = layout->root->Copy()->Below<View>();
        // Lets the new objects run for a moment before a test touches them.
        touch.Wait(0.1f);
    }
    // Names the page the view is heading for, which changes as soon as a turn is decided. The
    // tests read it right after a swipe, but wait two seconds before they check the position.
    std::string CurrentPage() { return scroll->CenterOnChild()->CenteredObject()->name; }

    World world;
    Ref<View> scroll;
    TouchSimulator touch;
};

TEST(UIScrollViewSmooth, TurnsOnePagePerTouch) {
    Album<UIScrollViewSmooth> album;
    std::vector<bool> turnsToNext;
    album.scroll->onCenter = [&](bool isNext) { turnsToNext.push_back(isNext); };
    // The finger moves 150 to the left, which brings in the page on the right.
    album.touch.Swipe({600, 320}, {450, 320}, 0.3f);
    EXPECT_EQ(album.CurrentPage(), "b");
    album.touch.Swipe({500, 320}, {500, 380}, 0.2f);  // vertical: ignored
    album.touch.Swipe({500, 320}, {640, 320}, 0.2f);
    album.touch.Swipe({500, 320}, {640, 320}, 0.2f);  // stays on the first page, but onCenter is called
    EXPECT_EQ(album.CurrentPage(), "a");
    // Four swipes give three entries: the vertical one adds none, and the last one reports false
    // although no page lies before "a".
    EXPECT_EQ(turnsToNext, (std::vector{true, false, false}));
    album.touch.Wait(2);
    // The host moves opposite to the page number: x is 0 for a, -300 for b and -600 for c.
    EXPECT_NEAR(album.scroll->Host()->LocalPosition().x, 0, 1);
}

TEST(UIScrollViewSmooth, IgnoresSwipesWhileItMovesToARequestedPage) {
    Album<UIScrollViewSmooth> album;
    album.scroll->OnMoveScroll(FORWARD);
    // Comes while the requested turn is still under way. If it counted, the page would be c and
    // not b.
    album.touch.Swipe({600, 320}, {450, 320}, 0.05f);
    EXPECT_EQ(album.CurrentPage(), "b");
    // Once the movement has had time to end, the same swipe is accepted.
    album.touch.Wait(2);
    album.touch.Swipe({600, 320}, {450, 320}, 0.05f);
    EXPECT_EQ(album.CurrentPage(), "c");
    // A number moves by that many pages, here from c back to b. Unlike a swipe, a request is
    // obeyed although the last turn has just begun.
    album.scroll->OnMoveScroll(-1);
    EXPECT_EQ(album.CurrentPage(), "b");
    // Five pages back from b would lie before the first page, so the move ends at a.
    album.scroll->OnMoveScroll(-5, AT_ONCE);
    EXPECT_EQ(album.CurrentPage(), "a");
    // Takes a page index and not an offset. 99 is beyond the last page and ends at c.
    album.scroll->OnSetScrollPosition(99);
    EXPECT_EQ(album.CurrentPage(), "c");
    // Exact and without a wait, because this call places the view at once.
    EXPECT_FLOAT_EQ(album.scroll->Host()->LocalPosition().x, -600);
}

TEST(UIScrollViewSmooth, StopsAtAPageAfterTheMouseWheelHasTurned) {
    Album<UIScrollViewSmooth> album;
    // The three notches come with no time between them and count as one turn, so the view must
    // rest at -300 and not run on to -600.
    for (const float notches : {-1.f, -1.f, -1.f}) album.scroll->ScrollByWheel(notches);  // one turn of the wheel
    album.touch.Wait(2);
    EXPECT_NEAR(album.scroll->Host()->LocalPosition().x, -300, 1);
    // The opposite sign turns back, and a single notch is enough for a page.
    album.scroll->ScrollByWheel(1);
    album.touch.Wait(2);
    EXPECT_NEAR(album.scroll->Host()->LocalPosition().x, 0, 1);
}

TEST(UIScrollViewSmoothSecond, TurnsThePageAfterAQuickSwipeButNotAShortSlowDrag) {
    Album<UIScrollViewSmoothSecond> album;
    const auto x = [&] { return album.scroll->Host()->LocalPosition().x; };
    // A slow touch that rests before the release returns to the same page.
    album.touch.Touch({600, 320});
    // Twenty moves of 4 take the finger 80 to the left, from 600 to 520.
    for (int i = 1; i <= 20; ++i) album.touch.MoveTo({600.f - float(i) * 4, 320});
    // The view follows the finger during the drag, so the return to 0 below is a real movement.
    EXPECT_LT(x(), -40);
    // The rest uses up the speed of the drag, so the release doesn't count as a swipe.
    album.touch.Wait(0.5f);
    album.touch.Release();
    EXPECT_EQ(album.CurrentPage(), "a");
    album.touch.Wait(2);
    EXPECT_NEAR(x(), 0, 1);
    // 170 in 0.08 s is a speed of over 2000 per second, enough to turn the page.
    album.touch.Swipe({650, 320}, {480, 320}, 0.08f);
    EXPECT_EQ(album.CurrentPage(), "b");
    album.touch.Wait(2);
    EXPECT_NEAR(x(), -300, 1);
    album.touch.Swipe({480, 320}, {650, 320}, 0.08f);
    EXPECT_EQ(album.CurrentPage(), "a");
}

TEST(UIScrollViewSmoothSecond, AcceptsTouchesAfterAPageWasRequestedDuringADrag) {
    Album<UIScrollViewSmoothSecond> album;
    album.touch.Touch({500, 320});
    album.touch.MoveTo({550, 320});
    album.touch.MoveTo({700, 320});  // beyond the first page
    // The request arrives while the finger is still down and the view is pulled past its first
    // page.
    album.scroll->OnMoveScroll(FORWARD);
    // This release belongs to the drag from before the request and must not cancel the turn to b.
    album.touch.Release();
    album.touch.Wait(2);
    EXPECT_NEAR(album.scroll->Host()->LocalPosition().x, -300, 1);
    // Shows that the view isn't left locked by the interrupted drag: the next swipe goes on from b
    // to c.
    album.touch.Swipe({650, 320}, {480, 320}, 0.08f);
    EXPECT_EQ(album.CurrentPage(), "c");
}

TEST(OrientationManagers, RotateTheBattleButNotTheLobby) {
    TemporaryDataFolder device;
    World world;
    Ref<Root> root = Object::Create("root")->Add<Root>();
    // Turns the device while the screen's own size stays 1136 x 640, runs one frame so that the
    // manager can react, and returns the size that the root has then.
    const auto sizeAfterTurningTo = [&](DeviceOrientation to) {
        Screen::Set(1136, 640, 0, to);
        world.Step(1 / 60.f);
        return Vector2(root->width, root->height);
    };
    const Vector2 landscape(1136, 640), portrait(640, 1136);
    {
        // Both managers write to the same root, so each gets its own part of the test.
        Ref<IngameUIMnanager> manager = Object::Create("battle")->Add<IngameUIMnanager>();
        manager->m_root = root;
        EXPECT_EQ(sizeAfterTurningTo(DeviceOrientation::Portrait), portrait);
        EXPECT_EQ(sizeAfterTurningTo(DeviceOrientation::LandscapeRight), landscape);
        // With the preference at 0 the battle keeps its landscape size although the device is
        // turned to portrait.
        Preferences::Set("AUTO_ROTATION", 0);
        EXPECT_EQ(sizeAfterTurningTo(DeviceOrientation::Portrait), landscape);
        // The battle's manager has to be gone before the lobby's part, or it could still turn the
        // shared root.
        manager->Host()->Destroy();
        world.Step(1 / 60.f);
    }
    // Rotation is allowed again, so the landscape below is the lobby manager's doing and not the
    // preference's.
    Preferences::Set("AUTO_ROTATION", 1);
    Ref<OutgameUIMnanager> manager = Object::Create("lobby")->Add<OutgameUIMnanager>();
    manager->m_root = root;
    EXPECT_EQ(sizeAfterTurningTo(DeviceOrientation::Portrait), landscape);
    // The screen's size outlives the test's world, so it is put back for the tests that follow.
    Screen::Set(1136, 640);
}
