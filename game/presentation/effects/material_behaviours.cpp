#include "game/presentation/effects/material_behaviours.h"

#include "core/outside.h"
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

ShaderValues* OffsetControl::Block() {
    if (!renderer || index < 0 || index >= int(renderer->materials.size())) return nullptr;
    return &renderer->Overrides(index);
}

void OffsetControl::OnWake() {
    if (!renderer && Host()->Parent()) renderer = Host()->Parent()->Get<Renderer>();
    OnDisable();
}

void OffsetControl::OnEnable() {
    m_color.a = 1;
    if (ShaderValues* block = Block()) block->Set("_Color", m_color);
}

void OffsetControl::OnFrame() {
    ShaderValues* block = Block();
    if (!block) return;
    if (tiling != m_tiling || offset != m_offset) {
        m_tiling = tiling;
        m_offset = offset;
        block->SetTiling("_SubTex", tiling, offset);
    }
    if (color != m_color) block->Set("_Color", m_color = color);
    if (cutoff != m_cutoff) block->Set("_Cutoff", m_cutoff = cutoff);
}

void OffsetControl::OnDisable() {
    m_color.a = 0;
    if (ShaderValues* block = Block()) block->Clear();
}

// -- whole materials

void WaterShader::OnFrame() {
    const Ref<Renderer> renderer = Host()->Get<Renderer>();
    if (!renderer || renderer->materials.empty() || !renderer->materials[0]) return;
    ShaderValues& values = renderer->materials[0]->values;
    const glm::dvec4 speed = glm::dvec4(values.GetVector("WaveSpeed")) * double(values.GetFloat("_WaveScale")) / 20.;
    values.Set("_WaveOffset", Vector4(fract(speed * WorldClock().now)));
}

static void LookAgain(const Ref<Material>& material) {
    if (!material || !material->Has("_MainTex")) return;
    const std::string name = std::exchange(material->shader, "");
    material->Shader();  // under another name it forgets the old one
    material->shader = name;
}

static void LookAgain(const Object& from) {
    if (const Ref<Renderer> renderer = from.Get<Renderer>(); renderer && !renderer->materials.empty())
        LookAgain(renderer->materials[0]);
    for (const Object* child : from.Children()) LookAgain(*child);
}

void RefreshShader::OnStart() { LookAgain(*Host()); }

void RefreshParticleShader::OnStart() {
    if (const Ref<ParticleSystem> particles = Host()->Get<ParticleSystem>()) LookAgain(particles->OwnMaterial());
}

void RenderQueueChanger::ChangeRenderQueue() {
    const Ref<Renderer> renderer = Host()->Get<Renderer>();
    if (const Ref<Material> own = renderer ? renderer->OwnMaterial() : nullptr) own->queue = renderQueue;
}
