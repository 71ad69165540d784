/*
 * Switches a runner's dust by the tag of the ground. The current tag is remembered, so Play can be
 * called repeatedly on the same ground without restarting anything, and Stop forgets it so that
 * the next Play starts afresh.
 */
#include "game/battle/rider/character_dust.h"

#include "game/rules/common_define.h"

COMPONENT(CharacterDust, MonoBehaviourObject)

void CharacterDust::Play(const Ref<Object>& ground) {
    if (!ground || ground->tag == currEffect) return;
    // Water and snow share one particle system.
    const std::pair<std::string_view, Ref<ParticleSystem>> dustByGround[] = {{CommonDefine::tag_BG_Sand, parSand},
                                                                             {CommonDefine::tag_BG_Water, parWater},
                                                                             {CommonDefine::tag_BG_Snow, parWater},
                                                                             {CommonDefine::tag_BG_Asphalt, parAsphalt},
                                                                             {CommonDefine::tag_BG_Grass, parGrass}};
    for (const auto& [tag, groundDust] : dustByGround) {
        if (ground->tag != tag) continue;
        // Remembered even if this ground has no particle system, in which case the others just
        // stop.
        currEffect = tag;
        // The chosen system is left out, so that going from water to snow doesn't interrupt the
        // dust they share.
        for (const Ref<ParticleSystem>& dust : {parSand, parWater, parAsphalt, parGrass})
            if (dust && !(dust == groundDust)) dust->Stop();
        if (groundDust) groundDust->Play();
        return;
    }
}

void CharacterDust::Stop() {
    for (const Ref<ParticleSystem>& dust : {parSand, parWater})
        if (dust) dust->Stop();
    currEffect.clear();
}
