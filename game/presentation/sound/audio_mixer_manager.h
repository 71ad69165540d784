// Sounds of a battle, each in a group with a mix of its own.
#pragma once
#include "audio/audio.h"
#include "game/foundation/mono_singleton.h"
#include "game/presentation/audio_manager.h"

enum class AudioMixerType { Background, Weapon, Superpower };
NAMES(AudioMixerType, Background, Weapon, Superpower)

class AudioMixerManager : public MonoSingleton<AudioMixerManager> {
public:
    void PlayAudioClip(Ref<AudioClip> clip, AudioType type, AudioMixerType group, bool isLoop);
    void StopAudioClip(Ref<AudioClip> clip, AudioType type);
    void StopAllAudioClip();
    void SettingMixer(Ref<AudioSource> source, AudioMixerType group);
    void SetTarget(Ref<Object> listener);
    void SetWeaponMixerData(float pitch);
};
