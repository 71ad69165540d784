// The arena's ground with its scenery, and the music of the battle.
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

    static std::string NameOfGround(int arena);  // the same for all who are in the battle; "": the built-in one
    Routine CreateGround(int arena);             // over once it lies there
    void CreateBGM();
    Ref<AudioClip> BGMClip() const { return m_bgmClip; }  // this battle's
    Ref<BackgroundAudioMixerData> GetMixerData() const;
    void SetThirtySecBGM();
    void SetSuperPowerBGM(bool on);
    void SetSpeed(float speed);  // of the scenery; 0: as ever

protected:
    void OnDisable() override;

private:
    void PlaceGround(const Ref<Object>& model);
    void Change(Routine next);  // a change of music that is still under way ends
    Routine ChangeBGMThirty();
    Routine ChangeBGMSuperPower();
    Routine ChangeBGMNormal();
    Routine FadeOut(float seconds);

    Ref<CircleBackground> m_circleBackground;
    Ref<AudioClip> m_bgmClip;
    bool b_setThirty = false, b_setSuperpower = false;
    bool m_isSample = false;  // the arena's own ground has not come
};
