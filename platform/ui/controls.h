// Buttons, switches, gauges, text inputs and long texts: components that work with widgets.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "ui/touch_area.h"

class Label;

class Button : public Component, public Touchable {  // Look::Disabled changes its appearance, but doesn't block taps
public:
    enum class Look { Normal, Disabled };
    Ref<Widget> target;  // null: the widget on the button's own object
    Color pressedTint{0.8f, 0.8f, 0.8f, 1}, disabledTint{0.5f, 0.5f, 0.5f, 1};
    float pressedScale = 1;
    std::string pressedSprite, disabledSprite;  // replace the target's sprite; empty: it stays the same
    int pressedDownOffset = 0;    // units by which the other widgets on a pressed or disabled button move down
    float disabledAlpha = 0.55f;  // multiplied with the alpha of the other widgets on a disabled button
    FIELDS(target, pressedTint, disabledTint, pressedScale, pressedSprite, disabledSprite, pressedDownOffset,
           disabledAlpha)
    SETTER(PressedScale, pressedScale)
    SETTER(PressedSprite, pressedSprite)
    void SetLook(Look look);
    Look CurrentLook() const { return m_look; }
    void Press(bool isDown) override;
    void Changed() override;

protected:
    void OnWake() override;
    void OnDisable() override;

private:
    void ApplyLook();
    void UpdateScale(bool isPressed);
    void ReplaceSprite(Widget& widget, const std::string& sprite);
    Look m_look = Look::Normal;
    int m_touchCount = 0;
    std::string m_originalSprite, m_appliedSprite;  // the target's own sprite, and the one that replaces it
    Vector3 m_originalScale, m_appliedScale;
    bool m_isScaled = false;
};
NAMES(Button::Look, Normal, Disabled)

class Toggle : public Component, public Touchable {
public:
    bool startsOn = false;
    Ref<Object> group;  // toggles that name the same object exclude each other
    Ref<Widget> mark;   // has alpha 1 while on, 0 while off
    Event<> OnChange;
    FIELDS(startsOn, group, mark, OnChange)
    SETTER(Group, group)
    SETTER(Mark, mark)
    bool IsOn() const { return m_isOn; }
    void SetOn(bool on);  // always updates the mark; raises OnChange only on a change
    void Click() override;

protected:
    void OnWake() override;

private:
    void UpdateWidgets();
    bool m_isOn = false, m_wasSwitched = false;
};

class Slider : public Component {  // gauge, progress bar and scroll bar; not moved by touches
public:
    float value = 0;      // 0 to 1
    float thumbSize = 1;  // share of the length; 1 hides the thumb, since there is nothing to scroll
    Ref<Widget> foreground, background, thumb;
    Event<> OnChange;
    FIELDS(value, thumbSize, foreground, background, thumb, OnChange)
    SETTER(Foreground, foreground)
    SETTER(Background, background)
    void SetValue(float value);
    void ShowValue(float value);  // doesn't raise OnChange
    void SetThumbSize(float share);
    void Changed() override;

protected:
    void OnWake() override;

private:
    void UpdateWidgets();
};

class TextInput : public Component, public Touchable {
public:
    std::string text;
    Ref<Label> label;   // shows codes like "[ff0000]" as plain text
    int maxLength = 0;  // letters; 0: no limit
    Event<> OnChange, OnSubmit;
    FIELDS(text, label, maxLength, OnChange, OnSubmit)
    SETTER(Label, label)
    SETTER(MaxLength, maxLength)
    void SetText(std::string text);
    void Submit();
    bool HasFocus() const { return m_hasFocus; }
    void SetFocus(bool on);  // `true` is ignored while hidden or disabled
    void Press(bool isDown) override;
    void Drag(Vector2) override;
    void Click() override;
    void Changed() override;
    void HandleKeys();  // called in World::OnInput while this text input has the focus

protected:
    virtual void OnFocus(bool) {}
    virtual void OnSelect(int from, int to);  // highlights the text between two character positions
    void OnWake() override;
    void OnDisable() override;

private:
    void HandleKey(Key key);
    void UpdateWidgets();
    void Replace(int from, int to, std::string_view typedText);
    void Select(int anchor, int caret);
    int TouchedCharacter() const;
    bool m_hasFocus = false, m_isShiftHeld = false;
    int m_anchor = 0, m_caret = 0;               // character positions; the text between them is selected
    std::string m_notifiedText, m_composedText;  // text at the last OnChange; text that the input method is composing
    Ref<Widget> m_caretMark, m_highlight;
};

class TextList : public Component, public Touchable {  // long scrollable texts, shown with one label
public:
    Ref<Label> label;
    Ref<Slider> bar;
    FIELDS(label, bar)
    OPERATIONS(Clear, Add)
    SETTER(Label, label)
    SETTER(Bar, bar)
    void Clear();
    void Add(std::string text);  // adds a paragraph, wrapped for the label
    int LineCount() const { return int(m_lines.size()); }
    void ScrollTo(int line);
    void Drag(Vector2 step) override;
    void ScrollByWheel(float notches) override;

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    int VisibleLineCount() const;
    void AppendLines(const std::string& text);
    void UpdateWidgets();
    void ScrollToBarValue();
    std::vector<std::string> m_paragraphs, m_lines;
    std::string m_openCodes;  // colour and link codes still open after the last line
    int m_firstVisibleLine = 0, m_labelWidth = 0, m_labelHeight = 0;
    float m_dragRemainder = 0;  // units dragged since the last scrolled line
};
