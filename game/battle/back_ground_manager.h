// The arena's ground, its scenery and the music of the battle.
#pragma once
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_singleton.h"
#include "world/routine.h"

class BackGroundManager : public MonoSingleton<BackGroundManager> {
public:
    std::vector<Ref<AudioClip>> BGMCilps;
    Ref<AudioClip> WarningClip, ThirtySecBGMClip, SuperPowerBGMClip;
    FIELDS(BGMCilps, WarningClip, ThirtySecBGMClip, SuperPowerBGMClip)

    Routine CreateGround(int arena);
    void CreateBGM();
    void SetSpeed(float speed);
    void SetSuperPowerBGM(bool on);
};
