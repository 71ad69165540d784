// Components that change materials of renderers.
#pragma once
#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

// Overrides colour, cut-off and the overlay's tiling for one material slot of a renderer. The shared material doesn't
// change. Clips animate the fields. Hiding the object clears the overrides. Showing it again restores the colour at
// once, but the other fields only when they change.
class OffsetControl : public MonoBehaviourObject {  // Not used yet.
public:
    Ref<Renderer> renderer;  // null for the parent's
    int index = 0;           // material slot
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
    ShaderValues* SlotValues();  // null if there is no such slot
    Vector2 m_tiling{1, 1}, m_offset;
    Color m_color;
    float m_cutoff = 0;
};

class WaterShader : public MonoBehaviourObject {  // Moves the waves of a "Water" material. Not used yet.
protected:
    void OnFrame() override;
};

// On start, RefreshShader discards the cached shader of the first material of each renderer on and below its object, so
// that the shader is looked up again. RefreshParticleShader does the same for its object's particle system.
class RefreshShader : public MonoBehaviourObject {
protected:
    void OnStart() override;
};
class RefreshParticleShader : public MonoBehaviourObject {  // Not used yet.
protected:
    void OnStart() override;
};

class RenderQueueChanger : public MonoBehaviourObject {  // Not used yet.
public:
    int renderQueue = 3000;  // lower ones are drawn first; from 2500 on, items are sorted from far to near
    FIELDS(renderQueue)
    OPERATIONS(ChangeRenderQueue)
    void ChangeRenderQueue();

protected:
    void OnWake() override { ChangeRenderQueue(); }
};
