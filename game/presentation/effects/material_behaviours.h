// Small behaviours that drive the materials of renderers.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

// Colour, cut-off and overlay of one slot of one renderer; clips write the fields. The shared material stays as it is.
class OffsetControl : public MonoBehaviourObject {
public:
    Ref<Renderer> renderer;  // none: the parent's
    int index = 0;           // of the material
    Vector2 tiling{1, 1}, offset;
    Color color;
    float cutoff = 0;
    FIELDS(renderer, index, tiling, offset, color, cutoff)

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    ShaderValues* Block();  // null: there is no such slot
    Vector2 m_tiling{1, 1}, m_offset;
    Color m_color;
    float m_cutoff = 0;
};

class WaterShader : public MonoBehaviourObject {  // keeps the waves of a "Water" material rolling
protected:
    void OnFrame() override;
};

// Materials keep the shader that they found. These two make them look again, for all below or for the own particles.
class RefreshShader : public MonoBehaviourObject {
protected:
    void OnStart() override;
};
class RefreshParticleShader : public MonoBehaviourObject {
protected:
    void OnStart() override;
};

class RenderQueueChanger : public MonoBehaviourObject {
public:
    int renderQueue = 3000;
    FIELDS(renderQueue)
    OPERATIONS(ChangeRenderQueue)
    void ChangeRenderQueue();

protected:
    void OnWake() override { ChangeRenderQueue(); }
};
