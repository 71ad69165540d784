// Shows a status effect on the rider's body. A clip animates the fields below. Changed values are set as overrides of
// the renderer, so that shared materials stay as they are.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/refdata/common_enums.h"
#include "render/render.h"
#include "world/clip.h"

class CharShaderControl : public MonoBehaviourObject {
public:
    Ref<Renderer> renderer;  // null: the parent's renderer
    std::vector<Ref<Clip>> arrShaderAnimClips;
    std::vector<Ref<Texture>> arrSubTexs;  // indexed by CommonDefine::eDebuff, like arrShaderAnimClips
    Ref<ClipPlayer> m_anim;
    Vector2 tiling{1, 1}, offset;
    Color color;
    float alpha = 1, subColorPower = 1, subTexAlpha = 1, subTexCutoff = 1;
    FIELDS(renderer, arrShaderAnimClips, arrSubTexs, m_anim, tiling, offset, color, alpha, subColorPower, subTexAlpha,
           subTexCutoff)

    void SetAnimation(CommonDefine::eDebuff debuff);  // selects the clip to play while this object is shown
    void PlayPoison() { ShowDebuff(CommonDefine::eDebuff::POISON); }
    void PlayBurn() { ShowDebuff(CommonDefine::eDebuff::FIRE); }
    void PlayTomato() { ShowDebuff(CommonDefine::eDebuff::TOMATO); }
    void PlaOil() { ShowDebuff(CommonDefine::eDebuff::OIL); }
    void PlayBuff() { ShowDebuff(CommonDefine::eDebuff::BUFF); }

protected:
    void OnWake() override;
    void OnEnable() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    struct AppliedValues {
        Vector2 tiling{1, 1}, offset;
        Color color;
        float subColorPower = 1, subTexCutoff = 1, subTexAlpha = 1;
    };
    void ShowDebuff(CommonDefine::eDebuff debuff);
    void ResetShaderValues();

    AppliedValues m_appliedValues;
    Ref<Texture> m_subTex;
};
