// Which area takes a touch, and who hears of it.
#include <functional>
#include <string>

#include "interface_world.h"
#include "ui/touch_dispatcher.h"

class Touching : public InterfaceWorld {
protected:
    struct Heard : Tracked {
        std::string text;
        void Click(Ref<Object>) { text += "click "; }
        void Press(Ref<Object>, bool down) { text += down ? "down " : "up "; }
        void Drag(Ref<Object>, Vector2 step) {
            text += "drag ";
            way += step;
        }
        Vector2 way;
    };
    void Listen(const Ref<Object>& object, Heard& heard) {
        Clicked(object).Set(&heard, &Heard::Click);
        Pressed(object).Set(&heard, &Heard::Press);
        Dragged(object).Set(&heard, &Heard::Drag);
    }
    void TapAt(Vector2 pixel) {
        touch.Touch(pixel);
        touch.Release();
    }
    Ref<Object> AddButton(const std::string& name, Vector2 place = {}, Ref<Object> parent = {}) {
        return AddSprite(name, place, parent)->Host();
    }
};

TEST_F(Touching, TheTopmostAreaTakesAllThatItHears) {
    auto pad = AddButton("pad"), button = AddButton("button");
    Heard onPad, onButton;
    Listen(pad, onPad);
    Listen(button, onButton);
    Listen(button, onButton);  // `Set` twice: one call
    EXPECT_FALSE(touch.Tap(pad));
    EXPECT_EQ(onPad.text, "");
    EXPECT_EQ(onButton.text, "down up click ");
    pad->Get<Widget>()->SetOrder(1);
    EXPECT_TRUE(touch.Tap(pad));
    button->SetActive(false);
    EXPECT_FALSE(touch.Tap(button));
}

TEST_F(Touching, AReleaseOutsideIsNoClick) {
    auto button = AddButton("button"), other = AddButton("other", {300, 0});
    Heard heard, elsewhere;
    Listen(button, heard);
    Listen(other, elsewhere);
    EXPECT_TRUE(touch.Hold(button));
    touch.MoveTo(PixelOf(other));
    touch.Release();
    EXPECT_EQ(heard.text, "down drag up ");
    EXPECT_EQ(heard.way, Vector2(300, 0));
    EXPECT_EQ(elsewhere.text, "");
}

TEST_F(Touching, HandlersMayHideOrDestroyTheirButton) {
    auto button = AddButton("button");
    Heard heard;
    Clicked(button).Add(&heard, &Heard::Click);
    Pressed(button).Add(&heard, &Heard::Press);
    Pressed(button).Add(&heard, [&](Ref<Object> one, bool down) { one->SetActive(!down); });
    touch.Tap(button);
    EXPECT_EQ(heard.text, "down up ");  // hidden while the finger was lifted
    auto second = AddButton("second");
    Clicked(second).Set(&heard, [](Ref<Object> one) { one->Destroy(); });
    EXPECT_TRUE(touch.Tap(second));
    EXPECT_FALSE(second);
}

TEST_F(Touching, ADoubleTapNeverPressesTheButtonThatTheFirstTapBringsUp) {
    auto item = AddButton("item"), buy = AddButton("buy");
    buy->SetActive(false);
    Heard heard;
    Clicked(item).Set(&heard, [&](Ref<Object>) { buy->SetActive(true); });
    Clicked(buy).Set(&heard, &Heard::Click);
    touch.Wait(1);
    touch.Tap(item);
    touch.Wait(0.25f);
    TapAt(PixelOf(buy));
    EXPECT_EQ(heard.text, "");
    touch.Wait(0.4f);
    TapAt(PixelOf(buy));
    TapAt(PixelOf(buy));  // the same button may be tapped quickly
    EXPECT_EQ(heard.text, "click click ");
}

// A player needs a moment between seeing and tapping. What changes in that moment was not meant.
TEST_F(Touching, ATapPressesOnlyWhatThePlayerHasSeenThere) {
    auto buy = AddButton("buy"), notice = AddButton("notice"), other = AddButton("other", {0, 200});
    Heard heard;
    Clicked(buy).Set(&heard, &Heard::Click);
    Clicked(notice), Clicked(other);
    const Vector2 place = PixelOf(buy);
    const std::pair<const char*, std::function<void()>> surprises[] = {
        {"a notice above closes", [&] { notice->SetActive(false); }},
        {"the button moves there", [&] { buy->SetLocalPosition({}); }},
        {"the button appears", [&] { buy->SetActive(true); }},
        {"its screen closes and opens with another question", [&] { buy->SetActive(false), buy->SetActive(true); }},
    };
    for (const auto& [name, surprise] : surprises) {
        SCOPED_TRACE(name);
        touch.Wait(1);
        surprise();
        touch.Wait(0.1f);
        TapAt(place);
        EXPECT_EQ(heard.text, "");
        touch.Wait(0.6f);
        TapAt(place);
        EXPECT_EQ(heard.text, "click ");
        heard.text = "";
        if (&surprise == &surprises[0].second) buy->SetLocalPosition({300, 0, 0});
        if (&surprise == &surprises[1].second) buy->SetActive(false);
    }
    top->Add<QuickTaps>();
    buy->SetActive(false), buy->SetActive(true);
    TapAt(place);
    EXPECT_EQ(heard.text, "click ") << "a button of a fight";
}

TEST_F(Touching, AScreenAboveBlocksTapsAndKeys) {
    auto button = AddButton("button");
    Heard heard;
    Listen(button, heard);
    button->Get<TouchArea>()->SetKey(Key::Space);
    touch.Strike(Key::Space);
    EXPECT_EQ(heard.text, "down up click ");
    heard.text = "";
    auto defence = Add<DrawLayer>("defence");
    defence->SetDepth(20000);
    auto area = defence->Host()->Add<TouchArea>();
    area->SetSize({1136, 640});
    EXPECT_FALSE(touch.Tap(button));
    touch.Strike(Key::Space);
    EXPECT_EQ(heard.text, "");
    area->SetEnabled(false);
    EXPECT_TRUE(touch.Tap(button));
}

TEST_F(Touching, TwoFingersHoldTwoAreas) {
    auto pad = AddButton("pad"), shield = AddButton("shield", {200, 0});
    Heard onPad, onShield;
    Listen(pad, onPad);
    Listen(shield, onShield);
    shield->Get<TouchArea>()->SetKey(Key::Num1);
    TouchSimulator other;
    EXPECT_TRUE(touch.Hold(pad));
    EXPECT_TRUE(other.Hold(shield));
    EXPECT_EQ(CurrentTouch().ID, 1);
    touch.MoveTo(PixelOf(pad) + Vector2(5, 0));
    EXPECT_EQ(CurrentTouch().ID, 0);
    other.Release();
    touch.Strike(Key::Num1);  // a third finger on the same area
    EXPECT_EQ(onPad.text, "down drag ");
    EXPECT_EQ(onShield.text, "down up click down up click ");
}

TEST_F(Touching, AWindowCutsAreasAway) {
    auto list = Add<DrawLayer>("list");
    list->SetClips(true);
    list->SetRegion({-50, -50, 100, 100});
    auto inside = AddButton("inside", {}, list->Host()), outside = AddButton("outside", {0, 120}, list->Host());
    Clicked(inside), Clicked(outside);
    EXPECT_TRUE(touch.Tap(inside));
    EXPECT_FALSE(touch.Tap(outside));
}

TEST_F(Touching, WithinAListATouchIsAClickOrADrag) {
    auto view = Add<DrawLayer>("view")->Host()->Add<ScrollView>();
    view->Layer()->SetClips(true);
    view->Layer()->SetRegion({-100, -100, 200, 200});
    auto row = AddButton("row", {}, view->Host());
    row->Get<Widget>()->SetHeight(900);
    Heard heard;
    Listen(row, heard);
    Vector2 place = PixelOf(row);
    touch.Touch(place);
    touch.MoveTo(place + Vector2(0, 11));
    touch.Release();
    EXPECT_EQ(heard.text, "down up click ");
    EXPECT_EQ(view->Host()->LocalPosition().y, 0);
    heard.text = "";
    touch.Touch(place);
    touch.MoveTo(place + Vector2(0, 13));
    touch.MoveTo(place + Vector2(0, 33));
    EXPECT_NEAR(view->Host()->LocalPosition().y, 20, 0.01f);
    touch.Release();
    EXPECT_EQ(heard.text, "down drag drag up ");
    row->Get<TouchArea>()->SetScrolls(false);  // now only the area hears
    Step(200);
    float before = view->Host()->LocalPosition().y;
    touch.Swipe(place, place + Vector2(0, 50), 0.1f);
    EXPECT_EQ(view->Host()->LocalPosition().y, before);
}

class Bell : public Component, public Touchable {  // what sits on a button, such as its sound
public:
    int rung = 0;
    void Click() override { ++rung; }
};
COMPONENT(Bell, Component)
TEST_F(Touching, SetNeverSilencesWhatSitsOnTheButton) {
    auto button = AddButton("button");
    auto bell = button->Add<Bell>();
    Heard heard;
    Clicked(button).Set(&heard, &Heard::Click);
    Clicked(button).Set(&heard, &Heard::Click);
    touch.Tap(button);
    EXPECT_EQ(bell->rung, 1);
    EXPECT_EQ(heard.text, "click ");
    Clicked({}).Set(&heard, &Heard::Click);  // a button that the layout lacks
    Maybe<Label> label;
    label->SetText("x");
    EXPECT_EQ(label->text, "");
}
