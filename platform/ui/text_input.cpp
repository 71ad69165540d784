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
static size_t ByteOf(std::string_view text, int character) {
    size_t at = 0;
    for (; character > 0 && at < text.size(); --character) SkipLetter(text, at);
    return at;
}
static int CountOf(std::string_view text) {
    int count = 0;
    for (size_t at = 0; at < text.size(); ++count) SkipLetter(text, at);
    return count;
}

// -- text inputs
void TextInput::OnWake() {
    EnsureTouchArea(*Host());
    m_notified = text;
    m_anchor = m_caret = CountOf(text);
    Write();
}
void TextInput::OnDisable() { SetFocus(false); }

void TextInput::SetText(std::string newText) {
    if (maxLength > 0) newText.resize(ByteOf(newText, maxLength));
    text = std::move(newText);
    Changed();
}

void TextInput::Changed() {
    int count = CountOf(text);
    m_anchor = std::min(m_anchor, count);
    m_caret = std::min(m_caret, count);
    if (!m_hasFocus) m_anchor = m_caret = count;
    Write();
    if (std::exchange(m_notified, text) != text) OnChange();
}

void TextInput::Submit() { OnSubmit(); }

void TextInput::SetFocus(bool on) {
    InterfaceState* state = InterfaceState::Get();
    if (m_hasFocus == on || !state || (on && !(Host() && Host()->IsActive() && IsEnabled()))) return;
    if (on && state->focus) state->focus->SetFocus(false);
    m_hasFocus = on;
    m_isShift = false;
    m_composed.clear();
    state->focus = on ? this : nullptr;
    Input::SetTyping(on);
    if (!on && m_anchor != m_caret) Select(m_caret, m_caret);
    Write();
    OnFocus(on);
}

int TextInput::Touched() const {
    if (!label || !label->Host()) return CountOf(text);
    Vector2 point(label->Host()->ToLocal(PixelToInterface(CurrentTouch().Position)));
    return std::min(label->CharacterAt(point), CountOf(text));
}
void TextInput::Press(bool down) {
    if (down && m_hasFocus) Select(Touched(), Touched());
}
void TextInput::Drag(Vector2) {
    if (m_hasFocus) Select(m_anchor, Touched());
}
void TextInput::Click() {
    if (m_hasFocus) return;
    SetFocus(true);
    Select(Touched(), Touched());
}

void TextInput::TakeKeys() {
    for (const Touch& touch : Input::Touches())
        if (touch.State == Touch::Phase::Began &&
            InterfaceState::Get()->dispatcher->ReceiverOf(touch.ID) != Ref<Object>(Host()))
            return SetFocus(false);
    std::vector<InputEvent> events(Input::Events().begin(), Input::Events().end());
    for (const InputEvent& event : events) {
        bool isShift = event.Code == Key::LeftShift || event.Code == Key::RightShift;
        if (event.What == InputEvent::Kind::Compose) {
            m_composed = event.Typed;
            Write();
        } else if (event.What == InputEvent::Kind::Text) {
            m_composed.clear();
            Replace(m_anchor, m_caret, event.Typed);
        } else if (event.What == InputEvent::Kind::KeyDown && !isShift) {
            TakeKey(event.Code);
        } else if (isShift) {
            m_isShift = event.What == InputEvent::Kind::KeyDown;
        }
        if (!m_hasFocus) return;
    }
}

void TextInput::TakeKey(Key key) {
    if (!m_composed.empty()) return;  // the input method uses the key
    int count = CountOf(text), low = std::min(m_anchor, m_caret), high = std::max(m_anchor, m_caret);
    auto go = [&](int to) { Select(m_isShift ? m_anchor : std::clamp(to, 0, count), std::clamp(to, 0, count)); };
    switch (key) {
        case Key::Escape: return SetFocus(false);
        case Key::Return:
        case Key::KeypadEnter: return Submit();
        case Key::Backspace: return Replace(low == high ? std::max(low - 1, 0) : low, high, {});
        case Key::Delete: return Replace(low, low == high ? std::min(high + 1, count) : high, {});
        case Key::Left: return go(low != high && !m_isShift ? low : m_caret - 1);
        case Key::Right: return go(low != high && !m_isShift ? high : m_caret + 1);
        case Key::Home: return go(0);
        case Key::End: return go(count);
        default: return;
    }
}

void TextInput::Replace(int from, int to, std::string_view typed) {
    if (from > to) std::swap(from, to);
    const std::string left = text.substr(0, ByteOf(text, from)), right = text.substr(ByteOf(text, to));
    std::string begin;
    int letters = CountOf(typed);
    do {  // removes typed letters until the text fits; an accent doesn't count as a letter
        begin = left + std::string(typed.substr(0, ByteOf(typed, letters)));
        text = begin + right;
    } while (maxLength > 0 && CountOf(text) > maxLength && letters-- > 0);
    bool hadRange = m_anchor != m_caret;
    m_anchor = m_caret = CountOf(begin);
    if (hadRange) OnSelect(m_caret, m_caret);
    Changed();
}

void TextInput::Select(int anchor, int caret) {
    bool isNew = (m_anchor != m_caret || anchor != caret) && (m_anchor != anchor || m_caret != caret);
    m_anchor = anchor;
    m_caret = caret;
    Write();
    if (isNew) OnSelect(std::min(anchor, caret), std::max(anchor, caret));
}

static Ref<Widget> MakeMark(const char* name, const Label& label, Color tint, int order) {
    Ref<Block> made = Object::Create(name, label.Host())->Add<Block>();
    made->SetPivot(Pivot::BottomLeft);
    made->SetTint(tint);
    made->SetOrder(order);
    return made;
}
static void Cover(Widget& mark, Rect place) {
    mark.Host()->SetLocalPosition({place.x, place.y, 0});
    mark.SetWidth(std::max(int(std::lround(place.width)), 2));
    mark.SetHeight(int(std::lround(place.height)));
}

void TextInput::OnSelect(int from, int to) {
    if (!label || !label->Host() || (from == to && !m_highlight)) return;
    if (!m_highlight) m_highlight = MakeMark("highlight", *label, {1, 1, 1, 0.35f}, label->order);
    Show(m_highlight, from != to);
    Rect a = label->CaretAt(from), b = label->CaretAt(to);
    Cover(*m_highlight, {std::min(a.x, b.x), a.y, std::abs(b.x - a.x), a.height});
}

void TextInput::Write() {
    if (!label) return;
    std::string shownText = text;
    shownText.insert(ByteOf(text, m_caret), m_composed);
    label->SetCodes(false);
    label->SetText(shownText);
    if (!m_caretMark && m_hasFocus && label->Host())
        m_caretMark = MakeMark("caret", *label, label->tint, label->order + 1);
    if (!m_caretMark) return;
    Show(m_caretMark, m_hasFocus);
    Rect place = label->CaretAt(m_caret + CountOf(m_composed));
    Cover(*m_caretMark, {place.x - 1, place.y, 2, place.height});
}

// -- long texts
void TextList::OnWake() {
    EnsureTouchArea(*Host());
    if (bar) bar->OnChange.Add(this, &TextList::FollowBar);
    Write();
}

void TextList::Clear() {
    m_texts.clear();
    m_lines.clear();
    m_open.clear();
    m_first = 0;
    Write();
}

// Repeats open colours and links in each line, because the line in which they began may have scrolled away.
void TextList::Wrap(const std::string& text) {
    for (const std::string& line : Split(label->Wrap(text), "\n")) {
        OpenCodes open = label->codes ? FindOpenCodes(m_open + line) : OpenCodes();
        m_lines.push_back(m_open + line + open.end);
        m_open = std::move(open.begin);
    }
}

void TextList::Add(std::string text) {
    if (label) Wrap(text);
    m_texts.push_back(std::move(text));
    Write();
}

void TextList::OnLate() {  // breaks the lines again if anchors have stretched the label
    if (!label || (label->width == m_width && label->height == m_height)) return;
    m_lines.clear();
    m_open.clear();
    for (const std::string& text : m_texts) Wrap(text);
    Write();
}

int TextList::VisibleLines() const {
    float line = label ? label->LineHeight() : 0;
    return line > 0 ? std::max(int((float(label->height) + label->spacing.y + 0.01f) / line), 1) : 1;
}

void TextList::ScrollTo(int line) {
    m_first = std::clamp(line, 0, std::max(LineCount() - VisibleLines(), 0));
    Write();
}

void TextList::Drag(Vector2 step) {
    float line = label ? label->LineHeight() : 0;
    if (line <= 0) return;
    m_dragRemainder += step.y;
    int lines = int(m_dragRemainder / line);
    m_dragRemainder -= float(lines) * line;
    if (lines) ScrollTo(m_first + lines);
}
void TextList::Wheel(float notches) { ScrollTo(m_first - int(std::lround(notches * 3))); }

void TextList::FollowBar() {
    ScrollTo(int(std::lround(bar->value * float(std::max(LineCount() - VisibleLines(), 0)))));
}

void TextList::Write() {
    if (!label) return;
    m_width = label->width;
    m_height = label->height;
    std::string seen;
    int end = std::min(m_first + VisibleLines(), LineCount());
    for (int i = m_first; i < end; ++i) seen += (i > m_first ? "\n" : "") + m_lines[size_t(i)];
    label->SetText(seen);
    if (!bar) return;
    int rest = std::max(LineCount() - VisibleLines(), 0);
    bar->SetThumbSize(rest ? float(VisibleLines()) / float(LineCount()) : 1);
    bar->ShowValue(rest ? float(m_first) / float(rest) : 0);
}
