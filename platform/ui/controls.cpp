/*
 * Shows the state of buttons, toggles and sliders by changing widgets that exist already. Presses
 * and taps arrive through the Touchable methods, while a slider moves only when other code sets
 * its value. A change is first stored in the control's fields; then one function, ApplyLook() or
 * UpdateWidgets(), derives the look from them and can be run again without harm. A button also
 * remembers the sprite and scale it replaced, and puts them back before it applies the next look.
 */
#include "ui/controls.h"

#include <algorithm>

#include "core/flag.h"
#include "ui/inner.h"
#include "ui/sprite.h"
#include "world/world.h"

COMPONENT(Button, Component)
COMPONENT(Toggle, Component)
COMPONENT(Slider, Component)

void EnsureTouchArea(Object& object) {
    if (!object.Get<TouchArea>()) object.Add<TouchArea>();
}

// -- buttons
void Button::OnWake() { EnsureTouchArea(*Host()); }
void Button::OnDisable() {
    // Forgets touches that are still down, so that the button isn't shown as pressed when it is
    // enabled again.
    if (std::exchange(m_touchCount, 0)) ApplyLook();
}
void Button::Changed() { ApplyLook(); }

void Button::SetLook(Look look) {
    m_look = look;
    ApplyLook();
}
void Button::Press(bool isDown) {
    // Counts touches: with two fingers down, lifting one leaves 1 and the button stays pressed.
    // The lower limit absorbs a release that comes after OnDisable() has reset the count.
    m_touchCount = std::max(m_touchCount + (isDown ? 1 : -1), 0);
    ApplyLook();
}

void Button::ApplyLook() {
    bool isDisabled = m_look == Look::Disabled, isPressed = !isDisabled && m_touchCount;
    Ref<Widget> targetWidget = target ? target : Host() ? Host()->Get<Widget>() : Ref<Widget>();
    if (targetWidget) {
        targetWidget->SetShade(isDisabled ? disabledTint : isPressed ? pressedTint : Color{});
        ReplaceSprite(*targetWidget, isDisabled ? disabledSprite : isPressed ? pressedSprite : std::string());
    }
    if (!Host()) return;
    for (const Ref<Widget>& widget : Host()->AllBelow<Widget>())
        if (widget != targetWidget) {
            widget->SetShade({1, 1, 1, isDisabled ? disabledAlpha : 1});
            widget->SetDownOffset(isDisabled || isPressed ? pressedDownOffset : 0);
        }
    UpdateScale(isPressed);
}

// An empty `sprite` restores the widget's own sprite, unless something else has changed it meanwhile.
void Button::ReplaceSprite(Widget& widget, const std::string& sprite) {
    auto* spriteWidget = dynamic_cast<Sprite*>(&widget);
    if (!spriteWidget) return;
    // Goes back to the own sprite first. Otherwise a change from pressed to disabled would store
    // the pressed sprite as the original.
    if (!m_appliedSprite.empty() && spriteWidget->sprite == m_appliedSprite) spriteWidget->SetSprite(m_originalSprite);
    m_appliedSprite = sprite;
    if (sprite.empty()) return;
    m_originalSprite = spriteWidget->sprite;
    spriteWidget->SetSprite(sprite);
}
void Button::UpdateScale(bool isPressed) {
    // Restores the stored scale instead of dividing. A second touch thus goes from 0.9 back to 1
    // and again to 0.9, not to 0.81. A scale set by something else meanwhile is kept.
    if (m_isScaled && Host()->LocalScale() == m_appliedScale) Host()->SetLocalScale(m_originalScale);
    m_isScaled = isPressed && pressedScale != 1;
    if (!m_isScaled) return;
    m_originalScale = Host()->LocalScale();
    m_appliedScale = m_originalScale * pressedScale;
    Host()->SetLocalScale(m_appliedScale);
}

// -- toggles
void Toggle::OnWake() {
    EnsureTouchArea(*Host());
    // A SetOn() before waking takes precedence over `startsOn`.
    if (!m_wasSwitched) m_isOn = startsOn;
    UpdateWidgets();
}
void Toggle::UpdateWidgets() {
    if (mark) mark->SetAlpha(m_isOn ? 1 : 0);
}
// In a group a tap only switches on, so it can't leave the group without a choice.
void Toggle::Click() { SetOn(group ? true : !m_isOn); }

void Toggle::SetOn(bool on) {
    bool hasChanged = m_isOn != on;
    m_wasSwitched = true;
    m_isOn = on;
    UpdateWidgets();
    // The nested calls pass `false` and so skip this loop. The others raise OnChange before this
    // toggle does.
    if (on && group && World::Exists())
        for (const Ref<Toggle>& toggle : World::Current().All<Toggle>(HIDDEN_TOO))
            if (toggle && toggle.Target() != this && toggle->group == group && toggle->IsOn()) toggle->SetOn(false);
    if (hasChanged) OnChange();
}

// -- sliders
void Slider::OnWake() { UpdateWidgets(); }
void Slider::Changed() {
    value = Clamp01(value);
    UpdateWidgets();
}
void Slider::SetValue(float newValue) {
    const float oldValue = value;
    ShowValue(newValue);
    // Compares the clamped value: at 1, SetValue(1.5) raises nothing.
    if (value != oldValue) OnChange();
}
void Slider::ShowValue(float newValue) {
    value = Clamp01(newValue);
    UpdateWidgets();
}
void Slider::SetThumbSize(float share) {
    thumbSize = Clamp01(share);
    UpdateWidgets();
}

void Slider::UpdateWidgets() {
    auto* filledSprite = foreground ? dynamic_cast<Sprite*>(&*foreground) : nullptr;
    if (filledSprite && filledSprite->IsFilled()) filledSprite->SetAmount(value);
    if (!background) return;
    bool isHorizontal = background->width >= background->height;
    float length = float(isHorizontal ? background->width : background->height);
    auto setLength = [&](Widget& widget, float newLength) {
        if (isHorizontal)
            widget.SetWidth(int(std::lround(newLength)));
        else
            widget.SetHeight(int(std::lround(newLength)));
    };
    if (foreground && !(filledSprite && filledSprite->IsFilled())) setLength(*foreground, length * value);
    if (!thumb || !thumb->Host() || !background->Host()) return;
    thumb->Host()->SetActive(thumbSize < 1);
    // Keeps the thumb at least as long as it is thick, but within the track: length 200, share
    // 0.02 and thickness 16 give 16, not 4.
    float size = std::max(length * thumbSize, std::min(length, float(isHorizontal ? thumb->height : thumb->width)));
    setLength(*thumb, size);
    Rect track = background->LocalRect(), thumbBox = thumb->LocalRect();
    // The thumb travels over the rest of the track: (200 - 16) * 0.5 = 92 units at value 0.5. On a
    // vertical track, value 0 is at the end with the larger y.
    Vector3 corner(track.x, track.y, 0), position = thumb->Host()->LocalPosition();
    (isHorizontal ? corner.x : corner.y) += (length - size) * (isHorizontal ? value : 1 - value);
    const Object* parent = thumb->Host()->ParentPointer();
    if (parent) corner = PoseIn(*background->Host(), *parent)(corner);
    (isHorizontal ? position.x : position.y) = isHorizontal ? corner.x - thumbBox.x : corner.y - thumbBox.y;
    thumb->Host()->SetLocalPosition(position);
}
