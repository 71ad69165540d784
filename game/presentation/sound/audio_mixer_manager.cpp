#include "game/presentation/sound/audio_mixer_manager.h"

COMPONENT(AudioMixerManager, Component)

void AudioMixerManager::PlayAudioClip(Ref<AudioClip>, AudioType, AudioMixerType, bool) {}
void AudioMixerManager::StopAudioClip(Ref<AudioClip>, AudioType) {}
void AudioMixerManager::StopAllAudioClip() {}
void AudioMixerManager::SettingMixer(Ref<AudioSource>, AudioMixerType) {}
void AudioMixerManager::SetTarget(Ref<Object>) {}
void AudioMixerManager::SetWeaponMixerData(float) {}
