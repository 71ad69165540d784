// The glow on a weapon or a rider during super power. A clip animates the public values. The renderers get copies of
// their materials, which use the glow's shader while it plays.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class ClipPlayer;

class WeaponShaderControl_SuperPower : public MonoBehaviourObject {
public:
    Ref<ClipPlayer> shaderAnimation;  // null selects this object's own
    std::vector<Ref<Renderer>> bodyRenderer;
    std::vector<Ref<Texture>> arrSubTexs;
    Vector2 tiling{1, 1}, offset;
    Color color{1, 1, 1, 1};
    float cutoff = 1;  // 1: invisible, 0: fully visible
    FIELDS(shaderAnimation, bodyRenderer, arrSubTexs, tiling, offset, color, cutoff)

    void Play(int texture = 0);  // `texture`: index of arrSubTexs; if unknown, the materials stay as they are
    void Stop();

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Hide();
    void Write(const std::function<void(ShaderValues&)>& change) const;
    void SetGlow(bool on);
    std::vector<Ref<Material>> m_sharedMtrl;
    std::vector<std::string> m_normalShaders;  // the normal shaders of m_sharedMtrl during the glow, otherwise empty
    struct AppliedValues {
        Vector2 tiling{1, 1}, offset;
        Color color{1, 1, 1, 1};
        float cutoff = 1;
    } m_appliedValues;
};
