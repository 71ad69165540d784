/*
 * Lets a player edit a text and scroll through a long one. The text input keeps its caret and
 * selection as letter indices and converts them to bytes when it cuts the string. Touches and
 * editing keys lead to Select, which moves both ends, or to Replace, which changes the text.
 * Replace and SetText finish in Changed, which corrects the indices, refreshes the label and
 * reports a new text. The focused input is recorded in InterfaceState, so that a new one can make
 * the old one leave. The list keeps its paragraphs beside the lines made from them and shows a
 * window of those lines.
 */
#include <algorithm>

#include "ui/controls.h"
#include "ui/inner.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "ui/text_layout.h"
#include "ui/touch_dispatcher.h"

COMPONENT(TextInput, Component)
COMPONENT(TextList, Component)

// Returns the index of a character's first byte.
static size_t ByteIndex(std::string_view text, int character) {
    // Stops at the text's end, so an index that is too high gives the size. SetText depends on
    // this to keep a text shorter than maxLength as it is.
    size_t at = 0;
    for (; character > 0 && at < text.size(); --character) SkipLetter(text, at);
    return at;
}
static int CountLetters(std::string_view text) {
    int count = 0;
    for (size_t at = 0; at < text.size(); ++count) SkipLetter(text, at);
    return count;
}

// -- text inputs
void TextInput::OnWake() {
    EnsureTouchArea(*Host());
    m_notifiedText = text;
    m_anchor = m_caret = CountLetters(text);
    UpdateWidgets();
}
void TextInput::OnDisable() { SetFocus(false); }

void TextInput::SetText(std::string newText) {
    if (maxLength > 0) newText.resize(ByteIndex(newText, maxLength));
    text = std::move(newText);
    Changed();
}

void TextInput::Changed() {
    int count = CountLetters(text);
    m_anchor = std::min(m_anchor, count);
    m_caret = std::min(m_caret, count);
    if (!m_hasFocus) m_anchor = m_caret = count;
    UpdateWidgets();
    // Remembers the new text before OnChange runs, so that setting the same text again from there
    // causes no second call.
    if (std::exchange(m_notifiedText, text) != text) OnChange();
}

void TextInput::Submit() { OnSubmit(); }

void TextInput::SetFocus(bool on) {
    InterfaceState* state = InterfaceState::Get();
    // Gaining the focus needs an active host and an enabled component. Losing it needs neither, so
    // OnDisable can still give it up.
    if (m_hasFocus == on || !state || (on && !(Host() && Host()->IsActive() && IsEnabled()))) return;
    // The old input must leave first: its call clears focusedInput and turns typing off, which
    // would undo the lines below if it came later.
    if (on && state->focusedInput) state->focusedInput->SetFocus(false);
    m_hasFocus = on;
    m_isShiftHeld = false;
    m_composedText.clear();
    state->focusedInput = on ? this : nullptr;
    Input::SetTyping(on);
    if (!on && m_anchor != m_caret) Select(m_caret, m_caret);
    UpdateWidgets();
    OnFocus(on);
}

int TextInput::TouchedCharacter() const {
    if (!label || !label->Host()) return CountLetters(text);
    Vector2 point(label->Host()->ToLocal(PixelToInterface(CurrentTouch().Position)));
    return std::min(label->CharacterAt(point), CountLetters(text));
}
void TextInput::Press(bool isDown) {
    if (isDown && m_hasFocus) Select(TouchedCharacter(), TouchedCharacter());
}
void TextInput::Drag(Vector2) {
    if (m_hasFocus) Select(m_anchor, TouchedCharacter());
}
void TextInput::Click() {
    // Press has already placed the caret. Placing it again would drop a range selected by Drag.
    if (m_hasFocus) return;
    SetFocus(true);
    Select(TouchedCharacter(), TouchedCharacter());
}

void TextInput::HandleKeys() {
    // A new touch received by another object ends the typing, and the waiting keys are not
    // handled.
    for (const Touch& touch : Input::Touches())
        if (touch.State == Touch::Phase::Began &&
            InterfaceState::Get()->dispatcher->ReceiverOf(touch.ID) != Ref<Object>(Host()))
            return SetFocus(false);
    std::vector<InputEvent> events(Input::Events().begin(), Input::Events().end());
    for (const InputEvent& event : events) {
        bool isShift = event.KeyCode == Key::LeftShift || event.KeyCode == Key::RightShift;
        if (event.What == InputEvent::Kind::Compose) {
            m_composedText = event.TypedText;
            UpdateWidgets();
        } else if (event.What == InputEvent::Kind::Text) {
            m_composedText.clear();
            Replace(m_anchor, m_caret, event.TypedText);
        } else if (event.What == InputEvent::Kind::KeyDown && !isShift) {
            HandleKey(event.KeyCode);
        } else if (isShift) {
            m_isShiftHeld = event.What == InputEvent::Kind::KeyDown;
        }
        // Escape, or code called by the handlers, may have taken the focus away. The remaining
        // events are then not for this input.
        if (!m_hasFocus) return;
    }
}

void TextInput::HandleKey(Key key) {
    if (!m_composedText.empty()) return;  // while text is being composed, the input method handles the keys
    int count = CountLetters(text), low = std::min(m_anchor, m_caret), high = std::max(m_anchor, m_caret);
    // With Shift held the anchor stays and the range changes; otherwise both ends move and the
    // selection is gone.
    auto go = [&](int to) { Select(m_isShiftHeld ? m_anchor : std::clamp(to, 0, count), std::clamp(to, 0, count)); };
    switch (key) {
        case Key::Escape: return SetFocus(false);
        case Key::Return:
        case Key::KeypadEnter: return Submit();
        // Without a selection this removes the letter before the caret: at 3, the range 2 to 3. At
        // 0 the range is empty.
        case Key::Backspace: return Replace(low == high ? std::max(low - 1, 0) : low, high, {});
        case Key::Delete: return Replace(low, low == high ? std::min(high + 1, count) : high, {});
        // With letters 2 to 5 selected, Left goes to 2 and Right to 5, wherever the caret is.
        case Key::Left: return go(low != high && !m_isShiftHeld ? low : m_caret - 1);
        case Key::Right: return go(low != high && !m_isShiftHeld ? high : m_caret + 1);
        case Key::Home: return go(0);
        case Key::End: return go(count);
        default: return;
    }
}

// Puts typed text in place of a range of letters. With a maxLength of 5, "xyz" typed after "abcd"
// is tried with 3, 2 and 1 letters and gives "abcdx".
void TextInput::Replace(int from, int to, std::string_view typedText) {
    if (from > to) std::swap(from, to);
    const std::string textBefore = text.substr(0, ByteIndex(text, from)), textAfter = text.substr(ByteIndex(text, to));
    std::string textBeforeCaret;
    int letterCount = CountLetters(typedText);
    do {  // removes typed letters until the text fits; an accent doesn't count as a letter
        textBeforeCaret = textBefore + std::string(typedText.substr(0, ByteIndex(typedText, letterCount)));
        text = textBeforeCaret + textAfter;
    } while (maxLength > 0 && CountLetters(text) > maxLength && letterCount-- > 0);
    bool hadSelection = m_anchor != m_caret;
    // Counted in the joined text, because a typed accent can merge with the letter before it and
    // then adds nothing to the count.
    m_anchor = m_caret = CountLetters(textBeforeCaret);
    if (hadSelection) OnSelect(m_caret, m_caret);
    Changed();
}

void TextInput::Select(int anchor, int caret) {
    // Moving a bare caret from 2 to 3 is not reported; making, changing or dropping a range is.
    bool hasSelectionChanged = (m_anchor != m_caret || anchor != caret) && (m_anchor != anchor || m_caret != caret);
    m_anchor = anchor;
    m_caret = caret;
    UpdateWidgets();
    if (hasSelectionChanged) OnSelect(std::min(anchor, caret), std::max(anchor, caret));
}

static Ref<Widget> MakeMark(const char* name, const Label& label, Color tint, int order) {
    Ref<Block> mark = Object::Create(name, label.Host())->Add<Block>();
    mark->SetPivot(Pivot::BottomLeft);
    mark->SetTint(tint);
    mark->SetOrder(order);
    return mark;
}
static void PlaceMark(Widget& mark, Rect place) {
    mark.Host()->SetLocalPosition({place.x, place.y, 0});
    mark.SetWidth(std::max(int(std::lround(place.width)), 2));
    mark.SetHeight(int(std::lround(place.height)));
}

void TextInput::OnSelect(int from, int to) {
    if (!label || !label->Host() || (from == to && !m_highlight)) return;
    if (!m_highlight) m_highlight = MakeMark("highlight", *label, {1, 1, 1, 0.35f}, label->order);
    Show(m_highlight, from != to);
    Rect a = label->CaretAt(from), b = label->CaretAt(to);
    PlaceMark(*m_highlight, {std::min(a.x, b.x), a.y, std::abs(b.x - a.x), a.height});
}

void TextInput::UpdateWidgets() {
    if (!label) return;
    std::string shownText = text;
    // Text being composed is shown at the caret but doesn't enter `text` until a Text event
    // delivers it.
    shownText.insert(ByteIndex(text, m_caret), m_composedText);
    label->SetCodes(false);
    label->SetText(shownText);
    if (!m_caretMark && m_hasFocus && label->Host())
        m_caretMark = MakeMark("caret", *label, label->tint, label->order + 1);
    if (!m_caretMark) return;
    Show(m_caretMark, m_hasFocus);
    Rect caretBox = label->CaretAt(m_caret + CountLetters(m_composedText));
    PlaceMark(*m_caretMark, {caretBox.x - 1, caretBox.y, 2, caretBox.height});
}

// -- long texts
void TextList::OnWake() {
    EnsureTouchArea(*Host());
    if (bar) bar->OnChange.Add(this, &TextList::ScrollToBarValue);
    UpdateWidgets();
}

void TextList::Clear() {
    m_paragraphs.clear();
    m_lines.clear();
    m_openCodes.clear();
    m_firstVisibleLine = 0;
    UpdateWidgets();
}

// Repeats open colours and links in each line, because the line in which they began may have scrolled away.
void TextList::AppendLines(const std::string& text) {
    for (const std::string& line : Split(label->Wrap(text), "\n")) {
        // "[ff0000]a" followed by "b" becomes "[ff0000]a[-]" and "[ff0000]b[-]". Codes left open
        // also carry over into the next paragraph.
        OpenCodes openCodes = label->codes ? FindOpenCodes(m_openCodes + line) : OpenCodes();
        m_lines.push_back(m_openCodes + line + openCodes.end);
        m_openCodes = std::move(openCodes.begin);
    }
}

void TextList::Add(std::string text) {
    if (label) AppendLines(text);
    m_paragraphs.push_back(std::move(text));
    UpdateWidgets();
}

void TextList::OnLateFrame() {  // breaks the lines again if the label's size has changed
    if (!label || (label->width == m_labelWidth && label->height == m_labelHeight)) return;
    m_lines.clear();
    m_openCodes.clear();
    // Starts from the paragraphs, because m_lines already contains the old breaks and the repeated
    // codes.
    for (const std::string& text : m_paragraphs) AppendLines(text);
    UpdateWidgets();
}

int TextList::VisibleLineCount() const {
    float lineHeight = label ? label->LineHeight() : 0;
    // The last line needs no spacing below it, so one spacing is added: height 100, spacing 4 and
    // line height 26 give 104.01 / 26, which is 4 lines instead of 3.
    return lineHeight > 0 ? std::max(int((float(label->height) + label->spacing.y + 0.01f) / lineHeight), 1) : 1;
}

void TextList::ScrollTo(int line) {
    // The last page stays full: with 100 lines, 10 of them visible, the first visible line is at
    // most 90.
    m_firstVisibleLine = std::clamp(line, 0, std::max(LineCount() - VisibleLineCount(), 0));
    UpdateWidgets();
}

void TextList::Drag(Vector2 step) {
    float lineHeight = label ? label->LineHeight() : 0;
    if (lineHeight <= 0) return;
    // Keeps the part of a line that is left over. With a line height of 20, two steps of 15 scroll
    // by 0 and then 1 line, and leave 10.
    m_dragRemainder += step.y;
    int lineCount = int(m_dragRemainder / lineHeight);
    m_dragRemainder -= float(lineCount) * lineHeight;
    if (lineCount) ScrollTo(m_firstVisibleLine + lineCount);
}
void TextList::ScrollByWheel(float notches) { ScrollTo(m_firstVisibleLine - int(std::lround(notches * 3))); }

void TextList::ScrollToBarValue() {
    ScrollTo(int(std::lround(bar->value * float(std::max(LineCount() - VisibleLineCount(), 0)))));
}

void TextList::UpdateWidgets() {
    if (!label) return;
    m_labelWidth = label->width;
    m_labelHeight = label->height;
    std::string visibleText;
    int end = std::min(m_firstVisibleLine + VisibleLineCount(), LineCount());
    for (int i = m_firstVisibleLine; i < end; ++i)
        visibleText += (i > m_firstVisibleLine ? "\n" : "") + m_lines[size_t(i)];
    label->SetText(visibleText);
    if (!bar) return;
    int hiddenLineCount = std::max(LineCount() - VisibleLineCount(), 0);
    bar->SetThumbSize(hiddenLineCount ? float(VisibleLineCount()) / float(LineCount()) : 1);
    bar->ShowValue(hiddenLineCount ? float(m_firstVisibleLine) / float(hiddenLineCount) : 0);
}
