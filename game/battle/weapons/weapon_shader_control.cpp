#include "game/battle/weapons/weapon_shader_control.h"

#include <algorithm>

#include "world/clip.h"

COMPONENT(WeaponShaderControl_SuperPower, MonoBehaviourObject)

void WeaponShaderControl_SuperPower::OnWake() {
    if (!shaderAnimation) shaderAnimation = _animation();
    bodyRenderer.clear();
    Hide();
}

void WeaponShaderControl_SuperPower::Play(int texture) {
    if (texture >= 0 && texture < int(arrSubTexs.size())) {
        m_sharedMtrl.clear();
        for (const Ref<Renderer>& one : bodyRenderer)
            if (one)
                for (const Ref<Material>& material : one->materials)
                    if (material) m_sharedMtrl.push_back(material);
        const Ref<Texture> over = arrSubTexs[size_t(texture)];
        Write([&](ShaderValues& values) { values.Set("_SubTex", over); });
    }
    SetActive(true);
}

void WeaponShaderControl_SuperPower::OnFrame() {
    if (bodyRenderer.empty() || m_sharedMtrl.empty()) return;
    if (tiling != m_written.tiling || offset != m_written.offset)
        Write([&](ShaderValues& values) { values.SetTiling("_SubTex", tiling, offset); });
    if (cutoff != m_written.cutoff)
        Write([&](ShaderValues& values) { values.Set("_Cutoff", std::clamp(cutoff, 0.f, 1.f)); });
    if (color != m_written.color) Write([&](ShaderValues& values) { values.Set("_Color", color); });
    m_written = {tiling, offset, color, cutoff};
}

void WeaponShaderControl_SuperPower::OnDisable() { Hide(); }

void WeaponShaderControl_SuperPower::Hide() {
    cutoff = m_written.cutoff = 1;
    Write([](ShaderValues& values) { values.Set("_Cutoff", 1.f); });
}

void WeaponShaderControl_SuperPower::Write(const std::function<void(ShaderValues&)>& change) const {
    for (const Ref<Material>& one : m_sharedMtrl)
        if (one) change(one->values);
}
