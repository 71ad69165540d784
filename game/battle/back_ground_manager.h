// Places the arena's ground with its scenery, and plays the music of the battle.
#pragma once
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/foundation/mono_singleton.h"
#include "world/routine.h"

class BackgroundAudioMixerData;
class CircleBackground;

class BackGroundManager : public MonoSingleton<BackGroundManager> {
public:
    std::vector<Ref<AudioClip>> BGMCilps;
    Ref<AudioClip> WarningClip, ThirtySecBGMClip, SuperPowerBGMClip;
    FIELDS(BGMCilps, WarningClip, ThirtySecBGMClip, SuperPowerBGMClip)

    static std::string NameOfGround(int arena);  // the ground's asset; "" for the built-in ground
    Routine CreateGround(int arena);             // ends when the ground is in place
    void CreateBGM();
    Ref<AudioClip> BGMClip() const { return m_bgmClip; }  // the battle's normal music
    Ref<BackgroundAudioMixerData> GetMixerData() const;
    void SetThirtySecBGM();  // also speeds up the scenery; has no effect if the music is switched off
    void SetSuperPowerBGM(bool on);
    void SetSpeed(float speed);  // scenery speed relative to the normal one: 0 is normal, 0.3 is 30 % faster

protected:
    void OnDisable() override;

private:
    void PlaceGround(const Ref<Object>& model);
    void ChangeMusic(Routine musicChange);  // cancels a music change that is still running
    Routine ChangeBGMThirty();
    Routine ChangeBGMSuperPower();
    Routine ChangeBGMNormal();
    Routine FadeOut(float seconds);

    Ref<CircleBackground> m_circleBackground;
    Ref<AudioClip> m_bgmClip;
    bool b_setThirty = false, b_setSuperpower = false;
    bool m_usesBuiltInGround = false;  // true if the arena's own ground didn't load in time
};
