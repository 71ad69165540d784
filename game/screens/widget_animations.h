// Components with fields that clips can animate. They apply the values to a widget each frame. Not used yet.
#pragma once
#include "ui/label.h"
#include "ui/sprite.h"

class WidgetColorAnimation : public Component {
public:
    Color color;
    FIELDS(color)

protected:
    void OnWake() override { m_widget = Host()->Get<Widget>(); }
    void OnFrame() override;

private:
    Ref<Widget> m_widget;
};

class FilledSpriteFillAmountAnimation : public Component {  // sets how much of a filled sprite is visible
public:
    float fillAmount = 1;
    FIELDS(fillAmount)

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    Ref<Sprite> m_filledSprite;
};

class LabelSpacingAnimation : public Component {
public:
    Ref<Label> m_uiLabel;
    bool useFloatSpacing = true;  // if false, the label's spacing stays as is
    float m_floatSpacingX = 0, m_floatSpacingY = 0;
    FIELDS(m_uiLabel, useFloatSpacing, m_floatSpacingX, m_floatSpacingY)
    Ref<Label> uiLabel() const { return m_uiLabel; }

protected:
    void OnLateFrame() override;
};
