// Changes a weapon's appearance.
#include "game/battle/weapons/weapon.h"
#include "game/battle/player/in_range.h"
#include "game/battle/weapons/weapon_shader_control.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_objects.h"
#include "render/render.h"

// Changes nothing if the child, its renderer or its material is missing. The texture goes into the
// renderer's own copy of the material, so other objects that use the same material keep theirs.
void Weapon::SetArmTexture(std::string_view childName, const Ref<Texture>& texture) {
    const Ref<Object> arm = Utility::FindChildByName(Host(), childName);
    if (const Ref<Renderer> renderer = arm ? arm->Get<Renderer>() : Ref<Renderer>())
        if (const Ref<Material> material = renderer->OwnMaterial()) material->values.Set("_MainTex", texture);
}

void Weapon::EnableEffects(bool on) { Utility::SetActive(m_effectList, on); }
void Weapon::ActiveGoldenEffect(bool on) { Utility::SetActive(m_goldenEffectList, on); }

// Only returns the renderers. Their shaders need no refresh, because materials refer to shaders by name.
std::vector<Ref<Renderer>> Weapon::RefreshShader() const { return Host()->AllBelow<Renderer>(); }

void Weapon::RemoveInRange() {
    if (const Ref<InRange> range = Host()->Below<InRange>()) range->Host()->SetActive(false);
}

// -- super power

void Weapon::SetShaderControl() {
    // A later call keeps the control and the renderers collected first. If the pool supplied none,
    // the next call tries again.
    if (m_shaderControl) return;
    const Ref<Object> effect = ObjectPoolManager::Get("WeaponShaderControl_SuperPower", Host());
    m_shaderControl = effect ? effect->Get<WeaponShaderControl_SuperPower>() : Ref<WeaponShaderControl_SuperPower>();
    if (!m_shaderControl) return;
    // A copy, so that the fallback to "model" doesn't end up in m_superpowerRenderList.
    std::vector<Ref<Object>> parts = m_superpowerRenderList;
    if (parts.empty()) parts.push_back(Utility::FindChildByName(Host(), "model"));  // not the arm next to it
    // Must come before the list is filled: OnWake clears bodyRenderer and would discard renderers
    // collected earlier.
    m_shaderControl->SetActive(true);
    m_shaderControl->bodyRenderer.clear();
    for (const Ref<Object>& part : parts)
        for (const Ref<Renderer>& renderer : part ? part->AllBelow<Renderer>() : std::vector<Ref<Renderer>>())
            m_shaderControl->bodyRenderer.push_back(renderer);
    m_shaderControl->Stop();
}

void Weapon::PlaySuperPower() {
    if (!m_shaderControl) return;
    // Play comes first because waking the control runs Hide, which sets cutoff to 1. The next
    // OnFrame then finds 0 against an applied 1 and writes it.
    m_shaderControl->Play();
    m_shaderControl->cutoff = 0;
}

void Weapon::StopSuperPower() {
    if (m_shaderControl) m_shaderControl->Stop();
}

// Without a control the result is 1, the same as after Stop.
float Weapon::GetCutOffValue() const { return m_shaderControl ? m_shaderControl->cutoff : 1; }
