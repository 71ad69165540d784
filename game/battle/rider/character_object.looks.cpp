// The rider's appearance: hair, dust, shadow, transparency and status effects.
#include "game/battle/rider/character_object.h"
#include "core/flag.h"
#include "game/battle/rider/char_shader_control.h"
#include "game/battle/rider/character_dust.h"
#include "game/battle/weapons/weapon.h"
#include "game/battle/weapons/weapon_shader_control.h"
#include "game/foundation/object_pool_manager.h"
#include "game/foundation/utility_objects.h"
#include "game/rules/faces.h"
#include "world/mesh.h"

// Serves skinned and plain mesh renderers alike. If the renderer or the asset is missing, the
// current mesh stays.
template <class T>
static void ReplaceMesh(const Ref<T>& renderer, const std::string& name) {
    const Ref<Mesh> mesh = FindAsset(TypeOf<Mesh>(), name).As<Mesh>();
    if (renderer && mesh) renderer->mesh = mesh;
}

// A face has its own mesh of the whole body, so that a rider still takes a single draw call.
void CharacterObject::SetID(int64_t id) {
    ID = id;
    const std::string face = "Prefab/faces/" + FaceOf(id);
    if (Motion) ReplaceMesh(Motion->Host()->Get<SkinnedRenderer>(), face);
    // The hair mesh is named after the face: for a face "a" the body uses "Prefab/faces/a" and the
    // hair "Prefab/faces/aHair".
    if (HairObject) ReplaceMesh(HairObject->Get<MeshRenderer>(), face + "Hair");
}

void CharacterObject::ShowHair(bool on) { Utility::SetActive(HairObject, on); }
void CharacterObject::SetShadow(bool on) { Utility::SetActive(Shadow, on); }

// Switching on only activates the object; KickUpDust is what plays the dust on the ground.
void CharacterObject::SetDust(bool on) {
    m_isDust = on;
    Utility::SetActive(Dust, on);
    if (!on && m_Dust) m_Dust->Stop();
}

// At 0 the renderers are switched off, at 0.4 they are on with an _Alpha override of 0.4, and at 1
// the override is removed. Any value above 0 therefore also shows renderers that ActiveAllRenderer
// had hidden.
void CharacterObject::SetAlpha(float alpha) {
    m_alpha = alpha;
    if (charShaderControl) charShaderControl->alpha = alpha;
    for (const Ref<Renderer>& renderer : allRendererList) {
        if (!renderer) continue;
        renderer->SetEnabled(alpha > 0);
        ShaderValues& values = renderer->Overrides();
        if (alpha < 1)
            values.Set("_Alpha", alpha);
        else  // keeps the other values, which a status effect may have set
            std::erase_if(values.entries, [](const ShaderValues::Entry& entry) { return entry.name == "_Alpha"; });
    }
}

void CharacterObject::ActiveAllRenderer(bool on) { Utility::SetEnabled(allRendererList, on); }

void CharacterObject::ActiveAllCollider(bool on) { Utility::SetEnabled(allColliderList, on); }

void CharacterObject::ActiveDebuff(CommonDefine::eDebuff debuff) {
    if (!charShaderControl) return;
    charShaderControl->SetActive(false);  // restores the normal colours first
    if (debuff != CommonDefine::eDebuff::NONE) {
        charShaderControl->SetAnimation(debuff);
        charShaderControl->SetActive(true);
    }
    // Applies the transparency again after the colour change, so a rider at 0.5 stays at 0.5 when
    // an effect starts or ends. At 1 there is no override to renew.
    if (m_alpha < 1) SetAlpha(m_alpha);
}

// -- super power

void CharacterObject::SetShaderControl() {
    // The control is set up once and then kept, so its list of renderers isn't rebuilt by later
    // calls. If the setup failed, the next call tries again.
    if (m_shaderControl) return;
    const Ref<Object> controlObject =
        ObjectPoolManager::Get("WeaponShaderControl_SuperPower", Host(), ObjectPoolManager::KEEP_PLACEMENT);
    if (!controlObject) return;
    controlObject->SetActive(true);
    m_shaderControl = controlObject->Get<WeaponShaderControl_SuperPower>();
    if (!m_shaderControl) return;
    // A pooled object may still list the renderers of its previous user.
    m_shaderControl->bodyRenderer.clear();
    for (const Ref<Renderer>& part : Host()->AllBelow<Renderer>(ONLY_SHOWN)) {
        const bool isModel = part.As<MeshRenderer>() || part.As<SkinnedRenderer>();
        // Leaves out renderers that aren't meshes, those without materials, and held weapons,
        // which sit below the rider in the hierarchy. Parts hidden at this moment are missing as
        // well.
        if (!isModel || part->materials.empty() || part->Host()->Above<Weapon>()) continue;
        m_shaderControl->bodyRenderer.push_back(part);
    }
    m_shaderControl->Stop();
}

void CharacterObject::PlaySuperPower() {
    if (m_shaderControl) {
        m_shaderControl->Play();
        m_shaderControl->cutoff = 0;
    }
    Utility::SetActive(m_superpower, true);
}

void CharacterObject::StopSuperPower() {
    StopShaderControl();
    Utility::SetActive(m_superpower, false);
}

void CharacterObject::StopShaderControl() {
    if (m_shaderControl) m_shaderControl->Stop();
}

// Judged by the shader control alone; the m_superpower object can be visible without it.
bool CharacterObject::HasSuperPower() const { return m_shaderControl && m_shaderControl->_activeSelf(); }

float CharacterObject::GetCutOffValue() const { return m_shaderControl ? m_shaderControl->cutoff : 1; }
