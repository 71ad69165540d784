// Lists, pages, and lists that reuse their cells.
#include <map>

#include "core/flag.h"
#include "interface_world.h"

// Checks how a ScrollView moves its content within a clipped window. The fixture builds a window
// 300 units high that shows a grid with one column of rows, each 40 units high. Tests call AddRows
// first, then move the list by simulated touches, the wheel, a bar or direct calls, and compare
// ScrollY or the content's bounds with the window. Coasting and springing back advance only with
// frames, so Step must run before their results are read. Pages and reused cells are tested in the
// same view, with the grid switched off.
class Scrolling : public InterfaceWorld {
protected:
    Scrolling() {
        view = Add<DrawLayer>("view")->Host()->Add<ScrollView>();
        view->Layer()->SetClips(true);
        view->Layer()->SetRegion({-100, -150, 200, 300});
        // Puts the centre of the first row at 130, so that its upper edge is at 130 + 20 = 150,
        // the upper edge of the window.
        grid = Add<Grid>("grid", {0, 130}, view->Host());
        grid->SetCellHeight(40);
        grid->SetCellsPerLine(1);
    }
    // Adds to the rows that already exist. The grid must place the rows before the view returns to
    // its start, because that position depends on the content's bounds.
    void AddRows(int count) {
        for (int i = 0; i < count; ++i) AddSprite("row", {}, grid->Host())->SetHeight(40);
        grid->Reposition();
        view->ResetPosition();
    }
    // Grows when the list moves up towards its later rows.
    float ScrollY() { return view->Host()->LocalPosition().y; }
    Ref<ScrollView> view;
    Ref<Grid> grid;
};

TEST_F(Scrolling, ContentHeightIncludesNewRowsAtOnce) {
    AddRows(3);
    // Three rows are 120 units high and fit into the window's 300.
    EXPECT_FALSE(view->CanScroll());
    EXPECT_EQ(view->ContentBounds().height, 120);
    // Content shorter than the window must lie at its upper edge, not at its lower edge or centre.
    EXPECT_EQ(view->ContentBounds().y + view->ContentBounds().height, view->Layer()->Window().y + 300);
    grid->Host()->Child(0)->Destroy();
    AddRows(20);
    EXPECT_TRUE(view->CanScroll());
    // Three rows, less the destroyed one, plus 20 new ones are 22. No frame has passed, so the
    // bounds must not come from an older measurement.
    EXPECT_EQ(view->ContentBounds().height, 22 * 40);
    view->ScrollToFraction(0, 1);
    // At fraction 1, the lower edges of content and window meet.
    EXPECT_EQ(view->ContentBounds().y, view->Layer()->Window().y);
}

TEST_F(Scrolling, ContentHeightFollowsARowsNewHeightAtOnce) {
    AddRows(3);
    EXPECT_EQ(view->ContentBounds().height, 120);
    grid->Host()->Child(2)->Get<Sprite>()->SetHeight(100);  // moves the last row's lower edge down by 30
    // The row grows by 60 around its centre, but the upper 30 overlap the row above, so only the
    // lower 30 add to the 120.
    EXPECT_EQ(view->ContentBounds().height, 150);
}

TEST_F(Scrolling, CoastsAfterASwipeUntilTouched) {
    AddRows(100);
    Step(3);
    touch.Swipe({568, 280}, {648, 380}, 0.1f);  // real swipes aren't straight
    float releasedY = ScrollY();
    Step(6);
    // The swipe also went 80 units sideways, which a vertical list must ignore.
    EXPECT_EQ(view->Host()->LocalPosition().x, 0);
    EXPECT_GT(ScrollY(), releasedY + 40);  // the touch moved up by 100 units in the same time
    EXPECT_LT(ScrollY(), releasedY + 110);
    touch.Touch({568, 300});
    float stoppedY = ScrollY();
    Step(10);
    // Touching alone must stop the list, without any movement of the touch.
    EXPECT_EQ(ScrollY(), stoppedY);
    touch.Release();
    touch.Touch({568, 280});
    for (int i = 1; i <= 6; ++i) touch.MoveTo({568, 280 + i * 16});
    float draggedY = ScrollY();
    touch.Wait(0.3f);
    touch.Release();
    Step(100);
    EXPECT_LT(ScrollY(), draggedY + 12);  // hardly coasts, because the touch rested before it ended
}

TEST_F(Scrolling, SpringsBackFromBeyondItsBounds) {
    AddRows(20);
    int finishedDrags = 0, stops = 0;
    view->OnDragFinished.Add(&*view, [&] { ++finishedDrags; });
    view->OnStoppedMoving.Add(&*view, [&] { ++stops; });
    float restY = ScrollY();
    // The list is at its start, so a swipe down pulls it beyond its bounds.
    touch.Swipe({568, 380}, {568, 280}, 0.2f);
    EXPECT_LT(ScrollY(), restY - 30);
    EXPECT_GT(ScrollY(), restY - 60);  // beyond its bounds, the list moves about half as far as the touch
    Step(100);
    EXPECT_EQ(ScrollY(), restY);
    // The drag and the spring movement after it must be reported once each, not once per frame.
    EXPECT_EQ(finishedDrags, 1);
    EXPECT_EQ(stops, 1);
    view->ScrollByWheel(-2);
    // One step of the wheel moves the list by 60 units. The 20 rows leave 800 - 300 = 500 units to
    // scroll, so 120 is within the bounds.
    EXPECT_EQ(ScrollY(), restY + 120);
    view->ScrollByWheel(5);
    // Five steps back would be 300 units, but only 120 are left. The wheel must stop at the bound
    // at once, without springing back from beyond it.
    EXPECT_EQ(ScrollY(), restY);
}

TEST_F(Scrolling, SpringsBackEvenWhenATapInterruptsIt) {
    AddRows(20);
    float restY = ScrollY();
    touch.Swipe({568, 380}, {568, 280}, 0.2f);
    // Lets the spring movement begin, so that the touch interrupts it midway.
    Step();
    touch.Touch({568, 300});
    Step(5);
    EXPECT_LT(ScrollY(), restY - 5);  // the touch holds the list
    touch.Release();
    Step(100);
    EXPECT_EQ(ScrollY(), restY);
}

TEST_F(Scrolling, ReturnsWithinItsBoundsWhenHiddenDuringADrag) {
    AddRows(20);
    const float restY = ScrollY();
    touch.Touch({568, 380});
    for (int i = 1; i <= 6; ++i) touch.MoveTo({568, 380 - i * 16});
    EXPECT_LT(ScrollY(), restY - 20);
    // Hides the view while the touch still holds it beyond its bounds, so the release happens
    // while the view is inactive.
    view->Host()->SetActive(false);
    Step(5);
    touch.Release();
    view->Host()->SetActive(true);
    Step(100);
    EXPECT_EQ(ScrollY(), restY);
}

TEST_F(Scrolling, TapDoesNotResumeAnEarlierSpringMovement) {
    AddRows(20);
    const float restY = ScrollY();
    touch.Swipe({568, 380}, {568, 280}, 0.2f);
    Step(100);
    // Moves the list to an allowed place, 200 of the 500 units down. If the finished spring
    // movement kept its old target, releasing the touch would pull the list back to the start.
    view->MoveBy({0, 200});
    touch.Touch({568, 300});
    Step(5);
    touch.Release();
    Step(100);
    EXPECT_EQ(ScrollY(), restY + 200);
}

TEST_F(Scrolling, ContentStaysAtTheTopWhenTheVisibleAreaGrows) {
    auto anchors = view->Host()->Add<Anchors>();
    anchors->top = {rootObject, 1, -20};
    anchors->bottom = {rootObject, 0, 20};
    AddRows(100);  // before the anchors are updated
    // The distance from the upper edge of the content to that of the window, which is 0 if the
    // list is at its top.
    auto gap = [&] {
        Rect content = view->ContentBounds(), window = view->Layer()->Window();
        return window.y + window.height - content.y - content.height;
    };
    Step();
    EXPECT_EQ(view->Layer()->Window().height, 600);
    EXPECT_NEAR(gap(), 0, 0.01f);
    Input::Feed({InputEvent::Kind::Resize, -1, {1024, 768}, {}, {}});
    Step();
    // The interface stays 1136 units wide, so 1024 x 768 pixels make it 768 * 1136 / 1024 = 852
    // units high. The anchors take off 20 at each end.
    EXPECT_EQ(view->Layer()->Window().height, 812);
    EXPECT_NEAR(gap(), 0, 0.01f);
}

TEST_F(Scrolling, AcceptsATouchInTheFrameInWhichAnotherEnds) {
    AddRows(100);
    Step(3);
    // Feeds raw events, because they wait for the next frame. That way the end of this touch and
    // the start of the next fall into the same frame.
    Input::Feed({InputEvent::Kind::Down, 1, {568, 280}, {}, {}});
    Step();
    Input::Feed({InputEvent::Kind::Up, 1, {568, 280}, {}, {}});
    float oldY = ScrollY();
    touch.Touch({568, 280});  // begins in the frame in which the other touch ends
    touch.MoveTo({568, 300});
    touch.MoveTo({568, 340});
    // The first 20 units only turn the touch into a drag. The list follows from there, by 340 -
    // 300 = 40.
    EXPECT_EQ(ScrollY(), oldY + 40);
    touch.Release();
}

TEST_F(Scrolling, IgnoresSwipesWhileDisabled) {
    AddRows(100);
    view->SetEnabled(false);
    Clicked(grid->Host()->Child(5));
    Step();
    float oldY = ScrollY();
    touch.Swipe(PixelOf(grid->Host()->Child(5)), {568, 500}, 0.2f);
    EXPECT_EQ(ScrollY(), oldY);
}

TEST_F(Scrolling, BarShowsAndSetsThePosition) {
    auto bar = Add<Slider>("bar");
    view->SetVerticalBar(bar);
    // The view moves the bar, and this handler lets the bar move the view, so the link works both
    // ways.
    bar->OnChange.Add(&*bar, [&] { view->ScrollToFraction(0, bar->value); });
    AddRows(20);
    Step();
    // The thumb shows which part of the content is visible: 300 of 800 units.
    EXPECT_NEAR(bar->thumbSize, 300.f / 800, 0.001f);
    view->Layer()->SetRegion({-100, -150, 200, 200});  // the window shrinks
    Step();
    EXPECT_NEAR(bar->thumbSize, 200.f / 800, 0.001f);
    view->Layer()->SetRegion({-100, -150, 200, 300});
    Step();
    view->ScrollToFraction(0, 0.5f);
    EXPECT_NEAR(bar->value, 0.5f, 0.001f);
    bar->SetValue(1);
    EXPECT_EQ(view->ContentBounds().y, view->Layer()->Window().y);
}

TEST_F(Scrolling, DoesNotRedrawTheWidgets) {
    AddRows(100);
    // Lets the new rows be painted first, so that the counts below are due to scrolling alone.
    Step(8);
    for (int i = 0; i < 5; ++i) {
        view->MoveBy({0, 7.5f});
        Step();
        EXPECT_EQ(Interface::Stats().widgetsPainted, 0);
        EXPECT_EQ(Interface::Stats().layersRebuilt, 0);
    }
}

TEST_F(Scrolling, CentersThePageAtWhichItStops) {
    view->SetMovement(ScrollView::Movement::Horizontal);
    for (int i = 0; i < 5; ++i) AddSprite("page", {i * 300, 0}, grid->Host());
    // The grid would otherwise stack the pages in its single column.
    grid->SetEnabled(false);
    auto centering = grid->Host()->Add<CenterOnChild>();
    int centerings = 0, finishedMoves = 0;
    centering->OnCenter.Add(&*centering, [&](Ref<Object>) { ++centerings; });
    centering->OnFinished.Add(&*centering, [&] {
        ++finishedMoves;
        // Scrolling is switched off before the second movement below, so this also checks that it
        // is on again by the time the handler runs.
        EXPECT_TRUE(view->isScroll);
    });
    Step(3);  // CenterOnChild first centres the nearest page by itself
    EXPECT_EQ(centering->CenteredObject(), grid->Host()->Child(0));
    EXPECT_EQ(finishedMoves, 1);
    view->SetIsScroll(false);
    // CenteredObject changes with each call, not when the movement ends, so the three calls go on
    // to pages 1, 2 and 3.
    for (int i = 0; i < 3; ++i) centering->CenterOn(grid->Host()->Child(centering->CenteredObject()->Index() + 1));
    EXPECT_EQ(centerings, 4);
    Step(120);
    // Only the last of the three movements ran to its end, so there is one more finish but three
    // more centerings.
    EXPECT_EQ(finishedMoves, 2);
    EXPECT_NEAR(grid->Host()->Child(3)->Position().x, 0, 1e-4f);
    centering->CenterOn(grid->Host()->Child(4));
    Step(5);
    touch.Touch({568, 320});  // stops the view between two pages until the touch ends
    Step(120);
    EXPECT_GT(grid->Host()->Child(4)->Position().x, 0.1f);
    touch.Release();
    Step(120);
    EXPECT_NEAR(grid->Host()->Child(4)->Position().x, 0, 1e-4f);
    centering->CenterOn(grid->Host()->Child(3));
    Step(120);
    // The movements since the last check raised both counts, so they start again from known
    // values.
    finishedMoves = 2, centerings = 4;
    centering->CenterOn(centering->CenteredObject(), AT_ONCE);
    EXPECT_EQ(centerings, 5);
    // Even without a movement, the finish is reported only in the next frame, while the centering
    // is reported at once.
    EXPECT_EQ(finishedMoves, 2);
    Step();
    EXPECT_EQ(finishedMoves, 3);
}

TEST_F(Scrolling, ReusesTenCellsForAHundredRows) {
    grid->SetEnabled(false);
    auto list = Add<RecyclingList>("list", {}, view->Host());
    // Stays inactive until its size, range and handler are set, so that the first filling already
    // reaches the handler.
    list->Host()->SetActive(false);
    list->SetItemSize(40);
    list->SetMaxIndex(99);
    for (int i = 0; i < 10; ++i) AddSprite("cell", {}, list->Host())->SetHeight(40);
    std::map<int, int> fillCounts;
    list->OnFill.Add(&*list, [&](Ref<Object> cell, int number, int index) {
        EXPECT_EQ(cell->Index(), number);
        // Each cell serves every tenth item: item 23 goes into cell 3, at y = -920.
        EXPECT_EQ(index % 10, number);
        EXPECT_EQ(cell->LocalPosition().y, -40.f * index);
        ++fillCounts[index];
    });
    list->Host()->SetActive(true);
    Step();
    view->ResetPosition();
    EXPECT_EQ(view->ContentBounds().height, 4000);
    // Moves 4000 units in all, more than the 3700 needed to reach the last row. Steps of 10 are
    // smaller than a row, so no item is skipped.
    for (int i = 0; i < 400; ++i) {
        view->MoveBy({0, 10});
        Step();
    }
    EXPECT_EQ(fillCounts.size(), 100u);
    // A cell must be filled only when its item changes, not whenever the list moves.
    for (auto& [index, times] : fillCounts) EXPECT_EQ(times, 1) << index;
    EXPECT_EQ(list->Host()->Count(), 10);
}
