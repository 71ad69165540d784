/*
 * Checks how toggles, sliders, buttons, text inputs and text lists react to touches, keys and
 * calls from the game. The tests build a small interface, send input through the touch helper or
 * Input::Feed, and then read the controls' state or count their events. Text inputs are checked in
 * two ways: by the text they hold, and by where the caret and the highlight are placed on the
 * screen, which ReadWithMarks() turns into text. Shift is fed as separate events, so it stays down
 * until a test feeds its release.
 */
#include <cmath>
#include <functional>
#include <string>
#include <vector>

#include "interface_world.h"

class Controls : public InterfaceWorld {
protected:
    // The text is aligned to the left in a fixed width, so its letters don't move as more are
    // typed. A maximum length of 0 sets no limit.
    Ref<TextInput> AddInput(int maxLength = 0) {
        auto label = AddLabel("label", "");
        label->SetWidth(400);
        label->SetAlign(Pivot::Left);
        auto input = label->Host()->Add<TextInput>();
        input->SetMaxLength(maxLength);
        input->SetLabel(label);
        return input;
    }
};

TEST_F(Controls, IgnoreTouchesWhileDisabled) {
    const Ref<Object> button = AddSprite("button")->Host(), line = AddSprite("line", {0, 100})->Host();
    const Ref<Toggle> toggle = button->Add<Toggle>();
    const Ref<TextInput> input = line->Add<TextInput>();
    // The enabled pass comes first and gives the input the focus, so the second pass also shows
    // that a disabled input doesn't keep it.
    for (const bool isEnabled : {true, false}) {
        toggle->SetEnabled(isEnabled);
        input->SetEnabled(isEnabled);
        const bool wasOn = toggle->IsOn();
        EXPECT_TRUE(touch.Tap(button));  // a disabled control's touch area still receives touches
        EXPECT_EQ(toggle->IsOn() != wasOn, isEnabled);
        EXPECT_TRUE(touch.Tap(line));
        EXPECT_EQ(input->HasFocus(), isEnabled);
        input->SetFocus(true);
        EXPECT_EQ(input->HasFocus(), isEnabled);
    }
}

TEST_F(Controls, SliderClampsItsValue) {
    auto background = AddSprite("back"), foreground = AddSprite("front");
    auto slider = background->Host()->Add<Slider>();
    slider->SetBackground(background);
    slider->SetForeground(foreground);
    int changes = 0;
    slider->OnChange.Add(&*slider, [&] { ++changes; });
    slider->SetValue(1.3f);
    EXPECT_EQ(slider->value, 1);
    EXPECT_EQ(foreground->width, 100);
    slider->ShowValue(0.25f);
    // The foreground's full width is 100, so a value of 0.25 makes it 25 wide.
    EXPECT_EQ(foreground->width, 25);
    slider->SetValue(std::nanf(""));
    slider->SetValue(-0.2f);
    EXPECT_EQ(slider->value, 0);
    // The three calls of SetValue() and the one of ShowValue() have raised only two events.
    EXPECT_EQ(changes, 2);
    // With a fill direction, the slider shows its value through the fill amount instead of the
    // width.
    foreground->SetFill(Fill::Right);
    slider->SetValue(0.5f);
    EXPECT_EQ(foreground->amount, 0.5f);
}

TEST_F(Controls, TogglesOfAGroupExcludeEachOther) {
    std::vector<Ref<Toggle>> toggles;
    std::vector<int> changes(2);
    for (int i = 0; i < 2; ++i) {
        auto mark = AddSprite("mark", {i * 200, 0});
        toggles.push_back(mark->Host()->Add<Toggle>());
        toggles[size_t(i)]->SetMark(mark);
        // Any object can serve as the group. What counts is that both toggles name the same one.
        toggles[size_t(i)]->SetGroup(rootObject);
        toggles[size_t(i)]->OnChange.Add(&*mark, [&changes, i] { ++changes[size_t(i)]; });
    }
    EXPECT_TRUE(touch.Tap(toggles[0]->Host()));
    EXPECT_TRUE(touch.Tap(toggles[0]->Host()));  // a tap doesn't switch off a toggle of a group
    EXPECT_TRUE(toggles[0]->IsOn());
    EXPECT_TRUE(touch.Tap(toggles[1]->Host()));
    EXPECT_FALSE(toggles[0]->IsOn());
    // The first toggle changed twice, by its own first tap and when the second was switched on.
    // The tap that left it on raised no event.
    EXPECT_EQ(changes, (std::vector<int>{2, 1}));
    toggles[1]->mark->SetAlpha(0.3f);
    // The toggle is already on, so this only refreshes the mark and must not raise OnChange.
    toggles[1]->SetOn(true);  // restores the mark's alpha
    EXPECT_EQ(toggles[1]->mark->tint.a, 1);
    EXPECT_EQ(changes[1], 1);
}

TEST_F(Controls, ButtonRestoresItsLookAfterAPress) {
    auto sprite = AddSprite("plate");
    auto button = sprite->Host()->Add<Button>();
    button->SetPressedSprite("plate");
    button->SetPressedScale(0.5f);
    auto label = AddLabel("label", "x", sprite->Host());
    touch.Hold(sprite->Host());
    // The argument of AddSprite() names the object. The sprite shown before the press is "icon",
    // to which the release returns.
    EXPECT_EQ(sprite->sprite, "plate");
    EXPECT_EQ(sprite->Host()->LocalScale().x, 0.5f);
    sprite->SetTint({1, 0, 0, 1});  // a change during the press must last
    touch.Release();
    EXPECT_EQ(sprite->sprite, "icon");
    EXPECT_EQ(sprite->tint, (Color{1, 0, 0, 1}));
    EXPECT_EQ(sprite->Host()->LocalScale().x, 1);
    button->SetLook(Button::Look::Disabled);
    // The look of the button also affects the label below it, which becomes more transparent.
    EXPECT_LT(label->Shade().a, 1);
    int clicks = 0;
    Clicked(sprite->Host()).Add(&*sprite, [&](Ref<Object>) { ++clicks; });
    touch.Tap(sprite->Host());  // the disabled look doesn't block taps
    EXPECT_EQ(clicks, 1);
}

TEST_F(Controls, TextIsTypedAtTheCaret) {
    auto input = AddInput(6);
    auto other = AddSprite("other", {0, 200});
    Clicked(other->Host());
    int changes = 0, submits = 0;
    input->OnChange.Add(&*input, [&] { ++changes; });
    input->OnSubmit.Add(&*input, [&] { ++submits; });
    // Nothing has the focus yet, so this must neither change the text nor count as a change below.
    touch.Type("unheard");
    EXPECT_TRUE(touch.Tap(input->Host()));
    ASSERT_TRUE(input->HasFocus());
    touch.Type("a");
    touch.Type("한");
    touch.Type("b");
    // Moves the caret between "한" and "b", so that Backspace removes the middle letter and leaves
    // the caret after "a".
    touch.PressKey(Key::Left);
    touch.PressKey(Key::Backspace);  // removes "한", which has three bytes
    EXPECT_EQ(input->text, "ab");
    const auto caretX = [&](int at) { return input->label->CaretAt(at).x; };
    EXPECT_LT(caretX(0), caretX(1));
    EXPECT_NEAR(caretX(2) - caretX(0), input->label->TextSize().x, 1);
    EXPECT_FALSE(Input::KeyDown(Key::Backspace));
    // Three letters typed and one removed.
    EXPECT_EQ(changes, 4);
    touch.Type("123456789");
    // Two of six letters are in use, so only 1234 still fits, inserted at the caret between "a"
    // and "b".
    EXPECT_EQ(Read(input->Host()), "a1234b");
    // Shift stays down for the rest of the test. With Home it selects from the caret to the start,
    // which is "a1234".
    Input::Feed({InputEvent::Kind::KeyDown, -1, {}, Key::LeftShift, {}});
    touch.PressKey(Key::Home);
    touch.Type("[b]");  // replaces the selected text
    // The brackets appear as typed: the label must not take them for a style tag.
    EXPECT_EQ(input->label->text, "[b]b");
    touch.PressKey(Key::Return);
    EXPECT_EQ(submits, 1);
    Input::Feed({InputEvent::Kind::KeyDown, -1, {}, Key::Escape, {}});
    Step();
    EXPECT_FALSE(input->HasFocus());
    EXPECT_FALSE(Input::KeyDown(Key::Escape));  // the text input has consumed the key
    touch.Tap(input->Host());
    touch.Tap(other->Host());
    EXPECT_FALSE(input->HasFocus());
}

TEST_F(Controls, KeysEditTheSelectedText) {
    const struct {
        std::vector<Key> keysBefore, shiftedKeys, keysAfter;  // in this order; the caret starts at the end of "abcdef"
        const char* text;
    } cases[] = {
        {{}, {}, {Key::Backspace}, "abcde"},
        {{Key::Home}, {}, {Key::Backspace}, "abcdef"},
        {{Key::Home}, {}, {Key::Delete}, "bcdef"},
        {{Key::Left, Key::Left}, {}, {Key::Delete}, "abcdf"},
        {{}, {Key::Left, Key::Left}, {Key::Backspace}, "abcd"},
        {{Key::Home}, {Key::Right, Key::Right}, {Key::Backspace}, "cdef"},
        {{Key::Home, Key::Right}, {Key::Right, Key::Right}, {Key::Delete}, "adef"},
        {{Key::Left, Key::Left}, {Key::Home}, {Key::Delete}, "ef"},
        {{Key::Home, Key::Right}, {Key::End}, {Key::Backspace}, "a"},
        {{}, {Key::Left, Key::Left, Key::Left}, {Key::Left, Key::Backspace}, "abdef"},  // the arrow ends the selection
        {{Key::Home}, {Key::Right, Key::Right}, {Key::Right, Key::Backspace}, "acdef"},
    };
    auto input = AddInput();
    for (const auto& [keysBefore, shiftedKeys, keysAfter, text] : cases) {
        input->SetText("abcdef");
        EXPECT_TRUE(touch.Tap(input->Host()));
        // The tap may put the caret elsewhere, so each case begins by moving it to the end.
        touch.PressKey(Key::End);
        for (const Key key : keysBefore) touch.PressKey(key);
        Input::Feed({InputEvent::Kind::KeyDown, -1, {}, Key::LeftShift, {}});
        for (const Key key : shiftedKeys) touch.PressKey(key);
        // Shift must be up again before the last keys, or their arrows would extend the selection
        // instead of ending it.
        Input::Feed({InputEvent::Kind::KeyUp, -1, {}, Key::LeftShift, {}});
        // An arrow puts the caret at that end of the selection without going further. With "def"
        // selected, Left leaves the caret before "d", and Backspace then removes "c", which gives
        // "abdef".
        for (const Key key : keysAfter) touch.PressKey(key);
        EXPECT_EQ(input->text, text);
    }
}

// Returns the visible text with "|" at the caret and brackets around the highlighted letters.
static std::string ReadWithMarks(const TextInput& input) {
    const Label& label = *input.label;
    // Counts bytes, so the marks fit only texts whose letters have one byte each.
    const int count = int(label.text.size());
    std::vector<std::string> marks(size_t(count) + 1);  // before each letter, and at the end
    // Adds the mark at the letter boundary nearest to x. If that is 2 units away or more, a "?"
    // appears instead, so a misplaced caret makes the comparison fail.
    const auto addMark = [&](float x, const char* mark) {
        int nearest = 0;
        for (int at = 1; at <= count; ++at)
            if (std::abs(label.CaretAt(at).x - x) < std::abs(label.CaretAt(nearest).x - x)) nearest = at;
        marks[size_t(nearest)] += std::abs(label.CaretAt(nearest).x - x) < 2 ? mark : "?";
    };
    // Returns null if the mark was never created or is hidden, and then the text gets no such
    // mark.
    const auto visibleMark = [&](const char* name) {
        const Ref<Object> mark = input.Host()->Find(name);
        return mark && mark->IsActive() ? mark->Get<Widget>() : Ref<Widget>();
    };
    // The highlight comes before the caret, so where both are at the same boundary, the bracket is
    // written first, as in "[|aed]".
    if (const Ref<Widget> highlight = visibleMark("highlight")) {
        const float left = highlight->Host()->LocalPosition().x;
        addMark(left, "[");
        addMark(left + float(highlight->width), "]");
    }
    // The caret's position is its left edge, so half of its width is added to compare its middle.
    if (const Ref<Widget> caret = visibleMark("caret"))
        addMark(caret->Host()->LocalPosition().x + float(caret->width) / 2, "|");
    std::string text;
    // The last turn adds only the mark at the end, since substr() may begin at the text's length
    // and then returns an empty string.
    for (int at = 0; at <= count; ++at) text += marks[size_t(at)] + label.text.substr(size_t(at), 1);
    return text;
}

TEST_F(Controls, TextInputShowsWhereThePlayerTypes) {
    const Ref<TextInput> input = AddInput(), otherInput = AddInput();
    otherInput->Host()->SetLocalPosition({0, 200, 0});
    const Ref<Object> button = AddSprite("button", {0, -200})->Host();
    Clicked(button);
    // Adds the caret's offset in the label directly to a position in pixels, which fits only while
    // one unit of the interface is one pixel.
    const auto pixelAt = [&](int letter) {  // where this letter begins
        return PixelOf(input->Host()) + Vector2(input->label->CaretAt(letter).x, 0);
    };
    const auto pressWithShift = [&](Key key) {
        Input::Feed({InputEvent::Kind::KeyDown, -1, {}, Key::LeftShift, {}});
        touch.PressKey(key);
        Input::Feed({InputEvent::Kind::KeyUp, -1, {}, Key::LeftShift, {}});
        // The highlight is compared after each step, so a frame must pass to bring it up to date.
        Step();
    };
    // The steps act on the same input one after another, and each expects the state that the
    // previous one left. Inserting or moving one changes the texts expected after it.
    const struct {
        const char* name;
        std::function<void()> act;
        const char* text;
    } steps[] = {
        {"a text set by the game", [&] { input->SetText("ab"); }, "ab"},
        {"a tap", [&] { touch.Tap(input->Host()); }, "ab|"},
        {"typing", [&] { touch.Type("cd"); }, "abcd|"},
        {"an arrow", [&] { touch.PressKey(Key::Left); }, "abc|d"},
        {"composing",
         [&] {
             // The composed letters appear at the caret but aren't final: the "z" typed in the
             // next step replaces "xy".
             Input::Feed({InputEvent::Kind::Compose, -1, {}, {}, "xy"}), Step();
         },
         "abcxy|d"},
        {"the end of composing", [&] { touch.Type("z"); }, "abcz|d"},
        {"selecting", [&] { pressWithShift(Key::Left), pressWithShift(Key::Left); }, "ab[|cz]d"},
        {"an arrow after selecting", [&] { touch.PressKey(Key::Right); }, "abcz|d"},
        {"a tap on a letter", [&] { touch.Touch(pixelAt(1)), touch.Release(); }, "a|bczd"},
        {"a swipe over letters", [&] { touch.Swipe(pixelAt(1), pixelAt(4), 0.1f); }, "a[bcz]|d"},
        {"typing over the selection", [&] { touch.Type("e"); }, "ae|d"},
        {"a tap elsewhere", [&] { touch.Tap(button); }, "aed"},
        {"typing without the focus", [&] { touch.Type("f"); }, "aed"},
        {"another tap", [&] { touch.Touch(pixelAt(0)), touch.Release(); }, "|aed"},
        {"the Escape key", [&] { touch.PressKey(Key::Escape); }, "aed"},
        {"selecting all", [&] { touch.Tap(input->Host()), touch.PressKey(Key::End), pressWithShift(Key::Home); },
         "[|aed]"},
        {"a tap on another text field", [&] { touch.Tap(otherInput->Host()); }, "aed"},
        {"a tap back", [&] { touch.Tap(input->Host()); }, "aed|"},
        {"hiding it for a moment",
         [&] { input->Host()->SetActive(false), Step(), input->Host()->SetActive(true), Step(); }, "aed"},
    };
    for (const auto& step : steps) {
        step.act();
        // The name tells which step failed, as all of them share this line.
        EXPECT_EQ(ReadWithMarks(*input), step.text) << "after " << step.name;
    }
}

TEST_F(Controls, TextListShowsOnlyTheLinesThatFit) {
    auto label = AddLabel("label", "");
    // Three lines fit into this height, 30 units for each.
    label->SetHeight(90);
    label->SetWidth(300);
    auto list = label->Host()->Add<TextList>();
    list->SetLabel(label);
    const Ref<Slider> scrollBar = AddSprite("bar", {0, 200})->Host()->Add<Slider>();
    list->SetBar(scrollBar);
    list->Add("gone");
    list->Clear();
    for (int i = 0; i < 50; ++i) list->Add(Format("Line {0}", i));
    EXPECT_EQ(label->text, "Line 0\nLine 1\nLine 2");
    Vector2 center = PixelOf(label->Host());
    touch.Touch(center);
    // Dragging up by 65 moves the list by two whole lines of 30, and the rest isn't enough for a
    // third.
    touch.MoveTo(center + Vector2(0, 65));
    touch.Release();
    EXPECT_EQ(label->text, "Line 2\nLine 3\nLine 4");
    // A line beyond the end is limited to the last full view: 50 lines less the 3 visible ones
    // gives 47. The scroll bar is then at its end.
    list->ScrollTo(1000);
    EXPECT_EQ(label->text, "Line 47\nLine 48\nLine 49");
    EXPECT_EQ(scrollBar->value, 1);
}

TEST_F(Controls, TextListContinuesColoursAndLinksInLaterLines) {
    auto label = AddLabel("label", "");
    // Only one line fits, so each position of the list shows a single line.
    label->SetHeight(30);
    auto list = label->Host()->Add<TextList>();
    list->SetLabel(label);
    // One entry becomes four lines. Tags still open at a line's end are closed there and opened
    // again in the next, so "c" has both colour and link, "d" only the colour, and "e" neither.
    list->Add("[ff0000]a [url=x]b\nc[/url]\nd[-]\ne");
    std::string shownLines;
    // Scrolls first and then reads the label, with "|" after each line.
    for (int i = 0; i < 4; ++i) list->ScrollTo(i), shownLines += label->text + "|";
    EXPECT_EQ(shownLines, "[ff0000]a [url=x]b[/url][-]|[url=x][ff0000]c[/url][-]|[ff0000]d[-]|e|");
}
