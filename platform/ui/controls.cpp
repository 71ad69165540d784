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
    if (std::exchange(m_touches, 0)) Apply();
}
void Button::Changed() { Apply(); }

void Button::SetLook(Look look) {
    m_look = look;
    Apply();
}
void Button::Press(bool down) {
    m_touches = std::max(m_touches + (down ? 1 : -1), 0);
    Apply();
}

void Button::Apply() {
    bool isDisabled = m_look == Look::Disabled, isPressed = !isDisabled && m_touches;
    Ref<Widget> plate = target ? target : Host() ? Host()->Get<Widget>() : Ref<Widget>();
    if (plate) {
        plate->SetShade(isDisabled ? disabledTint : isPressed ? pressedTint : Color{});
        Replace(*plate, isDisabled ? disabledSprite : isPressed ? pressedSprite : std::string());
    }
    if (!Host()) return;
    for (const Ref<Widget>& widget : Host()->AllBelow<Widget>())
        if (widget != plate) {
            widget->SetShade({1, 1, 1, isDisabled ? disabledAlpha : 1});
            widget->SetSink(isDisabled || isPressed ? pressedDepth : 0);
        }
    Scale(isPressed);
}

// An empty `sprite` restores the widget's own sprite, unless something else has changed it meanwhile.
void Button::Replace(Widget& widget, const std::string& sprite) {
    auto* picture = dynamic_cast<Sprite*>(&widget);
    if (!picture) return;
    if (!m_writtenSprite.empty() && picture->sprite == m_writtenSprite) picture->SetSprite(m_ownSprite);
    m_writtenSprite = sprite;
    if (sprite.empty()) return;
    m_ownSprite = picture->sprite;
    picture->SetSprite(sprite);
}
void Button::Scale(bool isPressed) {
    if (m_isScaled && Host()->LocalScale() == m_writtenScale) Host()->SetLocalScale(m_ownScale);
    m_isScaled = isPressed && pressedScale != 1;
    if (!m_isScaled) return;
    m_ownScale = Host()->LocalScale();
    m_writtenScale = m_ownScale * pressedScale;
    Host()->SetLocalScale(m_writtenScale);
}

// -- toggles
void Toggle::OnWake() {
    EnsureTouchArea(*Host());
    if (!m_isSet) m_isOn = startsOn;
    Write();
}
void Toggle::Write() {
    if (mark) mark->SetAlpha(m_isOn ? 1 : 0);
}
void Toggle::Click() { SetOn(group ? true : !m_isOn); }

void Toggle::SetOn(bool on) {
    bool isNew = m_isOn != on;
    m_isSet = true;
    m_isOn = on;
    Write();
    if (on && group && World::Exists())
        for (const Ref<Toggle>& toggle : World::Current().All<Toggle>(HIDDEN_TOO))
            if (toggle && toggle.Target() != this && toggle->group == group && toggle->IsOn()) toggle->SetOn(false);
    if (isNew) OnChange();
}

// -- sliders
static float Share(float value) { return value > 0 ? std::min(value, 1.f) : 0; }  // clamps to 0..1; 0 for NaN

void Slider::OnWake() { Write(); }
void Slider::Changed() {
    value = Share(value);
    Write();
}
void Slider::SetValue(float newValue) {
    const float before = value;
    ShowValue(newValue);
    if (value != before) OnChange();
}
void Slider::ShowValue(float newValue) {
    value = Share(newValue);
    Write();
}
void Slider::SetThumbSize(float share) {
    thumbSize = Share(share);
    Write();
}

void Slider::Write() {
    auto* filled = foreground ? dynamic_cast<Sprite*>(&*foreground) : nullptr;
    if (filled && filled->IsFilled()) filled->SetAmount(value);
    if (!background) return;
    bool isWide = background->width >= background->height;
    float length = float(isWide ? background->width : background->height);
    auto stretch = [&](Widget& widget, float to) {
        if (isWide)
            widget.SetWidth(int(std::lround(to)));
        else
            widget.SetHeight(int(std::lround(to)));
    };
    if (foreground && !(filled && filled->IsFilled())) stretch(*foreground, length * value);
    if (!thumb || !thumb->Host() || !background->Host()) return;
    thumb->Host()->SetActive(thumbSize < 1);
    float size = std::max(length * thumbSize, std::min(length, float(isWide ? thumb->height : thumb->width)));
    stretch(*thumb, size);
    Rect track = background->LocalRect(), own = thumb->LocalRect();
    Vector3 corner(track.x, track.y, 0), place = thumb->Host()->LocalPosition();
    (isWide ? corner.x : corner.y) += (length - size) * (isWide ? value : 1 - value);
    const Object* above = thumb->Host()->Owner();
    if (above) corner = PoseIn(*background->Host(), *above)(corner);
    (isWide ? place.x : place.y) = isWide ? corner.x - own.x : corner.y - own.y;
    thumb->Host()->SetLocalPosition(place);
}
