// Long lists that reuse a few rows, nested lists, and rows pinned to an edge, with real widgets and simulated touches.
#include <map>

#include "core/flag.h"
#include "game/screens/custom_drag_scroll_view.h"
#include "game/screens/custom_scroll_view.h"
#include "game/screens/ui_object_fixed_using_grid.h"
#include "screen_world.h"
#include "ui/controls.h"
#include "ui/label.h"

namespace {
constexpr CustomUIWrapContent::ResetRows RESET_ROWS = true;

// A clipped window 300 high over rows of 40, so 7.5 rows fit and up to nine can show in part. With
// 11 row objects there are at least two to spare. The objects are reused, and the callback writes
// the entry's index into the label, so the visible texts tell which entries are shown.
class LongList : public ScreenWorld {
public:
    explicit LongList(const std::string& fields = "itemSize=40", int rows = 11) {
        std::string text = R"(
- panel
  - view
    DrawLayer depth=1 clips=true region=(-200, -300, 400, 300)
    CustomScrollView verticalBar=/bar targetWrapContent=list
    - list
      CustomUIWrapContent )" +
                           fields;
        // Each piece begins with a line break because the text before it ends without one. The
        // indentation places the rows below the list and the bar beside the view.
        for (int i = 0; i < rows; ++i)
            text +=
                "\n      - row\n        Label width=200 height=40 pivot=Top\n        - mark position=(-80, -20, 0)\n"
                "          Sprite sprite=IconTick width=30 height=30";
        text +=
            "\n  - bar\n    Slider background=track thumb=thumb\n    - track\n      Widget width=8 height=300"
            "\n    - thumb\n      Widget width=8 height=80\n";
        const auto layout = ReadTemplate("list", text);
        // Problems in the template are reported here; otherwise they would show up as puzzling row
        // texts later.
        for (const Finding& finding : layout->findings) ADD_FAILURE() << finding.text;
        panel = layout->root->Copy(Root());
        list = panel->Below<CustomUIWrapContent>();
        view = panel->Below<CustomScrollView>();
        list->onInitializeItem = {nullptr, [this](Ref<Object> row, int, int index) {
                                      row->Get<Label>()->SetText(std::to_string(index));
                                      ++fillCounts[index];
                                  }};
    }

    // Returns the visible rows from the top. "?" marks a gap.
    std::string VisibleTexts() {
        // The y axis points up, so sorting by descending y puts the top row first.
        std::map<float, std::string, std::greater<>> rows;
        const Rect window = view->Layer()->Window();
        for (const Ref<Label>& label : list->Host()->AllBelow<Label>(ONLY_SHOWN)) {
            const Rect box = WidgetBounds(label->Host(), view->Host());
            // The margin of 1 leaves out rows that merely touch the window's edge, such as row 8
            // when row 0.5 is at the top.
            if (box.y + box.height > window.y + 1 && box.y < window.y + window.height - 1) rows[box.y] = label->text;
        }
        std::string visibleTexts;
        float rowBottom = window.y + window.height;
        for (const auto& [y, text] : rows) {
            // y is a row's lower edge and y + 40 its upper one, so this works for rows 40 high. A
            // gap is reported when the upper edge lies more than 1 below the previous row.
            if (y + 40 < rowBottom - 1) visibleTexts += "? ";
            visibleTexts += text + " ";
            rowBottom = y;
        }
        // Five rows end 200 below the window's top and leave 100 empty, hence "0 1 2 3 4 ?".
        // Without rows, rowBottom is still the window's top and the result is "?".
        return rowBottom > window.y + 1 ? visibleTexts + "?" : visibleTexts;
    }
    // The window reaches from y = -300 to 0, so its centre lies 150 below the point (568, 320)
    // that the nested lists touch.
    Vector2 WindowCenter() const { return {568, 170}; }  // in pixels

    Ref<Object> panel;
    Ref<CustomUIWrapContent> list;
    Ref<CustomScrollView> view;
    // Counts the fillings by entry index. The map is sorted, so its last key is the highest entry
    // filled so far.
    std::map<int, int> fillCounts;
};
}  // namespace

TEST(WrapContent, FillsEachOfAThousandRowsOnce) {
    LongList world;
    world.list->ResetContents(1000);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 5 6 7 ");
    EXPECT_EQ(world.list->Host()->Count(), 11);
    world.touch.Wait(0.2f);
    const Ref<Slider> scrollBar = world.view->verticalBar;
    EXPECT_EQ(scrollBar->value, 0);
    EXPECT_NEAR(scrollBar->thumbSize, 300 / 40000.f, 1e-4f);
    // Steps of 25 are shorter than a row, so the list can pass on its rows one at a time. The loop
    // stops at 39675, where 39675 / 40 = 991.9: row 991 still shows 5 units, and row 999 is partly
    // visible at the bottom.
    while (world.view->Host()->LocalPosition().y < 1000 * 40 - 300 - 25) {
        world.view->MoveBy({0, 25});
        ASSERT_EQ(world.VisibleTexts().find('?'), std::string::npos) << world.VisibleTexts();
    }
    EXPECT_EQ(world.VisibleTexts(), "991 992 993 994 995 996 997 998 999 ");
    EXPECT_GT(scrollBar->value, 0.999f);
    EXPECT_EQ(world.fillCounts.size(), 1000u);
    // An entry filled twice would mean that rows are rebuilt without need while scrolling.
    for (const auto& [index, times] : world.fillCounts) ASSERT_EQ(times, 1) << index;
    EXPECT_EQ(world.list->Host()->Count(), 11);
}

TEST(WrapContent, FollowsATouchAndSpringsBackAtItsEnd) {
    LongList world;
    world.list->ResetContents(1000);
    world.Step();
    world.touch.Swipe(world.WindowCenter(), world.WindowCenter() + Vector2(0, 140), 0.1f);
    for (int i = 0; i < 300; ++i) {
        world.Step();
        ASSERT_EQ(world.VisibleTexts().find('?'), std::string::npos) << world.VisibleTexts();
    }
    // The swipe itself moves the list by 140 / 40 = 3.5 rows. Eleven row objects that still cover
    // row 3 reach row 13 at most, so a higher entry proves that the list moved on after the
    // release.
    EXPECT_GT(world.fillCounts.rbegin()->first, 13) << "the list must coast after a swipe";
    world.list->ResetContents(1000);
    world.touch.Touch(world.WindowCenter());
    // Pulls the first row 19 * 6 = 114 pixels below the window's top. The finger stays down, so
    // the gap remains until Release lets the list spring back.
    for (int i = 1; i < 20; ++i) world.touch.MoveTo(world.WindowCenter() - Vector2(0, 6 * i));
    EXPECT_EQ(world.VisibleTexts()[0], '?') << "a drag must stretch the list beyond its end";
    world.touch.Release();
    world.touch.Wait(2);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 5 6 7 ");
}

TEST(WrapContent, ShowsTheRightRowsAfterAJumpOfAnyLength) {
    LongList world;
    world.list->ResetContents(1000);
    // A jump of 28000 is far longer than the 440 that the row objects cover, so their entries must
    // follow from the new position, not from moving rows one by one.
    world.view->MoveBy({0, 40 * 700});
    EXPECT_EQ(world.VisibleTexts(), "700 701 702 703 704 705 706 707 ");
    world.list->ResetContents(1000);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 5 6 7 ");
    world.list->MoveToCenter(500, 1000);
    EXPECT_NE(world.VisibleTexts().find(" 500 "), std::string::npos) << world.VisibleTexts();
    world.list->ResetContents(1000);
    world.list->MoveToCenter(3, 1000);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 5 6 7 ") << "the list must not move, since the entry is already visible";
    // The last entry can't be centered without a gap below it. The list must settle at its end,
    // 40000 - 300 = 39700, which is row 992.5.
    world.list->MoveToCenter(999, 1000);
    world.touch.Wait(2);
    EXPECT_EQ(world.VisibleTexts(), "992 993 994 995 996 997 998 999 ");
    EXPECT_EQ(Read(world.list->SetCenter(1000, 600, RESET_ROWS)), "600");
    EXPECT_NE(world.VisibleTexts().find("600 "), std::string::npos) << world.VisibleTexts();
}

// ResetContents goes back to the first entry, whereas RefreshContents keeps the position as far as
// the new length allows. With 24 entries the end is at 960 - 300 = 660, or row 16.5, so the list
// moves up from row 20. Lists shorter than the window begin at the top and leave a gap below.
TEST(WrapContent, KeepsItsPositionWhenTheNumberOfRowsChanges) {
    LongList world;
    world.list->ResetContents(30);
    world.view->MoveBy({0, 800});
    EXPECT_EQ(world.VisibleTexts(), "20 21 22 23 24 25 26 27 ");
    world.list->RefreshContents(1000);
    EXPECT_EQ(world.VisibleTexts(), "20 21 22 23 24 25 26 27 ");
    world.list->RefreshContents(24);
    EXPECT_EQ(world.VisibleTexts(), "16 17 18 19 20 21 22 23 ");
    world.list->RefreshContents(5);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 ?");
    world.list->RefreshContents(0);
    EXPECT_EQ(world.VisibleTexts(), "?");
    EXPECT_FALSE(world.view->staysInBounds);
    world.list->RefreshContents(9);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 5 6 7 ");
    EXPECT_EQ(Read(world.list->GetCenterItem()), "4");

    world.list->SetCenter(1000, 600, RESET_ROWS);
    const std::string oldTexts = world.VisibleTexts();
    world.list->RefreshContents(900);
    EXPECT_EQ(world.VisibleTexts(), oldTexts);
    // Entry 600 no longer exists, so the list moves to its new end: 20000 - 300 = 19700, or row
    // 492.5.
    world.list->RefreshContents(500);
    EXPECT_EQ(world.VisibleTexts(), "492 493 494 495 496 497 498 499 ");
    world.list->RefreshContents(3);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 ?");
    world.list->RefreshContents(1000);
    EXPECT_EQ(world.VisibleTexts(), "0 1 2 3 4 5 6 7 ");
    world.list->ResetContents(0);
    // Without entries there is no row to return, so both calls give an empty reference.
    EXPECT_FALSE(world.list->SetCenter(0, 0, RESET_ROWS));
    EXPECT_FALSE(world.list->GetCenterItem());
}

// The callback gets the running index, not one wrapped to the five entries: 80 units above the
// start show -2, and 400 further down show 8. Code that fills an endless list has to wrap the
// index itself.
TEST(WrapContent, CanScrollEndlessly) {
    LongList loopingList("itemSize=40 IsLoop=true");
    loopingList.list->ResetContents(5);
    loopingList.view->MoveBy({0, -80});
    EXPECT_EQ(loopingList.VisibleTexts(), "-2 -1 0 1 2 3 4 5 ");
    loopingList.view->MoveBy({0, 400});
    EXPECT_EQ(loopingList.VisibleTexts(), "8 9 10 11 12 13 14 15 ");
}

TEST(WrapContent, SupportsColumns) {
    LongList grid("itemSize=100 columnLimit=3 otherItemSize=130", 15);
    const auto cellTexts = [&] {  // sorted by position
        // The key is the negated y, then x, so the cells are read line by line and from left to
        // right. Clipping isn't considered here: shown cells outside the window are listed too.
        std::map<std::pair<int, int>, std::string> textsByPosition;
        for (const Ref<Label>& label : grid.list->Host()->AllBelow<Label>(ONLY_SHOWN)) {
            const Vector3 place = label->Host()->LocalPosition();
            textsByPosition[{int(-place.y), int(place.x)}] = label->text;
        }
        std::string visibleTexts;
        for (const auto& [place, text] : textsByPosition) visibleTexts += text + " ";
        return visibleTexts;
    };
    grid.list->ResetContents(10);
    EXPECT_EQ(cellTexts(), "0 1 2 3 4 5 6 7 8 9 ");
    // Three columns 130 apart are centered around 0, so they lie at -130, 0 and 130.
    EXPECT_EQ(grid.list->Host()->Child(0)->LocalPosition().x, -130);
    const auto barThumbSize = [&] { return grid.view->verticalBar->thumbSize; };
    // Ten entries need four lines, the last with one cell, so the content is 400 high. Nine fill
    // three lines, exactly the window's 300, and the thumb covers the whole bar.
    EXPECT_NEAR(barThumbSize(), 300 / 400.f, 1e-4f) << "the bar must show the size of four lines";
    grid.list->ResetContents(9);
    EXPECT_EQ(barThumbSize(), 1);
    grid.list->ResetContents(1000);
    grid.view->MoveBy({0, 20000});
    EXPECT_NE(cellTexts().find("600 601 602 603"), std::string::npos) << cellTexts();
    grid.list->RefreshContents(101);
    EXPECT_NE(cellTexts().find("93 94 95 96 97 98 99 100 "), std::string::npos) << cellTexts();
    grid.list->RefreshContents(4);
    EXPECT_EQ(cellTexts(), "0 1 2 3 ");
    grid.list->RefreshContents(1000);
    EXPECT_TRUE(cellTexts().starts_with("0 1 2 3 4 5 6 7 8 ")) << cellTexts();
}

TEST(WrapContent, SupportsHorizontalLists) {
    // The backward list starts at the window's right edge and grows to the left, so the signs of
    // the movement and the order of the cards are reversed.
    for (const bool isBackward : {false, true}) {
        ScreenWorld world;
        const std::string pivot = isBackward ? "Right" : "Left";
        std::string text = R"(
- view
  DrawLayer depth=1 clips=true region=(-200, -50, 400, 100)
  ScrollView movement=Horizontal pivot=)" +
                           pivot + "\n  - list position=(" + (isBackward ? "200" : "-200") +
                           ", 0, 0)\n    CustomUIWrapContent itemSize=100";
        for (int i = 0; i < 7; ++i)
            text += "\n    - card position=(" + std::to_string(i) +
                    ", 0, 0)\n      Widget width=100 height=100 pivot=" + pivot;
        const auto layout = ReadTemplate("cards", text + "\n");
        for (const Finding& finding : layout->findings) ADD_FAILURE() << finding.text;
        const Ref<Object> object = layout->root->Copy(world.Root());
        const Ref<ScrollView> view = object->Get<ScrollView>();
        const Ref<CustomUIWrapContent> list = object->Below<CustomUIWrapContent>();
        list->ResetContents(1000);
        world.Step();
        const auto visibleCards = [&] {
            std::map<float, std::string> cards;
            const Rect window = view->Layer()->Window();
            for (Object* card : list->Host()->Children()) {
                const Rect box = WidgetBounds(card, view->Host());
                // No callback is set here. The cards are told apart by their object names, which
                // the list sets to the entry's index.
                if (box.x + box.width > window.x + 1 && box.x < window.x + window.width - 1) cards[box.x] = card->name;
            }
            std::string texts;
            for (const auto& [x, name] : cards) texts += name + " ";
            return texts;
        };
        EXPECT_EQ(visibleCards(), isBackward ? "3 2 1 0 " : "0 1 2 3 ");
        view->MoveBy({isBackward ? 50000 : -50000, 0});
        EXPECT_EQ(visibleCards(), isBackward ? "503 502 501 500 " : "500 501 502 503 ");
        list->RefreshContents(400);
        EXPECT_EQ(visibleCards(), isBackward ? "399 398 397 396 " : "396 397 398 399 ");
    }
}

// -- drags

namespace {
// Cards that scroll horizontally, on a page that scrolls vertically.
class NestedLists : public ScreenWorld {
public:
    NestedLists() {
        const auto layout = ReadTemplate("nested", R"(
- page
  DrawLayer depth=1 clips=true region=(-300, -200, 600, 400)
  ScrollView
  - tall position=(0, -300, 0)
    Widget width=600 height=1000
  - cards
    DrawLayer depth=2 clips=true region=(-300, -100, 600, 200)
    ScrollView movement=Horizontal pivot=Left
    - wide position=(700, 0, 0)
      Widget width=2000 height=200
      CustomHVDragScrollView scrollView=/page scrollViewH=/page/cards
)");
        for (const Finding& finding : layout->findings) ADD_FAILURE() << finding.text;
        page = layout->root->Copy(Root())->Get<ScrollView>();
        cards = page->Host()->Find("cards")->Get<ScrollView>();
        Step();
    }
    // Starts in the middle of the cards and applies the steps one after another. The finger stays
    // down, so callers can check the offsets during the drag and must call Release themselves.
    void DragBy(std::vector<Vector2> steps) {
        Vector2 at(568, 320);
        touch.Touch(at);
        for (const Vector2& step : steps) touch.MoveTo(at += step);
    }
    Vector2 ScrollOffsets() { return {cards->Host()->LocalPosition().x, page->Host()->LocalPosition().y}; }
    Ref<ScrollView> page, cards;
};
}  // namespace

TEST(NestedDrag, ScrollsInTheDirectionOfTheFirstMovement) {
    NestedLists world;
    // The first step is clearly horizontal and settles the direction for the whole drag. The 60
    // units upwards in the last step must therefore not move the page.
    world.DragBy({{-20, 5}, {-30, 0}, {-30, 60}});
    EXPECT_LT(world.ScrollOffsets().x, -50);
    EXPECT_EQ(world.ScrollOffsets().y, 0);
    world.touch.Release();
    // The cards may still be coasting after the release, so their offset is read after a pause.
    world.touch.Wait(3);
    const float x = world.ScrollOffsets().x;
    world.DragBy({{15, 15}, {15, 15}, {0, 40}, {-60, 40}});  // a diagonal start doesn't decide the direction
    EXPECT_EQ(world.ScrollOffsets().x, x);
    EXPECT_GT(world.ScrollOffsets().y, 20);
    world.touch.Release();
    world.touch.Wait(3);
    const float y = world.ScrollOffsets().y;
    world.page->SetIsScroll(false);
    world.DragBy({{-20, 5}, {-30, 0}, {-30, 60}});
    EXPECT_EQ(world.ScrollOffsets(), Vector2(x, y)) << "neither list must move while the page is blocked";
    world.touch.Release();
}

TEST(NestedDrag, CentersAPageOnRelease) {
    ScreenWorld world;
    const auto layout = ReadTemplate("pages", R"(
- view
  DrawLayer depth=1 clips=true region=(-150, -100, 300, 200)
  ScrollView movement=Horizontal pivot=Left
  - pages
    CenterOnChild
    - a
      Widget width=300
      CustomDragScrollView isOnlyCheckDrag=true centerChild=/view/pages
    - b position=(300, 0, 0)
      Widget width=300
)");
    Ref<ScrollView> view = layout->root->Copy(world.Root())->Get<ScrollView>();
    world.Step();
    // The pages move 190 to the left, more than half of their width of 300. Page b is then 110
    // from the centre and page a 190, so b is nearer and must be centered, which puts the view at
    // exactly -300.
    world.touch.Swipe({660, 320}, {470, 320}, 0.3f);
    world.touch.Wait(2);
    EXPECT_EQ(view->Host()->Below<CenterOnChild>()->CenteredObject()->name, "b");
    EXPECT_EQ(view->Host()->LocalPosition().x, -300);
}

// -- pinned rows

TEST(PinnedRow, ReportsOnWhichSideItLeavesTheList) {
    ScreenWorld world;
    const auto layout = ReadTemplate("ranking", R"(
- ranking
  UIObjectFixedTopDownUsingGrid scrollview=view grid=view/grid transTopContent=top transBottomContent=bottom
  - top position=(0, 100, 0)
  - bottom position=(0, -100, 0)
  - view
    DrawLayer depth=1 clips=true region=(-100, -150, 200, 300)
    ScrollView
    - grid position=(0, 120, 0)
      Grid cellHeight=60 cellsPerLine=1
)");
    Ref<Object> ranking = layout->root->Copy(world.Root());
    Ref<UIObjectFixedTopDownUsingGrid> rowPinner = ranking->Get<UIObjectFixedTopDownUsingGrid>();
    Ref<Object> ownRow;
    for (int i = 0; i < 1000; ++i) {
        Ref<Object> row = Object::Create(std::to_string(i), rowPinner->grid->Host());
        row->Add<Label>()->SetText("row " + row->name);
        // Row 5 is centered at 120 - 5 * 60 = -180, so its upper edge touches the window's lower
        // one at -150. It starts just out of sight.
        if (i == 5) ownRow = row;
    }
    rowPinner->grid->Reposition();
    std::string positions;
    const UIObjectFixedUsingGrid::EdgeCallback callback(nullptr, [&](bool isAbove, bool isBelow) {
        const char* position = isAbove ? "above " : isBelow ? "below " : "seen ";
        // Records changes only, so repeated reports of the same side don't lengthen the text.
        if (!positions.ends_with(position)) positions += position;
    });
    // Five rows of 60 fill the window of 300 exactly. Such a list needs no pinning: Init reports
    // the row as seen and attaches no drag handler.
    EXPECT_FALSE(rowPinner->IsScrollable(5));
    rowPinner->Init(5, ownRow, callback);
    EXPECT_EQ(positions, "seen ");
    EXPECT_FALSE(rowPinner->scrollview->OnDragStarted);
    rowPinner->Init(1000, ownRow, callback);
    world.Step();
    world.touch.Touch({568, 200});
    // Small steps let the row pass through the window instead of jumping over it. In total it
    // moves 39 * 12 = 468, from -180 to 288, well above the upper edge at 150.
    for (int i = 1; i < 40; ++i) world.touch.MoveTo({568, 200 + 12 * i});
    EXPECT_EQ(positions, "seen below seen above ");
    world.touch.Release();
    world.touch.Wait(5);
    // Clear must report the row as seen once more, so that a pinned copy doesn't stay on the
    // screen.
    rowPinner->Clear();
    EXPECT_EQ(positions, "seen below seen above seen ");
}
