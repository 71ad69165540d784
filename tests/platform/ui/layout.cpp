// The root's size, anchors, grids, tweens and springs.
#include <stdexcept>

#include "interface_world.h"
#include "ui/fit_width.h"

// Widgets are placed by the root's size, by anchors, grids and sliders, or moved over time by
// tweens and springs, and the resulting positions and widths are compared with worked-out numbers.
// Anchors and grids do their work during `Step()`, or at once when `Update()` or `Reposition()` is
// called, and several tests depend on that difference. Positions are those of a widget's center,
// and sprites are 100 wide unless a test sets another width, which is where the 50 in many
// expected values comes from.
class InterfaceLayout : public InterfaceWorld {};

TEST_F(InterfaceLayout, ShowsTheWholeDesignAtEveryAspectRatio) {
    struct Case {
        int width, height;
        Vector2 visibleSize;
    };
    auto edge = AddSprite("edge");
    auto anchors = edge->Host()->Add<Anchors>();
    anchors->right = {rootObject, 1, -10};
    // The design of 1136 x 640 must fit entirely, and the longer side shows more. At 2160 x 1080
    // the height decides: 1080 / 640 = 1.6875, and 2160 / 1.6875 = 1280. At 1024 x 768 the width
    // decides: 768 * 1136 / 1024 = 852.
    for (Case screen : {Case{1136, 640, {1136, 640}}, {2160, 1080, {1280, 640}}, {1024, 768, {1136, 852}}}) {
        Input::Feed({InputEvent::Kind::Resize, -1, Vector2(screen.width, screen.height), {}, {}});
        Step();
        EXPECT_NEAR(length(root->VisibleSize() - screen.visibleSize), 0, 0.1f);
        // The upper edge of the screen is at y = 1 in the interface's world at every size.
        EXPECT_NEAR(root->ToInterface({0, screen.height}).y, 1, 1e-5f);
        EXPECT_NEAR(length(root->ToPixel(root->ToInterface({123, 45})) - Vector2(123, 45)), 0, 0.01f);
        // Half the visible width, less the offset of 10 and half the sprite's width: 568 - 60 =
        // 508 on the first screen.
        EXPECT_NEAR(edge->Host()->LocalPosition().x, screen.visibleSize.x / 2 - 60, 0.1f);
        EXPECT_NEAR(rootObject->ToWorld({0, screen.visibleSize.y / 2, 0}).y, 1, 1e-5f);
    }
}

TEST_F(InterfaceLayout, FitWidthShrinksWideScreensTogetherWithTheirAnchors) {
    const Ref<DrawLayer> screen = Add<DrawLayer>("screen");
    screen->Host()->Add<FitWidth>();
    const Ref<Sprite> corner = AddSprite("corner");
    corner->Host()->SetParent(screen->Host(), Keep::Local);
    const auto anchors = corner->Host()->Add<Anchors>();
    // The anchors refer to the layer and not to the root, so they must use the layer's width after
    // `FitWidth` has scaled it.
    anchors->right = {screen->Host(), 1, 0};
    anchors->top = {screen->Host(), 1, 0};
    const auto placeAt = [&](int width, int height) {
        Screen::Set(width, height);
        // With the root as large as the screen, one unit is one pixel, and all shrinking comes
        // from `FitWidth`.
        root->SetWidth(width);
        root->SetHeight(height);
        Step();
        const Vector3 center = corner->Host()->ToWorld({0, 0, 0});
        return Vector2(width, height) - root->ToPixel(center);  // distance from the screen's corner
    };
    const Vector2 size(corner->width, corner->height), full = placeAt(1136, 640), shrunk = placeAt(640, 1136);
    EXPECT_NEAR(length(full - size / 2.f), 0, 0.5f);
    // On a screen 640 wide everything shrinks by 640 / 1136, about 0.56, so the sprite's center is
    // about 28 pixels from the right edge instead of 50.
    EXPECT_NEAR(length(shrunk - size / 2.f * (640 / 1136.f)), 0, 0.5f);
}

TEST_F(InterfaceLayout, DisabledAnchorsMoveOnlyWhenUpdateIsCalled) {
    auto edge = AddSprite("edge"), neighbour = AddSprite("beside");
    auto anchors = edge->Host()->Add<Anchors>(), follower = neighbour->Host()->Add<Anchors>();
    anchors->SetEnabled(false);
    anchors->right = {rootObject, 1, -10};
    // Even a reported change must not move an object whose anchors are disabled.
    anchors->Changed();
    follower->left = {edge->Host(), 1, 0};
    Step();
    Screen::Set(2160, 1080);
    Step();
    EXPECT_EQ(edge->Host()->LocalPosition().x, 0);
    // The neighbour's own anchors are enabled and still follow the unmoved sprite: its right edge
    // is at 50, plus half a width.
    EXPECT_EQ(neighbour->Host()->LocalPosition().x, 100);
    anchors->Update();
    EXPECT_NEAR(edge->Host()->LocalPosition().x, 640 - 60, 0.1f);
}

TEST_F(InterfaceLayout, AnchorsStretchWidgetsAndMayFormACycle) {
    auto outerSprite = AddSprite("frame", {100, 0}), innerSprite = AddSprite("inner"), otherSprite = AddSprite("other");
    outerSprite->SetWidth(300);
    auto a = innerSprite->Host()->Add<Anchors>(), b = otherSprite->Host()->Add<Anchors>();
    // The frame reaches from -50 to 250. With 20 taken off at both ends, -30 to 230 remains, which
    // is 260 wide with its center at 100.
    a->left = {outerSprite->Host(), 0, 20};
    a->right = {outerSprite->Host(), 1, -20};
    b->left = {innerSprite->Host(), 1, 5};
    b->Update();  // first updates `innerSprite`, to which it is anchored
    EXPECT_EQ(innerSprite->width, 260);
    EXPECT_EQ(innerSprite->Host()->LocalPosition().x, 100);
    EXPECT_EQ(otherSprite->Host()->LocalPosition().x, 230 + 5 + 50);
    // Now each of the two sprites is anchored to the other. There is no correct position to
    // expect; the update and the frame merely have to come to an end.
    a->left.target = otherSprite->Host();
    a->Update();
    Step();
}

class FaultySprite : public Sprite {
public:
    bool isFaulty = false;
    // Setting a new width leads here, so the exception is thrown in the middle of an anchor
    // update.
    void Changed() override {
        if (isFaulty) throw std::runtime_error("A widget can't be drawn");
        Sprite::Changed();
    }
};
COMPONENT(FaultySprite, Sprite)

TEST_F(InterfaceLayout, AnchorsWorkAgainAfterAWidgetHasFailed) {
    auto frame = AddSprite("frame");
    auto sprite = Add<FaultySprite>("faulty");
    auto anchors = sprite->Host()->Add<Anchors>();
    anchors->left = {frame->Host(), 0, 10};
    anchors->right = {frame->Host(), 1, -10};
    sprite->isFaulty = true;
    EXPECT_THROW(anchors->Update(), std::runtime_error);
    sprite->isFaulty = false;
    // The other offset gives a width that only a complete new update can produce: from -40 to 30
    // is 70, where the first offset would have given 80.
    anchors->right.offset = -20;
    anchors->Update();
    EXPECT_EQ(sprite->width, 70);
}

TEST_F(InterfaceLayout, SliderGrowsWithItsAnchoredBackground) {
    auto gauge = Add<Slider>("gauge");
    auto background = AddSprite("back", {}, gauge->Host()), foreground = AddSprite("front", {}, gauge->Host());
    background->SetHeight(20);
    gauge->SetBackground(background);
    gauge->SetForeground(foreground);
    gauge->SetValue(0.5f);
    EXPECT_EQ(foreground->width, 50);
    auto anchors = background->Host()->Add<Anchors>();
    anchors->left = {rootObject, 0, 68};
    anchors->right = {rootObject, 1, -68};
    Step();
    // The background grows to 1136 - 2 * 68 = 1000 during the frame, and the slider must fill half
    // of it without a new call of `SetValue`.
    EXPECT_EQ(foreground->width, 500);
}

TEST_F(InterfaceLayout, GridPlacesOnlyActiveChildren) {
    auto grid = Add<Grid>("grid");
    grid->SetCellWidth(50);
    grid->SetCellHeight(30);
    grid->SetCellsPerLine(2);
    auto hiddenCell = AddSprite("template", {}, grid->Host());
    hiddenCell->Host()->SetActive(false);
    for (int i = 0; i < 3; ++i) AddSprite("old", {}, grid->Host());
    // Goes backwards and stops before index 0, the hidden template, so a removal can't shift the
    // children still to come. Destroyed children must leave no gap in the grid, even in the same
    // frame.
    for (int i = 3; i > 0; --i) grid->Host()->Child(i)->Destroy();
    for (const char* name : {"002", "000", "001"}) AddSprite(name, {}, grid->Host());
    grid->SetSortedByName(true);
    grid->Reposition();
    EXPECT_EQ(grid->Host()->Find("000")->LocalPosition(), Vector3(0, 0, 0));
    EXPECT_EQ(grid->Host()->Find("001")->LocalPosition(), Vector3(50, 0, 0));
    // With two cells per line, the third name by order starts the second line, one cell height
    // lower.
    EXPECT_EQ(grid->Host()->Find("002")->LocalPosition(), Vector3(0, -30, 0));
    grid->SetPivot(Pivot::Center);
    grid->Reposition();
    // The cells' places span 50 to the right and 30 down, so centering moves each by half of that,
    // -25 and +15.
    EXPECT_EQ(grid->Host()->Find("000")->LocalPosition(), Vector3(-25, 15, 0));
    EXPECT_TRUE(grid->IsEnabled());  // the next frame's layout disables the grid
    Step();
    EXPECT_FALSE(grid->IsEnabled());
}

TEST_F(InterfaceLayout, GridFitsItsContents) {
    auto grid = Add<Grid>("grid");
    grid->SetCellsPerLine(1);
    grid->SetPadding({0, 10});
    auto a = AddSprite("a", {}, grid->Host()), b = AddSprite("b", {}, grid->Host());
    a->SetHeight(60);
    b->SetHeight(20);
    grid->Reposition();
    EXPECT_EQ(a->Host()->LocalPosition(), Vector3(50, -30, 0));
    // Without a cell size, each row is as high as its content: 60 for the first, then a padding of
    // 10, then half of 20, which makes 80.
    EXPECT_EQ(b->Host()->LocalPosition(), Vector3(50, -80, 0));
    grid->Reposition();  // repeating it changes nothing
    EXPECT_EQ(b->Host()->LocalPosition(), Vector3(50, -80, 0));
}

TEST_F(InterfaceLayout, TweenReplacesOneOfTheSameKind) {
    auto icon = AddSprite("icon")->Host();
    int finishedTweens = 0;
    // Adds 10 and the later tween adds 1, so the final count of 1 shows that the replaced tween
    // never reported its end.
    TweenTo(icon, 1, {100, 0, 0})->OnFinished.Add(&*icon, [&] { finishedTweens += 10; });
    Step(30);
    EXPECT_NEAR(icon->LocalPosition().x, 50, 2);
    Ref<Tween> returnTween = TweenTo(icon, 0.5f, {0, 0, 0});
    returnTween->OnFinished.Add(&*icon, [&] { ++finishedTweens; });
    // A tween of another kind, which must run beside the one for the position and not replace it.
    TintTo(icon, 0.5f, {1, 0, 0, 0.5f});
    Step(32);
    EXPECT_EQ(icon->LocalPosition().x, 0);
    EXPECT_EQ(icon->Get<Widget>()->tint, (Color{1, 0, 0, 0.5f}));
    EXPECT_EQ(finishedTweens, 1);
    EXPECT_FALSE(returnTween->IsEnabled());
    icon->SetLocalPosition({7, 0, 0});
    returnTween->SetFrom({3, 0, 0});
    returnTween->SetDelay(1);
    returnTween->SetEnabled(true);  // moves the object to `from` at once, before the delay ends
    EXPECT_EQ(icon->LocalPosition().x, 3);
}

TEST_F(InterfaceLayout, SpringsDoNotDependOnTheFrameRate) {
    auto a = AddSprite("a")->Host(), b = AddSprite("b")->Host();
    SpringTo(a, {100, 0, 0}, 8);
    world.Step(0.1f);
    SpringTo(b, {100, 0, 0}, 8);
    // Holds `a` where one long frame has taken it, while `b` covers the same tenth of a second in
    // ten short frames.
    StopSpring(a);
    for (int i = 0; i < 10; ++i) world.Step(0.01f);
    EXPECT_NEAR(a->LocalPosition().x, b->LocalPosition().x, 0.01f);
    // Two springs that don't move at all would also agree, so this makes sure that they moved.
    EXPECT_GT(b->LocalPosition().x, 50);
    world.clock.scale = 0;  // springs follow real time
    Step(200);
    // The spring must land exactly on its target and then switch itself off, instead of creeping
    // toward it forever.
    EXPECT_EQ(b->LocalPosition().x, 100);
    EXPECT_FALSE(b->Get<Spring>()->IsEnabled());
}
