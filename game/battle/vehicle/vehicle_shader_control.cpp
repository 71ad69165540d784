/*
 * Shows a picture over the paint by writing to the material that the body's renderer shares with
 * others. Play chooses the texture and starts a clip, and OnFrame copies the animated fields into
 * the material when they differ from m_appliedValues. Disabling the object, at the end of the clip
 * or through Stop, hides the picture again.
 */
#include "game/battle/vehicle/vehicle_shader_control.h"

#include <algorithm>

#include "game/battle/game_manager.h"
#include "world/clip.h"

COMPONENT(VehicleShaderControl, MonoBehaviourObject)

void VehicleShaderControl::OnWake() {
    if (!shaderAnimation) shaderAnimation = _animation();
    m_sharedMtrl = SharedMaterial();
    Clear();
}

Ref<Material> VehicleShaderControl::SharedMaterial() const {
    return bodyRenderer && !bodyRenderer->materials.empty() ? bodyRenderer->materials[0] : Ref<Material>();
}

void VehicleShaderControl::Clear() {
    if (!bodyRenderer || !m_sharedMtrl) return;
    // Field and applied value change together, so OnFrame sees no difference to write.
    cutoff = m_appliedValues.cutoff = 1;
    m_sharedMtrl->values.Set("_Cutoff", 1.0f);
}

void VehicleShaderControl::Play(int index) {
    SetActive(true);
    if (!bodyRenderer || index < 0 || size_t(index) >= arrSubTexs.size()) return;
    // Fetched again because the renderer may have received another material since OnWake.
    m_sharedMtrl = SharedMaterial();
    if (!m_sharedMtrl) return;
    m_sharedMtrl->values.Set("_SubTex", arrSubTexs[size_t(index)]);
    if (!shaderAnimation) return;
    // No routine watches this clip, so the overlay stays until Stop or another disabling.
    if (index == SUPER_POWER) {
        Component::Stop("CoPlayEffectAnimation");  // stops the routine that shows tomato and oil
        shaderAnimation->Stop();
        shaderAnimation->Play("SuperPower_Vehicle");
        return;
    }
    const Ref<GameManager> battle = GameManager::Instance_noneCreate();
    if (_activeInHierarchy() && !(battle && battle->IsSuperPower))
        Restart("CoPlayEffectAnimation", CoPlayEffectAnimation());
}

Routine VehicleShaderControl::CoPlayEffectAnimation() {
    shaderAnimation->Stop();
    shaderAnimation->Play("Oil_Hit_once_5sec");
    while (shaderAnimation->IsPlaying()) co_await NextFrame();
    // Leads to OnDisable, whose Clear makes the overlay invisible.
    SetActive(false);
}

void VehicleShaderControl::Stop() {
    Component::Stop("CoPlayEffectAnimation");
    SetActive(false);
}
void VehicleShaderControl::PlayTomato() {
    Clear();
    Play(TOMATO);
}
void VehicleShaderControl::PlayOil() {
    Clear();
    Play(OIL);
}

void VehicleShaderControl::OnFrame() {
    if (!bodyRenderer || !m_sharedMtrl) return;
    ShaderValues& values = m_sharedMtrl->values;
    if (tiling != m_appliedValues.tiling || offset != m_appliedValues.offset) {
        values.SetTiling("_SubTex", tiling, offset);
        m_appliedValues.tiling = tiling;
        m_appliedValues.offset = offset;
    }
    if (cutoff != m_appliedValues.cutoff)
        values.Set("_Cutoff", std::clamp(m_appliedValues.cutoff = cutoff, 0.0f, 1.0f));
    if (!(color == m_appliedValues.color)) values.Set("_Color", m_appliedValues.color = color);
}
