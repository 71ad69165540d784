// The arena's sounds, in the groups of its mixer. Where an arena has none, `AudioManager` plays them.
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

    void Init();                                            // from then on it stays through scene changes
    void SetMixerData(Ref<BackgroundAudioMixerData> data);  // the arena's
    void SetTarget(Ref<Object> target);                     // whose place in the ring colours the background
    void SettingMixer(const Ref<AudioSource>& source, AudioMixerType type);  // leads a source into a group
    bool CheckMixer(AudioMixerType type) const;
    void SetWeaponMixerData(float value);  // how fast weapons sound: one pitch for all of the group

    // A clip never overlaps itself here: it begins again.
    void PlayAudioClip(const Ref<AudioClip>& clip, AudioType type, AudioMixerType mixerType, bool isLoop = false);
    [[nodiscard]] SoundLoop PlayLoop(const Ref<AudioClip>& clip, AudioMixerType mixerType);
    void PlayFadeIn(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType);
    void PlayFadeOut(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType);
    void StopAudioClip(const Ref<AudioClip>& clip, AudioType type);
    void StopAllAudioClip();  // loops as well
    Ref<AudioSource> GetAudioSource(const Ref<AudioClip>& clip);

protected:
    void OnFrame() override;

private:
    using FadeType = AudioFadeData::FadeType;
    Ref<MixerGroup> GroupOf(AudioMixerType type) const;
    void Fade(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType, FadeType fade);
    void StopFade(const Ref<AudioSource>& source);  // one at a time: the later one holds

    std::vector<Ref<AudioSource>> m_sourceList;  // one a clip
    std::vector<AudioFadeData> m_fadeList;
    Ref<BackgroundAudioMixerData> m_mixerData;
    Ref<Object> m_target;
    bool m_awake = false;
};
