// The glow that runs over a weapon, or a rider, while he has super power. A clip drives the public values. While it
// plays, materials of their own have its shader, and after it theirs again.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "render/render.h"

class ClipPlayer;

class WeaponShaderControl_SuperPower : public MonoBehaviourObject {
public:
    Ref<ClipPlayer> shaderAnimation;  // none: its own
    std::vector<Ref<Renderer>> bodyRenderer;
    std::vector<Ref<Texture>> arrSubTexs;
    Vector2 tiling{1, 1}, offset;
    Color color{1, 1, 1, 1};
    float cutoff = 1;  // 1: nothing shows, 0: all of it
    FIELDS(shaderAnimation, bodyRenderer, arrSubTexs, tiling, offset, color, cutoff)

    void Play(int texture = 0);  // one that does not exist leaves the materials as they are
    void Stop() { SetActive(false); }

protected:
    void OnWake() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Hide();
    void Write(const std::function<void(ShaderValues&)>& change) const;
    void Glow(bool on);
    std::vector<Ref<Material>> m_sharedMtrl;
    std::vector<std::string> m_shaders;  // which these have otherwise; none while nothing glows
    struct Written {
        Vector2 tiling{1, 1}, offset;
        Color color{1, 1, 1, 1};
        float cutoff = 1;
    } m_written;
};
