// Plays an arena's sounds through the groups of its mixer, if it has one.
#pragma once
#include <vector>

#include "game/foundation/mono_singleton.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/background_audio_mixer_data.h"
#include "game/presentation/sound/sound_loop.h"

enum class AudioMixerType { Background, Weapon, Superpower };
NAMES(AudioMixerType, Background, Weapon, Superpower)

class AudioMixerManager : public MonoSingleton<AudioMixerManager> {
public:
    struct AudioFadeData : SoundFade {
        Ref<AudioSource> source;
    };

    void Init();                                            // keeps this object when the scene changes
    void SetMixerData(Ref<BackgroundAudioMixerData> data);  // the arena's mixer
    void SetTarget(Ref<Object> target);                     // its position in the arena changes the background's sound
    void SettingMixer(const Ref<AudioSource>& source, AudioMixerType type);  // assigns a source to a group
    bool CheckMixer(AudioMixerType type) const;
    void SetWeaponMixerData(float value);  // pitch of the mixer's weapon group

    // If the arena has a mixer, playing a clip again restarts it instead of adding a second sound.
    void PlayAudioClip(const Ref<AudioClip>& clip, AudioType type, AudioMixerType mixerType, bool isLoop = false);
    [[nodiscard]] SoundLoop PlayLoop(const Ref<AudioClip>& clip, AudioMixerType mixerType);
    void PlayFadeIn(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType);
    void PlayFadeOut(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType);
    void StopAudioClip(const Ref<AudioClip>& clip, AudioType type);
    void StopAllAudioClip();  // including loops
    Ref<AudioSource> GetAudioSource(const Ref<AudioClip>& clip);

protected:
    void OnFrame() override;

private:
    using FadeType = AudioFadeData::FadeType;
    Ref<MixerGroup> GroupOf(AudioMixerType type) const;
    void Fade(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType, FadeType fade);
    void StopFade(const Ref<AudioSource>& source);  // ends the source's fade, if it has one

    std::vector<Ref<AudioSource>> m_sourceList;  // one per clip
    std::vector<AudioFadeData> m_fadeList;
    Ref<BackgroundAudioMixerData> m_mixerData;
    Ref<Object> m_target;
    bool m_awake = false;
};
