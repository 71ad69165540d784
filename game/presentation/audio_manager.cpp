/*
 * Plays clips on fixed pools of sources, one pool for each layer, which the first Init creates on
 * the host object. A request takes an idle source of its layer, updates the layer's on/off factor
 * from the preferences and starts the clip at that factor times the requested volume. Each start
 * raises the source's playCount; a fade remembers the count and lets go of the source once it
 * differs. Effect fades advance in OnFrame from m_fadeList, while music fades run as routines.
 * Until Init has run, the pools are empty and requests return null.
 */
#include "game/presentation/audio_manager.h"

#include <algorithm>

#include "game/foundation/utility_objects.h"
#include "io/preferences.h"
#include "world/world.h"

COMPONENT(AudioManager, Component)

static Ref<AudioManager> s_instance;

// Looks in the world, and then creates an object, only while the cached reference is empty. Init
// isn't called here.
AudioManager& AudioManager::Instance() {
    if (!s_instance) s_instance = World::Current().Find<AudioManager>();
    if (!s_instance) s_instance = Utility::EditmodeCreateGameObject<AudioManager>("AudioManager");
    return *s_instance;
}

void AudioManager::Init() {
    const std::pair<SourceGroup*, int> pools[] = {
        {&m_bgm, sameTimePlayBGMCount}, {&m_effect, sameTimePlayEffectCount}, {&m_voice, sameTimePlayVoiceCount}};
    // A repeated Init must not add sources: the pools would grow, and the AudioSourceClip pointers
    // kept by fades would dangle when a vector reallocates.
    for (auto [group, count] : pools)
        for (int i = 0; !m_isAwake && i < count; ++i) group->pool.push_back({Host()->Add<AudioSource>(), {}});
    m_isAwake = true;
    StopBGM();
    s_instance = this;
    Host()->SurviveSceneChange();
}

void AudioManager::Initialize() {
    for (SourceGroup* group : {&m_bgm, &m_effect, &m_voice}) group->Stop();
    Host()->SurviveSceneChange();
}

// -- a group of sound sources

AudioManager::AudioSourceClip* AudioManager::SourceGroup::FindIdleSource() {
    auto found = std::ranges::find_if(pool, [](const AudioSourceClip& one) { return !one.src->IsPlaying(); });
    return found == pool.end() ? nullptr : &*found;
}

// Returns the first source whose last clip is this one, even if the sound has ended. A null clip
// needs its own test, because it would match a source that hasn't played yet.
AudioManager::AudioSourceClip* AudioManager::SourceGroup::Find(const Ref<AudioClip>& clip) {
    auto found = std::ranges::find(pool, clip, &AudioSourceClip::clip);
    return found == pool.end() || !clip ? nullptr : &*found;
}

// Multiplies the requested volumes, not the current ones, so that nothing is lost while the layer
// is off: 0.6 becomes 0, and 0.6 again when it is switched on.
void AudioManager::SourceGroup::SetAudible(bool isOn) {
    volumeFactor = isOn ? 1.f : 0.f;
    for (auto& [source, volume] : requestedVolumes)
        if (source) source->volume = volumeFactor * volume;
}

void AudioManager::SourceGroup::Stop() {
    for (AudioSourceClip& sourceClip : pool)
        if (sourceClip.src->IsPlaying()) sourceClip.src->Stop();
}

AudioManager::SourceGroup& AudioManager::GroupOf(AudioType type) {
    // BGM and None both give the music group, so functions that treat None differently must test
    // for it before they call this.
    return type == AudioType::Effect ? m_effect : type == AudioType::Voice ? m_voice : m_bgm;
}

// -- playing

Ref<AudioSource> AudioManager::PlayAudioClip(const Ref<AudioClip>& clip, bool isLoop, AudioType type, float volume,
                                             float pitch) {
    if (!clip || IsMute) return {};
    SourceGroup& group = GroupOf(type);
    AudioSourceClip* sourceClip = group.FindIdleSource();
    if (!sourceClip) return {};

    // Must come before the volume is set below, which uses the factor that this call may change.
    // In a layer that is off, the sound still plays at volume 0 and occupies its source, so it can
    // be heard once the layer is switched on.
    ApplySoundSetting(clip, type);
    // Ends the hold of older fades on this source; otherwise they would change the volume of the
    // new sound or stop it.
    ++sourceClip->playCount;
    group.requestedVolumes[sourceClip->src] = volume;
    sourceClip->clip = sourceClip->src->clip = clip;
    sourceClip->src->isLooping = isLoop;
    sourceClip->src->volume = group.volumeFactor * volume;
    sourceClip->src->pitch = pitch;
    sourceClip->src->Play();
    return sourceClip->src;
}

// Reads the player's options before each sound, because the player may have changed them.
void AudioManager::ApplySoundSetting(const Ref<AudioClip>& clip, AudioType type) {
    // Effects and voices share one option; music has two, chosen by whether the clip's name
    // contains "LOBBY" in capitals.
    const bool isEffect = type == AudioType::Effect || type == AudioType::Voice;
    const bool isLobbyMusic = clip->name.find("LOBBY") != std::string::npos;
    const int setting = Preferences::GetInt(isEffect ? "SOUND_EFFECT" : isLobbyMusic ? "LOBBY_BGM" : "GAME_BGM", 1);
    // For effects and voices, any value but 0 means on. Music reacts only to 0 and 1: a value of 2
    // leaves its factor as it was.
    if (isEffect || setting == 0 || setting == 1) GroupOf(type).SetAudible(setting != 0);
}

void AudioManager::PlayBGMClip(const Ref<AudioClip>& clip, bool isLoop) { PlayAudioClip(clip, isLoop, AudioType::BGM); }

void AudioManager::PlayEffectFadeIn(const Ref<AudioClip>& clip, float time) {
    AddFade(clip, time, AudioFadeData::FadeType::IN);
}

void AudioManager::PlayEffectFadeOut(const Ref<AudioClip>& clip, float time) {
    AddFade(clip, time, AudioFadeData::FadeType::OUT);
}

void AudioManager::AddFade(const Ref<AudioClip>& clip, float time, AudioFadeData::FadeType type) {
    if (!clip) return;
    // A clip that isn't playing is started first, once and at full volume, for a fade-out as well.
    // A fade-in of a sound that is already playing doesn't silence it here.
    const bool mustStart = !IsPlaying(clip, AudioType::Effect);
    if (mustStart) PlayAudioClip(clip, AudioType::Effect);
    AudioSourceClip* const sourceClip = FindAudioSource(clip, AudioType::Effect);
    if (!sourceClip) return;
    if (mustStart && type == AudioFadeData::FadeType::IN) sourceClip->src->volume = 0;  // silent until the fade begins
    // A source has at most one fade, so the new one replaces the old instead of both setting the
    // volume.
    std::erase_if(m_fadeList, [=](const AudioFadeData& one) { return one.sourceClip == sourceClip; });
    // The count is taken after the start above: if that raised it from 3 to 4, the fade holds 4
    // and is dropped when the next sound makes it 5.
    m_fadeList.push_back({{type, 0, time}, sourceClip, sourceClip->playCount});
}

void AudioManager::OnFrame() {
    // The predicate does the work too: it advances each fade and returns true for those to be
    // removed.
    if (!m_fadeList.empty()) std::erase_if(m_fadeList, [this](AudioFadeData& fade) { return StepFade(fade); });
}

bool AudioManager::StepFade(AudioFadeData& fade) {
    if (fade.playCount != fade.sourceClip->playCount) return true;  // the source plays another sound now
    return fade.Step(*fade.sourceClip->src);
}

// -- stopping

void AudioManager::StopAudioClip(const Ref<AudioClip>& clip, AudioType type) {
    AudioSourceClip* sourceClip = FindAudioSource(clip, type);
    if (sourceClip && sourceClip->src->IsPlaying()) sourceClip->src->Stop();
}

void AudioManager::StopAudioClip(AudioType type) {
    // None does nothing here, whereas the overload with a clip searches all layers for None.
    if (type != AudioType::None) GroupOf(type).Stop();
}

void AudioManager::StopAllAudioClip() {
    StopAll();
    for (SourceGroup* group : {&m_bgm, &m_effect, &m_voice}) group->Stop();
}

void AudioManager::StopBGM() {
    // Ends only the fade in steps. A timed fade may run on, but it leaves a source alone as soon
    // as that plays a new sound.
    StopFadeBGMCoroutine();
    for (AudioSourceClip& sourceClip : m_bgm.pool) sourceClip.src->Stop();
}

void AudioManager::StopFadeBGM(float time) { Restart("BGMFadeOut", BGMFadeOut(time)); }

void AudioManager::StopFadeBGM() {
    // Two of these fades at once would each subtract their steps, and the music would fade twice
    // as fast.
    StopFadeBGMCoroutine();
    m_StopFadeBgmCoroutine = Start(BGMFadeOut());
}

void AudioManager::StopFadeBGMCoroutine() {
    m_StopFadeBgmCoroutine.Stop();
    m_StopFadeBgmCoroutine = {};
}

std::vector<AudioManager::FadingSource> AudioManager::PlayingBGMSources() {
    std::vector<FadingSource> sources;
    for (AudioSourceClip& sourceClip : m_bgm.pool)
        if (sourceClip.src->IsPlaying()) sources.push_back({&sourceClip, sourceClip.src->volume, sourceClip.playCount});
    return sources;
}

Routine AudioManager::BGMFadeOut(float time) {
    const std::vector<FadingSource> fadingSources = PlayingBGMSources();
    for (float level = 1; level >= 0;) {
        // The lower limit avoids a division by zero when time is 0. With a time of 2 s, a frame of
        // 0.1 s lowers the level by 0.05, so music that began at 0.8 is at 0.4 after 1 s.
        level -= WorldClock().delta / std::max(time, 0.001f);
        for (const FadingSource& source : fadingSources)
            if (source.PlaysSameSound()) source.sourceClip->src->volume = source.volume * std::max(level, 0.f);
        co_await NextFrame();
    }
    for (const FadingSource& source : fadingSources)
        if (source.PlaysSameSound()) source.sourceClip->src->Stop();
}

Routine AudioManager::BGMFadeOut() {
    constexpr float VOLUME_STEP = 0.05f;
    const std::vector<FadingSource> fadingSources = PlayingBGMSources();
    // The level only counts the steps, about 20 of 0.2 s. Each takes a fixed 0.05 off the current
    // volume, so music at 0.3 is silent after about six steps but is stopped only at the end.
    for (float level = 1; level > 0; level -= VOLUME_STEP) {
        co_await Seconds(0.2f);
        for (const FadingSource& source : fadingSources)
            if (source.PlaysSameSound())
                source.sourceClip->src->volume = std::max(source.sourceClip->src->volume - VOLUME_STEP, 0.f);
    }
    for (const FadingSource& source : fadingSources)
        if (source.PlaysSameSound()) source.sourceClip->src->Stop();
}

void AudioManager::PauseBGM(const Ref<AudioClip>& clip) {
    // Goes through the whole pool instead of using Find, since both music sources may have the
    // same clip.
    for (AudioSourceClip& sourceClip : m_bgm.pool)
        if (!clip || sourceClip.clip == clip) sourceClip.src->Pause();
}

void AudioManager::ResumeBGM(const Ref<AudioClip>& clip) {
    for (AudioSourceClip& sourceClip : m_bgm.pool)
        if (!clip || sourceClip.clip == clip) sourceClip.src->Resume();
}

// -- settings and state

void AudioManager::BGMOnOff(bool isOn) { m_bgm.SetAudible(isOn); }
// Holds until the next effect starts, because PlayAudioClip then sets the layer from the
// preferences again.
void AudioManager::EffectOnOff(bool isOn) { m_effect.SetAudible(isOn); }
void AudioManager::VoiceOnOff(bool isOn) { m_voice.SetAudible(isOn); }

void AudioManager::BGMPitch(float pitch) {
    for (AudioSourceClip& sourceClip : m_bgm.pool) sourceClip.src->pitch = pitch;
}

// Leaves requestedVolumes unchanged, so the next SetAudible returns to the volumes given to
// PlayAudioClip.
void AudioManager::BGMVolume(float volume) {
    for (AudioSourceClip& sourceClip : m_bgm.pool) sourceClip.src->volume = volume;
}

bool AudioManager::IsOnAudioType(AudioType type) const {
    // The cast is needed because GroupOf isn't const; it only selects a member, and nothing is
    // changed here.
    return type != AudioType::None && const_cast<AudioManager*>(this)->GroupOf(type).volumeFactor > 0;
}

AudioManager::AudioSourceClip* AudioManager::FindAudioSource(const Ref<AudioClip>& clip, AudioType type) {
    if (type != AudioType::None) return GroupOf(type).Find(clip);
    for (SourceGroup* group : {&m_bgm, &m_effect, &m_voice})
        if (AudioSourceClip* found = group->Find(clip)) return found;
    return nullptr;
}

bool AudioManager::IsPlaying(const Ref<AudioClip>& clip, AudioType type) {
    AudioSourceClip* sourceClip = FindAudioSource(clip, type);
    return sourceClip && sourceClip->src->IsPlaying();
}

// Gives the volume after the layer's factor, so 0 can mean a clip that wasn't found, a silent
// sound or a layer that is off.
float AudioManager::GetVolume(const Ref<AudioClip>& clip) {
    AudioSourceClip* sourceClip = FindAudioSource(clip, AudioType::None);
    return sourceClip ? sourceClip->src->volume : 0;
}

void AudioManager::SetVolume(const Ref<AudioClip>& clip, float volume) {
    AudioSourceClip* sourceClip = FindAudioSource(clip, AudioType::None);
    if (sourceClip && sourceClip->src->IsPlaying()) sourceClip->src->volume = volume;
}
