// Plays sounds that have no position, in three layers: music, effects and voices. Each layer can be switched off.
#pragma once
#include <unordered_map>
#include <vector>

#include "audio/audio.h"
#include "core/flag.h"
#include "game/presentation/sound/sound_fade.h"
#include "world/component.h"

enum class AudioType { Effect, Voice, BGM, None };  // FindAudioSource(clip, None) searches all layers
NAMES(AudioType, Effect, Voice, BGM, None)

class AudioManager : public Component {
public:
    struct AudioSourceClip {
        Ref<AudioSource> src;
        Ref<AudioClip> clip;  // the last clip played; not cleared at its end
        int playCount = 0;    // number of sounds played, so that a fade stops when the source plays another sound
    };
    struct AudioFadeData : SoundFade {
        AudioSourceClip* sourceClip = nullptr;
        int playCount = 0;
    };
    static constexpr int sameTimePlayBGMCount = 2, sameTimePlayEffectCount = 20, sameTimePlayVoiceCount = 10;

    static AudioManager& Instance();
    void Init();        // creates the sources; required for playing
    void Initialize();  // stops all sounds of this manager

    // Returns null if `clip` is null, IsMute is set, or all sources are busy.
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
    // These fade out the music that is playing now, but not music that starts later. A second call of the same
    // function restarts its fade.
    void StopFadeBGM(float time);  // changes the volume each frame; StopFadeBGMCoroutine doesn't end this fade
    void StopFadeBGM();            // changes the volume in steps, over 4 s
    void StopFadeBGMCoroutine();
    void PauseBGM(const Ref<AudioClip>& clip = {});  // null for all
    void ResumeBGM(const Ref<AudioClip>& clip = {});

    void BGMOnOff(bool isOn);
    void EffectOnOff(bool isOn);
    void VoiceOnOff(bool isOn);
    void BGMPitch(float pitch);
    void BGMVolume(float volume);
    bool IsOnAudioType(AudioType type) const;
    float EffectVolume() const { return m_effect.volumeFactor; }

    AudioSourceClip* FindAudioSource(const Ref<AudioClip>& clip, AudioType type);
    bool IsPlaying(const Ref<AudioClip>& clip, AudioType type);
    bool IsPlaying(AudioType) const { return false; }  // always false; pass a clip to check whether it is playing
    float GetVolume(const Ref<AudioClip>& clip);
    void SetVolume(const Ref<AudioClip>& clip, float volume);
    AudioSourceClip* GetEmptyEffectAudioSource() { return m_effect.FindIdleSource(); }
    AudioSourceClip* GetEmptyVoiceAudioSource() { return m_voice.FindIdleSource(); }
    AudioSourceClip* GetEmptyBGMAudioSource() { return m_bgm.FindIdleSource(); }

    bool IsMute = false;
    FIELDS(IsMute)

protected:
    void OnFrame() override;

private:
    struct SourceGroup {
        std::vector<AudioSourceClip> pool;
        std::unordered_map<Ref<AudioSource>, float> requestedVolumes;  // before they are multiplied with volumeFactor
        float volumeFactor = 1;                                        // 1 on, 0 off
        AudioSourceClip* FindIdleSource();
        AudioSourceClip* Find(const Ref<AudioClip>& clip);
        void SetAudible(bool isOn);
        void Stop();
    };
    struct FadingSource {
        AudioSourceClip* sourceClip;
        float volume;  // at the start of the fade
        int playCount;
        bool PlaysSameSound() const { return playCount == sourceClip->playCount; }
    };
    std::vector<FadingSource> PlayingBGMSources();
    SourceGroup& GroupOf(AudioType type);
    void ApplySoundSetting(const Ref<AudioClip>& clip, AudioType type);
    void AddFade(const Ref<AudioClip>& clip, float time, AudioFadeData::FadeType type);
    bool StepFade(AudioFadeData& fade);  // true when it has ended
    Routine BGMFadeOut(float time);
    Routine BGMFadeOut();

    SourceGroup m_bgm, m_effect, m_voice;
    std::vector<AudioFadeData> m_fadeList;
    RoutineHandle m_StopFadeBgmCoroutine;
    bool m_isAwake = false;
};
