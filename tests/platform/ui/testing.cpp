// The functions with which tests touch and read the screen.
#include <string>

#include "interface_world.h"
#include "ui/overlay.h"

// Checks the helpers with which other tests find, read and tap widgets, and that missing widgets
// do no harm. FIELDS makes the fields of Shop known by name, so FindByField can follow a path such
// as "rows.1.button" and a layout can fill them. What it finds goes on to Read or to a simulated
// tap. Describe instead lists what is visible below an object.
class Shop : public Component {
public:
    struct Row {
        Ref<Object> button;
        FIELDS(button)
    };
    Maybe<Label> labelGold;
    Maybe<Sprite> spriteGrade;
    std::vector<Row> rows;
    Ref<Object> btnClose;
    FIELDS(labelGold, spriteGrade, rows, btnClose)
};
COMPONENT(Shop, Component)

class ScreenReading : public InterfaceWorld {};

TEST_F(ScreenReading, FindsWidgetsByFieldNames) {
    auto shop = Add<Shop>("Shop");
    shop->labelGold = AddLabel("gold", "[ffc531]1,200[-]", shop->Host());
    // Row 0 has no button, and the button of row 1 shows that paths count from 0.
    shop->rows = {{}, {AddSprite("b", {}, shop->Host())->Host()}};
    EXPECT_EQ(Read(FindByField(shop, "labelGold")), "1,200");
    EXPECT_EQ(FindByField(shop, "rows.1.button"), shop->rows[1].button);
    EXPECT_EQ(Read(FindByField(shop, "rows.1.button")), "icon");
    EXPECT_FALSE(FindByField(shop, "btnClose"));
    // An index beyond the last row gives an empty reference, like an empty field, and Tap answers
    // false to it.
    EXPECT_FALSE(FindByField(shop, "rows.7.button"));
    EXPECT_FALSE(touch.Tap(FindByField(shop, "btnClose")));
}

TEST_F(ScreenReading, DescribesOnlyVisibleWidgets) {
    AddLabel("title", "Hello")->SetTint({1, 0, 0, 0.5f});
    AddSprite("hidden")->Host()->SetActive(false);
    AddSprite("clear")->SetAlpha(0);
    AddSprite("outside", {2000, 0});
    auto list = Add<DrawLayer>("list");
    list->SetClips(true);
    AddSprite("in", {}, list->Host());
    AddSprite("out", {0, 200}, list->Host());
    // Inactive, transparent, off-screen and clipped widgets are left out. The alpha of 0.5 is
    // 127.5 of 255, rounded up to 128 and written as 80.
    EXPECT_EQ(Describe(rootObject), "title Label \"Hello\" #FF000080\nlist/in Sprite \"icon\" #FFFFFFFF\n");
    std::string oldText = Describe(rootObject);
    Step(100);
    EXPECT_EQ(Describe(rootObject), oldText);
}

TEST_F(ScreenReading, WorksWithLayoutsThatLackWidgets) {
    auto layout = ReadTemplate("Shop", R"(
- Shop active=false
  DrawLayer depth=11
  Shop
  - window
    - labelGold
      Label term="Play" size=20
    - rows0
      - button
        Sprite sprite=icon
        TouchArea key=Space OnClick={target=/window, call=Nothing}
)");
    // The copy fills the fields of Shop from objects with matching names, where "rows0" becomes
    // the first row.
    Ref<Shop> shop = layout->root->Copy(rootObject)->Get<Shop>();
    shop->Host()->SetActive(true);
    // The layout has no object for this field, so the call must do nothing.
    shop->spriteGrade->SetSprite("IconLevel3");
    EXPECT_EQ(Read(FindByField(shop, "labelGold")), "Play");
    EXPECT_TRUE(touch.Tap(FindByField(shop, "rows.0.button")));
}

TEST_F(ScreenReading, TapsOnOverlayButtonsDoNotReachWidgets) {
    auto button = AddSprite("button")->Host();
    int clicks = 0, overlayTaps = 0;
    Clicked(button).Add(&*button, [&](Ref<Object>) { ++clicks; });
    // Has its centre at (568, 320), the middle of the screen, and so covers the button.
    Rect overlayButton{518, 290, 100, 60};
    world.OnEffects.Add(nullptr, [&](float) { overlayTaps += Overlay::Button(overlayButton, "Win"); });
    // The overlay button exists only once a frame has drawn it, so a frame must run before the
    // tap, and again after the rectangle moves.
    Step();
    EXPECT_FALSE(touch.Tap(button));
    EXPECT_EQ(overlayTaps, 1);
    EXPECT_EQ(clicks, 0);
    overlayButton.x = 900;
    Step();
    EXPECT_TRUE(touch.Tap(button));
    EXPECT_EQ(clicks, 1);
    // The handler has no owner that would end it, and it refers to local variables, so it must be
    // removed before they go out of scope.
    world.OnEffects.Clear();
}

TEST_F(ScreenReading, CallsToMissingWidgetsDoNothing) {  // so screens needn't check which exist
    Maybe<Label> label;
    label->SetTerm("Level", 3);
    label->SetFit(Fit::Grow);
    EXPECT_EQ(label->LinkAt({}), "");
    Maybe<Sprite>()->TakeNativeSize();
    EXPECT_EQ(Maybe<Sprite>()->DrawnAlpha(), 1);
    Maybe<Picture>()->OwnMaterial();
    Maybe<Slider>()->SetValue(0.5f);
    Maybe<Toggle>()->SetOn(true);
    Maybe<Button>()->SetLook(Button::Look::Disabled);
    Maybe<TextInput>()->SetText("x");
    Maybe<TextInput>()->SetFocus(true);
    Maybe<TextList>()->Add("x");
    Maybe<Grid>()->Reposition();
    Maybe<Anchors>()->Update();
    Maybe<ScrollView> view;
    view->ResetPosition();
    view->MoveTo({1, 1});
    view->Press(true);
    view->Drag();
    view->ScrollToFraction(0, 1);
    view->ScrollByWheel(1);
    EXPECT_FALSE(view->CanScroll());
    Maybe<CenterOnChild>()->CenterOn(rootObject);
    Maybe<CenterOnChild>()->Recenter();
    Maybe<RecyclingList>()->Refill();
    Maybe<DrawLayer>()->SetRegion({0, 0, 5, 5});
    // A missing layer answers with the whole screen, whose left edge is at -1136 / 2 = -568. The
    // region set just before must leave no trace in it.
    EXPECT_EQ(Maybe<DrawLayer>()->Corners()[0].x, -568);
    Maybe<Stage>()->SetPicture({});
    Step();
}
