/*
 * Makes renderers glow by switching the shader of their own materials and passing on values that
 * change from frame to frame. Play takes the materials from bodyRenderer, so that list has to be
 * filled first. While the object is active, OnFrame writes the values that differ from those last
 * applied. Stop and deactivation both end in Hide, which resets cutoff and color and puts the
 * normal shaders back.
 */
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
        // Restores the shaders while the saved names still match m_sharedMtrl by index. Without
        // this, a second Play during the glow would save the glow's shader as the normal one.
        SetGlow(false);
        m_sharedMtrl.clear();
        for (const Ref<Renderer>& renderer : bodyRenderer)
            for (int slot = 0; renderer && slot < int(renderer->materials.size()); ++slot)
                if (const Ref<Material> ownMaterial = renderer->OwnMaterial(slot)) m_sharedMtrl.push_back(ownMaterial);
        SetGlow(true);
        const Ref<Texture> overlay = arrSubTexs[size_t(texture)];
        Write([&](ShaderValues& values) { values.Set("_SubTex", overlay); });
    }
    SetActive(true);
}

void WeaponShaderControl_SuperPower::Stop() {
    SetActive(false);
    Hide();  // OnDisable isn't called if the weapon itself is hidden
}

void WeaponShaderControl_SuperPower::OnFrame() {
    if (bodyRenderer.empty() || m_sharedMtrl.empty()) return;
    // A weapon that was put away before super power ended has been taken up again.
    if (m_normalShaders.empty()) return SetActive(false);
    if (tiling != m_appliedValues.tiling || offset != m_appliedValues.offset)
        Write([&](ShaderValues& values) { values.SetTiling("_SubTex", tiling, offset); });
    // The comparison uses the unclamped value: a cutoff of 1.2 is written once as 1 and remembered
    // as 1.2, so the next frame doesn't write it again.
    if (cutoff != m_appliedValues.cutoff)
        Write([&](ShaderValues& values) { values.Set("_Cutoff", std::clamp(cutoff, 0.f, 1.f)); });
    if (color != m_appliedValues.color) Write([&](ShaderValues& values) { values.Set("_Color", color); });
    m_appliedValues = {tiling, offset, color, cutoff};
}

void WeaponShaderControl_SuperPower::OnDisable() { Hide(); }

void WeaponShaderControl_SuperPower::Hide() {
    // Both copies change together, so that OnFrame sees a difference only after a new value
    // arrives.
    cutoff = m_appliedValues.cutoff = 1;
    color = m_appliedValues.color = {1, 1, 1, 1};
    Write([](ShaderValues& values) {
        values.Set("_Cutoff", 1.f);
        values.Set("_Color", Color{1, 1, 1, 1});  // the normal shader uses it, too
    });
    // Stop can lead here twice, through OnDisable and directly. The second time no names are
    // saved, so no shader changes.
    SetGlow(false);
}

void WeaponShaderControl_SuperPower::SetGlow(bool on) {
    const std::vector<std::string> previousShaders = std::exchange(m_normalShaders, {});
    for (size_t i = 0; i < m_sharedMtrl.size(); ++i) {
        Material& material = *m_sharedMtrl[i];
        if (on)
            m_normalShaders.push_back(std::exchange(material.shader, "NORQ/WeaponTransparentAdd"));
        else if (i < previousShaders.size())
            material.shader = previousShaders[i];
    }
}

void WeaponShaderControl_SuperPower::Write(const std::function<void(ShaderValues&)>& change) const {
    for (const Ref<Material>& material : m_sharedMtrl)
        if (material) change(material->values);
}
