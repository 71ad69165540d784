// All sound that has no place in the world: music, effects, voices. Each layer has its pool of sources and its switch.
#pragma once
#include <unordered_map>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/presentation/sound/sound_fade.h"
#include "game/presentation/sound/speech.h"
#include "world/component.h"

enum class AudioType { Effect, Voice, BGM, None };  // None: any layer, for look-ups
NAMES(AudioType, Effect, Voice, BGM, None)

class AudioManager : public Component {
public:
    struct AudioSourceClip {
        Ref<AudioSource> src;
        Ref<AudioClip> clip;  // the one started last; stays after it has ended
        int use = 0;          // rises with each sound: a fade of an older one leaves it alone
    };
    struct AudioFadeData : SoundFade {
        AudioSourceClip* sourceClip = nullptr;
        int use = 0;
    };
    static constexpr int sameTimePlayBGMCount = 2, sameTimePlayEffectCount = 20, sameTimePlayVoiceCount = 10;

    static AudioManager& Instance();
    void Init();        // makes the sources; without it nothing is heard
    void Initialize();  // stops everything

    // None when there is no clip, no free source, or somebody else speaks: nothing is cut to make room.
    Ref<AudioSource> PlayAudioClip(const Ref<AudioClip>& clip, bool isLoop, AudioType type, float volume = 1,
                                   float pitch = 1);
    Ref<AudioSource> PlayAudioClip(const Ref<AudioClip>& clip, AudioType type = AudioType::Effect) {
        return PlayAudioClip(clip, !LOOPING, type);
    }
    Ref<AudioSource> PlayAudioClip(const Ref<AudioClip>& clip, float volume, AudioType type) {
        return PlayAudioClip(clip, !LOOPING, type, volume);
    }
    void PlayBGMClip(const Ref<AudioClip>& clip, bool isLoop = true);
    void PlayEffectFadeIn(const Ref<AudioClip>& clip, float time);
    void PlayEffectFadeOut(const Ref<AudioClip>& clip, float time);

    void StopAudioClip(const Ref<AudioClip>& clip, AudioType type);
    void StopAudioClip(AudioType type);
    void StopAllAudioClip();
    void StopBGM();
    // What plays now grows silent; music that begins meanwhile is left alone. A second fade of the same
    // kind takes the first one's place.
    void StopFadeBGM(float time);  // smooth; only StopAllAudioClip ends it early
    void StopFadeBGM();            // in steps, over 4 s
    void StopFadeBGMCoroutine();
    void PauseBGM(const Ref<AudioClip>& clip = {});  // without a clip: all
    void ResumeBGM(const Ref<AudioClip>& clip = {});

    void BGMOnOff(bool isOn);
    void EffectOnOff(bool isOn);
    void VoiceOnOff(bool isOn);
    void BGMPitch(float pitch);
    void BGMVolume(float volume);
    bool IsOnAudioType(AudioType type) const;
    float EffectVolume() const { return m_effect.factor; }

    AudioSourceClip* FindAudioSource(const Ref<AudioClip>& clip, AudioType type);
    bool IsPlaying(const Ref<AudioClip>& clip, AudioType type);
    bool IsPlaying(AudioType) const { return false; }  // a layer as a whole is never said to
    float GetVolume(const Ref<AudioClip>& clip);
    void SetVolume(const Ref<AudioClip>& clip, float volume);
    AudioSourceClip* GetEmptyEffectAudioSource() { return m_effect.Free(); }
    AudioSourceClip* GetEmptyVoiceAudioSource() { return m_voice.Free(); }
    AudioSourceClip* GetEmptyBGMAudioSource() { return m_bgm.Free(); }

    bool IsMute = false;
    FIELDS(IsMute)
    Speech speech;  // of all players of sound

protected:
    void OnFrame() override;

private:
    struct Layer {
        std::vector<AudioSourceClip> pool;
        std::unordered_map<Ref<AudioSource>, float> volumes;  // what each source was last asked to play at
        float factor = 1;                                     // 1 on, 0 off
        AudioSourceClip* Free();
        AudioSourceClip* Find(const Ref<AudioClip>& clip);
        void Switch(bool isOn);
        void Stop();
    };
    struct Fading {
        AudioSourceClip* sourceClip;
        float volume;  // from which it fades
        int use;
        bool IsStillThere() const { return use == sourceClip->use; }
    };
    std::vector<Fading> PlayingBGM();
    Layer& LayerOf(AudioType type);
    void ApplySwitch(const Ref<AudioClip>& clip, AudioType type);
    void AddFade(const Ref<AudioClip>& clip, float time, AudioFadeData::FadeType type);
    bool StepFade(AudioFadeData& fade);  // true once it is over
    Routine BGMFadeOut(float time);
    Routine BGMFadeOut();

    Layer m_bgm, m_effect, m_voice;
    std::vector<AudioFadeData> m_fadeList;
    RoutineHandle m_StopFadeBgmCoroutine;
    bool m_isAwake = false;
};
