/*
 * Plays clips through reusable sources routed to the mixer group of their type. PlayAudioClip, the
 * fades and StopAudioClip share the sources in m_sourceList, and turn to AudioManager when there
 * is no group or no source to stop. A fade only registers itself in m_fadeList; OnFrame then
 * advances it and sets the background ratio from the target's position. SetMixerData must come
 * first, because without a mixer no group is found.
 */
#include "game/presentation/sound/audio_mixer_manager.h"

#include <algorithm>

#include "game/foundation/sound_switch.h"
#include "io/preferences.h"

COMPONENT(AudioMixerManager, Component)

void AudioMixerManager::Init() {
    // exchange returns the old flag, so only the first call gets past this line.
    if (std::exchange(m_awake, true)) return;
    Host()->SurviveSceneChange();
}

void AudioMixerManager::SetMixerData(Ref<BackgroundAudioMixerData> data) { m_mixerData = std::move(data); }
void AudioMixerManager::SetTarget(Ref<Object> target) { m_target = std::move(target); }

// -- groups

Ref<MixerGroup> AudioMixerManager::GroupOf(AudioMixerType type) const {
    if (!m_mixerData) return {};
    switch (type) {
        case AudioMixerType::Background: return m_mixerData->BackgroundMixerGroup();
        case AudioMixerType::Weapon: return m_mixerData->WeaponMixerGroup();
        case AudioMixerType::Superpower: return m_mixerData->SuperpowerMixerGroup();
    }
    return {};
}

bool AudioMixerManager::CheckMixer(AudioMixerType type) const { return bool(GroupOf(type)); }

void AudioMixerManager::SettingMixer(const Ref<AudioSource>& source, AudioMixerType type) {
    // Without a group, the source keeps the one it had.
    if (const Ref<MixerGroup> group = GroupOf(type); group && source) source->group = group;
}

void AudioMixerManager::SetWeaponMixerData(float value) {
    // Rejects zero before the division below, as well as negative values and NaN. A value of 2
    // sets the pitch to 2 and the ratio to 0.5.
    if (!m_mixerData || !(value > 0)) return;
    m_mixerData->SetMixerData("Weapon_Pitch", value);
    m_mixerData->SetMixerData("Weapon_PitchRatio", 1 / value);
}

// -- playing

static bool IsSwitchedOn(AudioType type) {
    if (!IsSoundOn()) return false;
    // Background music needs both switches; a missing GAME_BGM counts as on.
    return type != AudioType::BGM || Preferences::GetInt("GAME_BGM", 1) != 0;
}

Ref<AudioSource> AudioMixerManager::GetAudioSource(const Ref<AudioClip>& clip) {
    if (!clip) return {};
    // Sources stay in the list after they stop, so a clip played again finds its old one.
    const auto found = std::ranges::find(m_sourceList, clip, [](const Ref<AudioSource>& one) { return one->clip; });
    if (found != m_sourceList.end()) return *found;
    const Ref<AudioSource> source = m_sourceList.emplace_back(Host()->Add<AudioSource>());
    source->clip = clip;
    return source;
}

void AudioMixerManager::PlayAudioClip(const Ref<AudioClip>& clip, AudioType type, AudioMixerType mixerType,
                                      bool isLoop) {
    if (!clip || !IsSwitchedOn(type)) return;
    if (!CheckMixer(mixerType)) {
        AudioManager::Instance().PlayAudioClip(clip, isLoop, type);
        return;
    }
    const Ref<AudioSource> source = GetAudioSource(clip);
    // An old fade would go on changing the volume and, if fading out, stop the restarted sound.
    StopFade(source);
    SettingMixer(source, mixerType);
    // A finished fade-out has left the volume at 0.
    source->volume = 1;
    source->isLooping = isLoop;
    source->Play();
}

SoundLoop AudioMixerManager::PlayLoop(const Ref<AudioClip>& clip, AudioMixerType mixerType) {
    if (!clip || !IsSwitchedOn(AudioType::Effect)) return {};
    // This source stays out of m_sourceList, so a clip can loop several times at once and
    // StopAudioClip doesn't find it.
    const Ref<AudioSource> source = Host()->Add<AudioSource>();
    SettingMixer(source, mixerType);
    source->isLooping = true;
    source->clip = clip;
    source->Play();
    return SoundLoop(source);
}

void AudioMixerManager::PlayFadeIn(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType) {
    Fade(clip, time, type, mixerType, FadeType::IN);
}
void AudioMixerManager::PlayFadeOut(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType) {
    Fade(clip, time, type, mixerType, FadeType::OUT);
}

void AudioMixerManager::Fade(const Ref<AudioClip>& clip, float time, AudioType type, AudioMixerType mixerType,
                             FadeType fade) {
    if (!clip || !(time > 0) || !IsSwitchedOn(type)) return;
    if (!CheckMixer(mixerType)) {
        AudioManager& audioManager = AudioManager::Instance();
        if (!audioManager.IsPlaying(clip, type)) return;
        if (fade == FadeType::IN)
            audioManager.PlayEffectFadeIn(clip, time);
        else
            audioManager.PlayEffectFadeOut(clip, time);
        return;
    }
    const Ref<AudioSource> source = GetAudioSource(clip);
    if (!source->IsPlaying()) {
        if (fade == FadeType::OUT) return;
        SettingMixer(source, mixerType);
        // Keeps the sound silent until the first Step raises the volume.
        source->volume = 0;
        source->isLooping = false;
        source->Play();
    }
    // Two fades of one source would both set its volume, so the new one replaces the old.
    StopFade(source);
    m_fadeList.push_back({{fade, 0, time}, source});
}
void AudioMixerManager::StopFade(const Ref<AudioSource>& source) {
    std::erase_if(m_fadeList, [&](const AudioFadeData& one) { return one.source == source; });
}

void AudioMixerManager::StopAudioClip(const Ref<AudioClip>& clip, AudioType type) {
    if (!clip) return;
    bool hasStoppedSource = false;
    for (const Ref<AudioSource>& source : m_sourceList) {
        if (!m_mixerData || !(source->clip == clip) || !source->IsPlaying()) continue;
        source->Stop();
        hasStoppedSource = true;
    }
    // A clip played without a mixer group went to AudioManager and has no playing source here.
    if (!hasStoppedSource) AudioManager::Instance().StopAudioClip(clip, type);
}

void AudioMixerManager::StopAllAudioClip() {
    for (const Ref<AudioSource>& source : Host()->AllBelow<AudioSource>())
        if (source->IsPlaying()) source->Stop();
}

// -- each frame

void AudioMixerManager::OnFrame() {
    if (!m_mixerData || !m_target) return;
    m_mixerData->SetMixerRatio(m_mixerData->GetAngleRatio(m_target->Position()));
    // Step both advances a fade and tells whether it has ended, which removes it from the list.
    std::erase_if(m_fadeList, [](AudioFadeData& fade) { return fade.Step(*fade.source); });
}
