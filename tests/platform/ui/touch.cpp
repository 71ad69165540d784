// Tests which area receives a touch, and which events follow.
#include <functional>
#include <string>

#include "interface_world.h"
#include "ui/touch_dispatcher.h"

// Checks which button receives a touch, which events it reports and in which order, and when a tap
// is ignored because it came too early. Tests add buttons, connect them to an EventLog, simulate
// touches or keys and compare the log's text. Buttons added without a place share the middle of
// the screen, where the one added later lies on top. A button that has just appeared ignores taps
// for a while, so many tests must wait before a tap counts.
class Touching : public InterfaceWorld {
protected:
    // Writes each event as one word, so a single comparison checks kind, number and order. Drag
    // steps are also summed up, since their sizes would not show in the text.
    struct EventLog : Tracked {
        std::string text;
        void OnClick(Ref<Object>) { text += "click "; }
        void OnPress(Ref<Object>, bool isDown) { text += isDown ? "down " : "up "; }
        void OnDrag(Ref<Object>, Vector2 step) {
            text += "drag ";
            movement += step;
        }
        Vector2 movement;
    };
    // Set replaces the handler from an earlier Set, while Add keeps those already there, so
    // calling this twice doesn't double the events.
    void Listen(const Ref<Object>& object, EventLog& events) {
        Clicked(object).Set(&events, &EventLog::OnClick);
        Pressed(object).Set(&events, &EventLog::OnPress);
        Dragged(object).Set(&events, &EventLog::OnDrag);
    }
    // Taps whatever lies at the pixel. Use it instead of Tap where another button may be on top,
    // or where the tap is meant to be ignored.
    void TapAt(Vector2 pixel) {
        touch.Touch(pixel);
        touch.Release();
    }
    Ref<Object> AddButton(const std::string& name, Vector2 place = {}, Ref<Object> parent = {}) {
        return AddSprite(name, place, parent)->Host();
    }
};

TEST_F(Touching, TopmostAreaReceivesAllEvents) {
    auto pad = AddButton("pad"), button = AddButton("button");
    EventLog padEvents, buttonEvents;
    Listen(pad, padEvents);
    Listen(button, buttonEvents);
    Listen(button, buttonEvents);  // subscribing again replaces the subscription
    // Tap returns false when the touch lands on something other than the given button.
    EXPECT_FALSE(touch.Tap(pad));
    EXPECT_EQ(padEvents.text, "");
    EXPECT_EQ(buttonEvents.text, "down up click ");
    pad->Get<Widget>()->SetOrder(1);
    EXPECT_TRUE(touch.Tap(pad));
    button->SetActive(false);
    EXPECT_FALSE(touch.Tap(button));
}

TEST_F(Touching, ReleaseOutsideTheButtonDoesNotClickIt) {
    auto button = AddButton("button"), otherButton = AddButton("other", {300, 0});
    EventLog events, otherEvents;
    Listen(button, events);
    Listen(otherButton, otherEvents);
    EXPECT_TRUE(touch.Hold(button));
    touch.MoveTo(PixelOf(otherButton));
    touch.Release();
    // The touch belongs to the button on which it began: that one gets the drag and the release,
    // and the button below the finger at the end gets nothing.
    EXPECT_EQ(events.text, "down drag up ");
    EXPECT_EQ(events.movement, Vector2(300, 0));
    EXPECT_EQ(otherEvents.text, "");
}

TEST_F(Touching, HandlersMayHideOrDestroyTheirButton) {
    auto button = AddButton("button");
    EventLog events;
    Clicked(button).Add(&events, &EventLog::OnClick);
    Pressed(button).Add(&events, &EventLog::OnPress);
    Pressed(button).Add(&events, [&](Ref<Object> sender, bool isDown) { sender->SetActive(!isDown); });
    touch.Tap(button);
    EXPECT_EQ(events.text, "down up ");  // no click, since the press hid the button
    auto secondButton = AddButton("second");
    // The button is destroyed while its own event is still being handled. Afterwards, references
    // to it are empty.
    Clicked(secondButton).Set(&events, [](Ref<Object> sender) { sender->Destroy(); });
    EXPECT_TRUE(touch.Tap(secondButton));
    EXPECT_FALSE(secondButton);
}

TEST_F(Touching, DoubleTapNeverPressesAButtonThatJustAppeared) {
    auto itemButton = AddButton("item"), offer = AddButton("buy");
    offer->SetActive(false);
    EventLog events;
    Clicked(itemButton).Set(&events, [&](Ref<Object>) { offer->SetActive(true); });
    Clicked(offer).Set(&events, &EventLog::OnClick);
    // Without this, the item button itself would be too new to accept the tap.
    touch.Wait(1);
    touch.Tap(itemButton);
    touch.Wait(0.25f);
    TapAt(PixelOf(offer));
    EXPECT_EQ(events.text, "");
    // The offer appeared 0.25 + 0.4 = 0.65 seconds ago by now, long enough for its taps to count.
    touch.Wait(0.4f);
    TapAt(PixelOf(offer));
    TapAt(PixelOf(offer));  // a quick second tap on the same button counts, too
    EXPECT_EQ(events.text, "click click ");
}

// A player taps through rewards, and a button that costs something appears below the thumb.
TEST_F(Touching, PaidButtonIgnoresHastyTapsOnly) {
    auto offer = AddButton("buy"), reward = AddButton("reward");
    offer->Add<DeliberateTaps>();
    EventLog events;
    Clicked(offer).Set(&events, [&](Ref<Object> sender) {
        events.text += "bought ";
        // Hiding and showing the button within its own click must not make it ignore the taps that
        // follow.
        sender->SetActive(false), sender->SetActive(true);  // the next price
    });
    Clicked(reward).Set(&events, [&](Ref<Object>) { reward->SetActive(false); });
    // Taps at places up to 10 pixels apart, as a thumb does, and waits after each tap, including
    // the last. Returns what was logged and empties the log for the next check.
    const auto tapEvery = [&](float seconds, int count) {
        for (int tap = 0; tap < count; ++tap) {
            TapAt(PixelOf(offer) + Vector2(5.f * float(tap % 3), 0));
            touch.Wait(seconds);
        }
        return std::exchange(events.text, "");
    };
    touch.Wait(2);
    // The first tap only hides the reward above the offer. The other four reach the offer, but
    // follow each other too quickly.
    EXPECT_EQ(tapEvery(0.3f, 5), "");
    touch.Wait(0.3f);
    EXPECT_EQ(tapEvery(0.35f, 3), "bought bought bought ");
    reward->SetActive(true);
    touch.Wait(1);
    // Again the first tap goes to the reward, so only the second can buy, half a second after the
    // offer was uncovered.
    EXPECT_EQ(tapEvery(0.5f, 2), "bought ") << "a calm player's tap must buy";
    reward->SetActive(true);
    touch.Wait(0.6f);
    EXPECT_EQ(tapEvery(0.3f, 4), "") << "hasty taps must not buy what the reward has just uncovered";
    reward->SetActive(true);
    touch.Wait(1);
    for (int tap = 0; tap < 6; ++tap) {
        // Every other tap lands 300 pixels beside the offer. Those on the offer are 0.4 seconds
        // apart, but the taps between them keep the rhythm hasty.
        TapAt(PixelOf(offer) + Vector2(tap % 2 ? 300 : 0, 0));
        touch.Wait(0.2f);
    }
    EXPECT_EQ(events.text, "") << "hasty taps of two thumbs must not buy";
    reward->SetActive(true);
    touch.Wait(1);
    // The same rhythm bought nothing in four or five taps, but within eight at least one must
    // succeed.
    EXPECT_NE(tapEvery(0.3f, 8), "") << "the button must not stay blocked";

    const auto opener = AddButton("opener", {300, 0});
    // The opener lies beside the offer and doesn't cover it, so here even the first tap after 0.35
    // seconds must buy.
    Clicked(opener).Set(&events, [&](Ref<Object>) { offer->SetActive(true); });
    offer->SetActive(false);
    touch.Wait(1);
    EXPECT_TRUE(touch.Tap(opener));
    touch.Wait(0.35f);
    EXPECT_EQ(tapEvery(0.35f, 2), "bought bought ") << "the taps must buy, since the player has just opened the offer";
}

// Outside battles, a button ignores taps right after it appears: the player can't have reacted to it yet.
TEST_F(Touching, TapPressesOnlyWhatThePlayerHasSeen) {
    auto offer = AddButton("buy"), notice = AddButton("notice"), otherButton = AddButton("other", {0, 200});
    EventLog events;
    Clicked(offer).Set(&events, &EventLog::OnClick);
    Clicked(notice), Clicked(otherButton);
    const Vector2 place = PixelOf(offer);
    // The order matters, since each change starts from what the one before left behind. The code
    // at the end of the loop prepares the second and third.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"a notice above closes", [&] { notice->SetActive(false); }},
        {"the button moves there", [&] { offer->SetLocalPosition({}); }},
        {"the button appears", [&] { offer->SetActive(true); }},
        {"its screen closes and opens with another question", [&] { offer->SetActive(false), offer->SetActive(true); }},
    };
    for (const auto& [name, change] : changes) {
        SCOPED_TRACE(name);
        touch.Wait(1);
        change();
        // A tap 0.1 seconds after the change must be ignored, and one 0.6 seconds later must
        // count.
        touch.Wait(0.1f);
        TapAt(place);
        EXPECT_EQ(events.text, "");
        touch.Wait(0.6f);
        TapAt(place);
        EXPECT_EQ(events.text, "click ");
        events.text = "";
        // Tells the entries apart by their addresses, which works only because the loop takes them
        // by reference. The offer moves away here, so that the second change can bring it back.
        if (&change == &changes[0].second) offer->SetLocalPosition({300, 0, 0});
        if (&change == &changes[1].second) offer->SetActive(false);
    }
    // Added to the root object, this applies to the buttons below it, so the tap needs no wait
    // after the offer reappears.
    rootObject->Add<QuickTaps>();
    offer->SetActive(false), offer->SetActive(true);
    TapAt(place);
    EXPECT_EQ(events.text, "click ") << "battle buttons must react at once";
}

TEST_F(Touching, NewButtonIgnoresEarlyTapsEvenAtProgramStart) {
    auto button = AddButton("button");
    EventLog events;
    Clicked(button).Set(&events, &EventLog::OnClick);
    button->SetActive(false);
    // Keeps the time since the start short, since the other tests wait a second or more before
    // such a tap.
    touch.Wait(0.1f);
    button->SetActive(true);
    TapAt(PixelOf(button));
    EXPECT_EQ(events.text, "");
    touch.Wait(0.6f);
    touch.Tap(button);
    EXPECT_EQ(events.text, "click ");
}

TEST_F(Touching, ScreenAboveBlocksTapsAndKeys) {
    auto button = AddButton("button");
    EventLog events;
    Listen(button, events);
    button->Get<TouchArea>()->SetKey(Key::Space);
    touch.PressKey(Key::Space);
    EXPECT_EQ(events.text, "down up click ");
    events.text = "";
    auto cover = Add<DrawLayer>("cover");
    cover->SetDepth(20000);
    auto area = cover->Host()->Add<TouchArea>();
    // Covers the whole screen, so there is no place where a tap could pass beside it. The key is
    // blocked as well, although it has no place.
    area->SetSize({1136, 640});
    EXPECT_FALSE(touch.Tap(button));
    touch.PressKey(Key::Space);
    EXPECT_EQ(events.text, "");
    area->SetEnabled(false);
    EXPECT_TRUE(touch.Tap(button));
}

TEST_F(Touching, TwoTouchesCanHoldTwoButtonsAtOnce) {
    auto pad = AddButton("pad"), shield = AddButton("shield", {200, 0});
    EventLog padEvents, shieldEvents;
    Listen(pad, padEvents);
    Listen(shield, shieldEvents);
    shield->Get<TouchArea>()->SetKey(Key::Num1);
    TouchSimulator secondTouch;
    EXPECT_TRUE(touch.Hold(pad));
    EXPECT_TRUE(secondTouch.Hold(shield));
    // Each simulator has its own touch, and the current one is the touch that acted last.
    EXPECT_EQ(CurrentTouch().ID, 1);
    touch.MoveTo(PixelOf(pad) + Vector2(5, 0));
    EXPECT_EQ(CurrentTouch().ID, 0);
    secondTouch.Release();
    touch.PressKey(Key::Num1);  // the key of the shield button acts like a tap on it
    // The first touch still holds the pad, so neither the other touch nor the key may end its
    // press.
    EXPECT_EQ(padEvents.text, "down drag ");
    EXPECT_EQ(shieldEvents.text, "down up click down up click ");
}

TEST_F(Touching, ListButtonsOutsideTheVisibleRegionIgnoreTaps) {
    auto list = Add<DrawLayer>("list");
    list->SetClips(true);
    list->SetRegion({-50, -50, 100, 100});
    auto innerButton = AddButton("inside", {}, list->Host()),
         outerButton = AddButton("outside", {0, 120}, list->Host());
    // No handlers are needed, since the result of Tap already tells whether the button received
    // the touch.
    Clicked(innerButton), Clicked(outerButton);
    EXPECT_TRUE(touch.Tap(innerButton));
    EXPECT_FALSE(touch.Tap(outerButton));
}

TEST_F(Touching, TouchInAListClicksUnlessItMovesFar) {
    auto view = Add<DrawLayer>("view")->Host()->Add<ScrollView>();
    view->Layer()->SetClips(true);
    view->Layer()->SetRegion({-100, -100, 200, 200});
    auto row = AddButton("row", {}, view->Host());
    // Higher than the window's 200 units, so that the view has room to scroll.
    row->Get<Widget>()->SetHeight(900);
    EventLog events;
    Listen(row, events);
    Vector2 place = PixelOf(row);
    touch.Touch(place);
    touch.MoveTo(place + Vector2(0, 11));
    touch.Release();
    // After 11 units the touch is still a tap, while after 13, as below, it is a drag and no
    // longer clicks.
    EXPECT_EQ(events.text, "down up click ");
    EXPECT_EQ(view->Host()->LocalPosition().y, 0);
    events.text = "";
    touch.Touch(place);
    touch.MoveTo(place + Vector2(0, 13));
    touch.MoveTo(place + Vector2(0, 33));
    // The 13 units that began the drag don't move the list, only the 33 - 13 = 20 after them.
    EXPECT_NEAR(view->Host()->LocalPosition().y, 20, 0.01f);
    touch.Release();
    EXPECT_EQ(events.text, "down drag drag up ");
    row->Get<TouchArea>()->SetScrolls(false);  // now drags on the row don't scroll the view
    // Lets the list come to rest first, since coasting from the last drag would change its
    // position as well.
    Step(200);
    float oldY = view->Host()->LocalPosition().y;
    touch.Swipe(place, place + Vector2(0, 50), 0.1f);
    EXPECT_EQ(view->Host()->LocalPosition().y, oldY);
}

class Bell : public Component, public Touchable {  // reacts to clicks on its button, like a component for sounds
public:
    int clicks = 0;
    void Click() override { ++clicks; }
};
COMPONENT(Bell, Component)
TEST_F(Touching, NewClickHandlerKeepsHandlersOfTheButtonsComponents) {
    auto button = AddButton("button");
    auto bell = button->Add<Bell>();
    EventLog events;
    Clicked(button).Set(&events, &EventLog::OnClick);
    // The second Set replaces the first handler, but must keep the bell, which gets its clicks as
    // a component of the button and not through Set.
    Clicked(button).Set(&events, &EventLog::OnClick);
    touch.Tap(button);
    EXPECT_EQ(bell->clicks, 1);
    EXPECT_EQ(events.text, "click ");
    Clicked({}).Set(&events, &EventLog::OnClick);  // an empty reference is allowed
    Maybe<Label> label;
    label->SetText("x");
    EXPECT_EQ(label->text, "");
}
