/*
 * Pushes fields into a widget again each frame, so values set elsewhere for the same property
 * don't last. Without a widget, nothing happens.
 */
#include "game/screens/widget_animations.h"

COMPONENT(WidgetColorAnimation, Component)
COMPONENT(FilledSpriteFillAmountAnimation, Component)
COMPONENT(LabelSpacingAnimation, Component)

void WidgetColorAnimation::OnFrame() {
    if (m_widget) m_widget->SetTint(color);
}

void FilledSpriteFillAmountAnimation::OnWake() {
    m_filledSprite = Host()->Get<Sprite>();
    // Children are searched only if the object has no sprite itself; an unfilled one is dropped.
    if (!m_filledSprite) m_filledSprite = Host()->Below<Sprite>();
    if (m_filledSprite && !m_filledSprite->IsFilled()) m_filledSprite = {};
}

void FilledSpriteFillAmountAnimation::OnFrame() {
    if (m_filledSprite) m_filledSprite->SetAmount(fillAmount);
}

void LabelSpacingAnimation::OnLateFrame() {
    if (m_uiLabel && useFloatSpacing) m_uiLabel->SetSpacing({m_floatSpacingX, m_floatSpacingY});
}
