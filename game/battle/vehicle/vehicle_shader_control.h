// Temporary overlays on a vehicle's paint: tomato, oil, super power. A clip animates the fields.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class VehicleShaderControl : public MonoBehaviourObject {
public:
    Ref<Renderer> bodyRenderer;  // the overlay appears on all renderers that share its material
    Ref<ClipPlayer> shaderAnimation;
    enum { TOMATO, OIL, SUPER_POWER };
    std::vector<Ref<Texture>> arrSubTexs;  // indexed by the values above
    Vector2 tiling{1, 1}, offset;
    Color color;
    float cutoff = 1;  // 1: invisible
    FIELDS(bodyRenderer, shaderAnimation, arrSubTexs, tiling, offset, color, cutoff)

    void Play(int index);
    void Stop();
    void PlayTomato();
    void PlayOil();

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDisable() override { Clear(); }

private:
    void Clear();
    Ref<Material> SharedMaterial() const;
    Routine CoPlayEffectAnimation();
    struct AppliedValues {
        Vector2 tiling{1, 1}, offset;
        Color color;
        float cutoff = 1;
    } m_appliedValues;
    Ref<Material> m_sharedMtrl;
};
