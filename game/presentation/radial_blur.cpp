/*
 * Drives a blur effect on a camera and supplies its material. Play and Stop reset the time and
 * width, then switch the component; while it is on, each UpdateMaterial call advances the time and
 * widens the blur. After half a second the width is 0.1.
 */
#include "game/presentation/radial_blur.h"

COMPONENT(RadialBlur, ImageEffect)

static constexpr float MAX_BLUR_WIDTH = 0.2f;

void RadialBlur::OnWake() {
    // Replaces the width from the template with 0, so the blur starts from nothing.
    Init();
    if (!m_isEnable) SetEnabled(false);
}

void RadialBlur::Init() { m_Time = blurWidth = 0; }

void RadialBlur::Play() {
    Init();
    m_isEnable = true;
    SetEnabled(true);
}

void RadialBlur::Stop() {
    Init();
    m_isEnable = false;
    SetEnabled(false);
}

Ref<Material> RadialBlur::GetMaterial() {
    if (!rbMaterial) {
        // Made at the first request and then kept, so a later change of rbShader has no effect on
        // it.
        auto material = std::make_unique<Material>();
        material->shader = rbShader;
        rbMaterial = Own(std::move(material));
    }
    return rbMaterial;
}

Ref<Material> RadialBlur::UpdateMaterial() {
    if (m_isEnable && m_Time <= 1) {
        m_Time += WorldClock().delta;
        blurWidth = Lerp(0, MAX_BLUR_WIDTH, m_Time);
    }
    Ref<Material> material = GetMaterial();
    material->values.Set("_BlurStrength", blurStrength);
    material->values.Set("_BlurWidth", m_isEnable ? blurWidth : 0);
    return material;
}
