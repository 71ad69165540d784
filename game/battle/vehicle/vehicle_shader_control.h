// What lies over a vehicle's paint for a while: tomato, oil, super power. A clip moves the fields.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class VehicleShaderControl : public MonoBehaviourObject {
public:
    Ref<Renderer> bodyRenderer;  // all who share its material change with it
    Ref<ClipPlayer> shaderAnimation;
    enum { TOMATO, OIL, SUPER_POWER };
    std::vector<Ref<Texture>> arrSubTexs;  // of these, in this order
    Vector2 tiling{1, 1}, offset;
    Color color;
    float cutoff = 1;  // 1: nothing is seen of it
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
    struct Applied {
        Vector2 tiling{1, 1}, offset;
        Color color;
        float cutoff = 1;
    } m_applied;
    Ref<Material> m_sharedMtrl;
};
