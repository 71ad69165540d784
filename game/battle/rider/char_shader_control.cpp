/*
 * Carries the fields that a clip animates over to the renderer once a frame. Showing an effect
 * first resets the values, then selects its clip and texture; OnLateFrame afterwards writes just
 * the fields that differ from what was last applied.
 */
#include "game/battle/rider/char_shader_control.h"

COMPONENT(CharShaderControl, MonoBehaviourObject)

void CharShaderControl::OnWake() {
    if (!renderer && Host()->Parent()) renderer = Host()->Parent()->Get<Renderer>();
    ResetShaderValues();
}

void CharShaderControl::OnEnable() {
    // Needed at each showing, because OnDisable clears the overrides and the texture with them.
    if (renderer && m_subTex) renderer->Overrides().Set("_SubTex", m_subTex);
}

void CharShaderControl::OnDisable() { ResetShaderValues(); }

void CharShaderControl::SetAnimation(CommonDefine::eDebuff debuff) {
    const size_t index = size_t(debuff);
    if (m_anim && index < arrShaderAnimClips.size()) {
        m_anim->Stop();
        m_anim->defaultClip = arrShaderAnimClips[index];
        if (m_anim->Host()->IsActive()) m_anim->Play();
    }
    m_subTex = index < arrSubTexs.size() ? arrSubTexs[index] : Ref<Texture>();
    // A shown object gets the texture now; a hidden one gets it when it is enabled.
    if (_activeInHierarchy()) OnEnable();
}

void CharShaderControl::ShowDebuff(CommonDefine::eDebuff debuff) {
    ResetShaderValues();
    SetAnimation(debuff);
}

void CharShaderControl::ResetShaderValues() {
    color = {};
    alpha = 1;
    // Resets all values, because the next effect's clip may not set each of them.
    tiling = {1, 1}, offset = {};
    subColorPower = subTexAlpha = subTexCutoff = 1;
    // Has to be reset together with the overrides. Otherwise a value equal to the one applied
    // before would count as unchanged and never reach the renderer.
    m_appliedValues = {};
    if (renderer) renderer->Overrides().Clear();
}

void CharShaderControl::OnLateFrame() {
    if (!renderer) return;
    ShaderValues& values = renderer->Overrides();
    if (tiling != m_appliedValues.tiling || offset != m_appliedValues.offset)
        values.SetTiling("_SubTex", m_appliedValues.tiling = tiling, m_appliedValues.offset = offset);
    if (color != m_appliedValues.color) values.Set("_Color", m_appliedValues.color = color);
    // Alpha is compared with the override itself instead of a remembered copy, so a value set from
    // elsewhere is noticed and replaced. A missing entry counts as 1.
    const ShaderValues::Entry* alphaEntry = values.Find("_Alpha");
    if (alpha != (alphaEntry ? alphaEntry->value.x : 1)) values.Set("_Alpha", alpha);
    const auto setIfChanged = [&](const char* name, float value, float& appliedValue) {
        if (value != appliedValue) values.Set(name, appliedValue = value);
    };
    setIfChanged("_ColorPower", subColorPower, m_appliedValues.subColorPower);
    setIfChanged("_Cutoff", subTexCutoff, m_appliedValues.subTexCutoff);
    setIfChanged("_SubAlpha", subTexAlpha, m_appliedValues.subTexAlpha);
}
