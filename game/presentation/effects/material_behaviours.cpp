/*
 * Changes how renderers draw, at two levels. OffsetControl writes overrides for one material slot,
 * and while running only when an animated field differs from the copy that it last wrote. The
 * other components work on materials themselves: they scroll a wave offset, make a shader load
 * again, or set the drawing queue.
 */
#include "game/presentation/effects/material_behaviours.h"

#include "core/bundle_rules.h"
#include "render/effects.h"

COMPONENT(OffsetControl, MonoBehaviourObject)
COMPONENT(WaterShader, MonoBehaviourObject)
COMPONENT(RefreshShader, MonoBehaviourObject)
COMPONENT(RefreshParticleShader, MonoBehaviourObject)
COMPONENT(RenderQueueChanger, MonoBehaviourObject)
FOR_BUNDLES(OffsetControl)
FOR_BUNDLES(WaterShader)
FOR_BUNDLES(RefreshShader)
FOR_BUNDLES(RefreshParticleShader)
FOR_BUNDLES(RenderQueueChanger)

// -- one slot of a renderer

ShaderValues* OffsetControl::SlotValues() {
    // Callers must expect null, because the renderer may be missing and clips or templates may
    // hold any index. With two materials, only 0 and 1 pass.
    if (!renderer || index < 0 || index >= int(renderer->materials.size())) return nullptr;
    return &renderer->Overrides(index);
}

void OffsetControl::OnWake() {
    if (!renderer && Host()->Parent()) renderer = Host()->Parent()->Get<Renderer>();
    OnDisable();
}

void OffsetControl::OnEnable() {
    m_color.a = 1;
    // Writes the remembered colour with full alpha. If `color` has an alpha of 0.5, the next
    // OnFrame sees the difference and writes that.
    if (ShaderValues* slotValues = SlotValues()) slotValues->Set("_Color", m_color);
}

void OffsetControl::OnFrame() {
    ShaderValues* slotValues = SlotValues();
    if (!slotValues) return;
    if (tiling != m_tiling || offset != m_offset) {
        m_tiling = tiling;
        m_offset = offset;
        slotValues->SetTiling("_SubTex", tiling, offset);
    }
    if (color != m_color) slotValues->Set("_Color", m_color = color);
    if (cutoff != m_cutoff) slotValues->Set("_Cutoff", m_cutoff = cutoff);
}

void OffsetControl::OnDisable() {
    m_color.a = 0;
    if (ShaderValues* slotValues = SlotValues()) slotValues->Clear();
}

// -- whole materials

void WaterShader::OnFrame() {
    const Ref<Renderer> renderer = Host()->Get<Renderer>();
    if (!renderer || renderer->materials.empty() || !renderer->materials[0]) return;
    ShaderValues& values = renderer->materials[0]->values;
    // Uses doubles because the clock keeps growing, and a float would lose the fraction. A wave
    // speed of 20 with a scale of 0.1 gives 0.1 per second; at 12 seconds that is 1.2, stored as
    // 0.2.
    const glm::dvec4 speed = glm::dvec4(values.GetVector("WaveSpeed")) * double(values.GetFloat("_WaveScale")) / 20.;
    values.Set("_WaveOffset", Vector4(fract(speed * WorldClock().now)));
}

static void ReloadShader(const Ref<Material>& material) {
    if (!material || !material->Has("_MainTex")) return;
    const std::string name = std::exchange(material->shader, "");
    material->Shader();  // clears the cached shader, because the name has changed
    // The real name must return after the call above, so that the next use finds a changed name
    // again and looks the shader up.
    material->shader = name;
}

static void RefreshMaterials(const Object& from) {
    if (const Ref<Renderer> renderer = from.Get<Renderer>(); renderer && !renderer->materials.empty())
        ReloadShader(renderer->materials[0]);
    for (const Object* child : from.Children()) RefreshMaterials(*child);
}

void RefreshShader::OnStart() { RefreshMaterials(*Host()); }

void RefreshParticleShader::OnStart() {
    if (const Ref<ParticleSystem> particles = Host()->Get<ParticleSystem>()) ReloadShader(particles->OwnMaterial());
}

void RenderQueueChanger::ChangeRenderQueue() {
    const Ref<Renderer> renderer = Host()->Get<Renderer>();
    // Takes the renderer's own material, so that others sharing the original keep their queue.
    if (const Ref<Material> material = renderer ? renderer->OwnMaterial() : nullptr) material->queue = renderQueue;
}
