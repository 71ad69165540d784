/*
 * Plays music and effects through two fixed sets of audio sources below one shared manager. A
 * request checks the player's settings, picks a clip from a named bank and passes it to PlayAudio,
 * which needs an idle source. Fades and end callbacks run as routines on the manager. Because
 * sources are reused, m_playCounts numbers the plays of each one, and a fade compares these
 * numbers to leave a later sound alone. Bank and clip names are looked up in lower case.
 */
#include "game/presentation/sound/audio_clip_manager.h"

#include <algorithm>

#include "core/random.h"
#include "core/text.h"
#include "game/foundation/mono_singleton.h"
#include "game/foundation/sound_switch.h"
#include "io/preferences.h"

COMPONENT(AudioClipManager, Component)

static Ref<AudioClipManager> _instance;

AudioClipManager& AudioClipManager::Instance() {
    // An existing manager in the world is preferred; one is created only if the search finds none.
    if (!_instance) _instance = World::Current().Find<AudioClipManager>();
    if (!_instance) _instance = CreateSingleton(TypeOf<AudioClipManager>()).As<AudioClipManager>();
    return *_instance;
}

void AudioClipManager::OnWake() {
    if (!_instance) _instance = this;
    // The first manager to wake stays. A later one destroys its object here, before it creates
    // sources or fills the dictionaries.
    if (!(_instance == Ref<AudioClipManager>(this))) return Host()->Destroy();
    m_music = AddSources("Music", sameTimePlayMusicNumber);
    m_effect = AddSources("Effect", sameTimePlayEffectNumber);
    for (size_t i = 0; i < soundInfos.size(); ++i) {
        SoundInfo& bank = soundInfos[i];
        bank.random = RandomNumber(0, int(bank.sounds.size()));
        const std::string key = Lower(bank.name);
        if (!dictArraySounds.emplace(key, i).second) continue;  // of banks with the same name, uses the first
        // Clips are listed by the part of their name after the last slash, so "UI/Click" becomes
        // "click". Without a slash, rfind returns npos, and adding 1 wraps to 0, which keeps the
        // whole name. Of equal names in a bank, the first stays.
        for (const Ref<AudioClip>& clip : bank.sounds)
            if (clip) dictSounds[key].emplace(Lower(clip->name.substr(clip->name.rfind('/') + 1)), clip);
    }
    // The volumes must be set before the next two calls, which copy them to the sources.
    GlobalMusicVolume = GlobalEffectVolume = 1;
    MusicOnOff(true);
    EffectOnOff(true);
}

AudioClipManager::Sources AudioClipManager::AddSources(const char* name, int count) {
    const Ref<Object> sourceHolder = Object::Create(name, Host());
    Sources sources;
    // Sources stay disabled until PlayAudio uses them.
    for (int i = 0; i < count; ++i) sources.emplace_back(sourceHolder->Add<AudioSource>())->SetEnabled(false);
    return sources;
}

// -- banks

AudioClipManager::SoundInfo* AudioClipManager::FindBank(std::string_view key) {
    const auto found = dictArraySounds.find(Lower(key));
    // The dictionary holds positions in soundInfos, so that list must keep its order after OnWake.
    return found == dictArraySounds.end() ? nullptr : &soundInfos[found->second];
}

Ref<AudioClip> AudioClipManager::Get(std::string_view key, std::string_view subkey) {
    const auto& banks = Instance().dictSounds;
    const auto bank = banks.find(Lower(key));
    // An unknown bank or clip name gives null. Unlike the lookup by index, this one doesn't fall
    // back to a random clip.
    if (bank == banks.end()) return {};
    const auto clip = bank->second.find(Lower(subkey));
    return clip == bank->second.end() ? Ref<AudioClip>() : clip->second;
}

static bool HasSound(const AudioClipManager::SoundInfo& bank, int index) {
    return index >= 0 && index < int(bank.sounds.size());
}

Ref<AudioClip> AudioClipManager::Get(std::string_view key, int index) {
    SoundInfo* bank = Instance().FindBank(key);
    if (!bank) return {};
    // An index outside the bank, such as -1, asks for a random clip from the bank's own generator.
    // An empty bank skips the draw and gives null below.
    if (!HasSound(*bank, index) && !bank->sounds.empty()) index = bank->random.GetNumber();
    return HasSound(*bank, index) ? bank->sounds[size_t(index)] : nullptr;
}

Ref<AudioClip> AudioClipManager::GetOverlap(std::string_view key, int index) {
    SoundInfo* bank = Instance().FindBank(key);
    if (!bank) return {};
    // Draws independently of the bank's own generator, so it leaves the sequence used by Get
    // alone. The check below covers an empty bank.
    if (!HasSound(*bank, index)) index = Random::Int(0, int(bank->sounds.size()));
    return HasSound(*bank, index) ? bank->sounds[size_t(index)] : nullptr;
}

const std::vector<Ref<AudioClip>>* AudioClipManager::GetArray(std::string_view key) {
    const SoundInfo* bank = Instance().FindBank(key);
    // Points into the bank itself rather than to a copy; null means that the bank is unknown.
    return bank ? &bank->sounds : nullptr;
}

int AudioClipManager::GetMaxIndex(std::string_view key) {
    const std::vector<Ref<AudioClip>>* clips = GetArray(key);
    return clips ? int(clips->size()) : 0;
}

// -- playing

static Ref<AudioSource> IdleSource(const AudioClipManager::Sources& sources) {
    const auto found = std::ranges::find_if(sources, [](const Ref<AudioSource>& one) { return !one->IsPlaying(); });
    return found == sources.end() ? Ref<AudioSource>() : *found;
}
Ref<AudioSource> AudioClipManager::GetEmptyMusic() const { return IdleSource(m_music); }
Ref<AudioSource> AudioClipManager::GetEmptyEffect() const { return IdleSource(m_effect); }

void AudioClipManager::PlayAudio(const Ref<AudioClip>& clip, float volume, Looping isLoop, AsEffect isEffect,
                                 float fade, Callback<> callback) {
    // Written this way, the test also rejects a volume that is not a number. This exit and the one
    // for a missing idle source don't call the callback, so callers can't count on it.
    if (!(volume > 0) || !clip) return;
    AudioClipManager& manager = Instance();
    const Ref<AudioSource> source = isEffect ? manager.GetEmptyEffect() : manager.GetEmptyMusic();
    if (!source) return;
    // With sound switched off, an effect still runs at volume 0, so its source is in use and its
    // end callback comes as usual.
    const bool isSilent = isEffect && !IsSoundOn();
    const float level = (isSilent ? 0 : isEffect ? GlobalEffectVolume : GlobalMusicVolume) * volume;
    // Must precede VolumeUpdate, whose routine remembers the new number. It also makes older fades
    // on this source let go of it.
    ++manager.m_playCounts[source];
    source->clip = clip;
    source->isLooping = isLoop;
    // With a fade, the source starts silent and the routine started below raises it to `level`.
    source->volume = fade > 0 ? 0 : level;
    source->SetEnabled(true);
    source->Play();
    if (fade > 0) manager.VolumeUpdate(source, level, fade, {&manager, [callback](Ref<AudioSource>) { callback(); }});
    // A looping sound has no end to wait for. The wait uses the clip's length and doesn't watch
    // the source, so stopping the sound early doesn't cancel the callback.
    if (!isLoop && callback) manager.RegisterCallback(clip->Length(), callback);
}

void AudioClipManager::PlayAudio(const Ref<AudioClip>& clip, Looping isLoop, AsEffect isEffect, Callback<> callback) {
    PlayAudio(clip, 1, isLoop, isEffect, 0, std::move(callback));
}
void AudioClipManager::PlayMusic(const Ref<AudioClip>& clip, Looping isLoop, Callback<> callback) {
    PlayAudio(clip, 1, isLoop, AS_MUSIC, 0, std::move(callback));
}
void AudioClipManager::PlayEffect(const Ref<AudioClip>& clip, float volume, Callback<> callback) {
    PlayAudio(clip, volume, !LOOPING, AS_EFFECT, 0, std::move(callback));
}

void AudioClipManager::VolumeUpdate(const Ref<AudioSource>& source, float toVolume, float seconds,
                                    Callback<Ref<AudioSource>> callback) {
    Start(CoVolumeUpdate(source, toVolume, seconds, std::move(callback)));
}

// Takes its parameters by value, because the routine goes on after the caller has returned. Fading
// from 1 to 0 in 2 seconds, it reaches a rate of 0.25 and a volume of 0.75 after half a second.
Routine AudioClipManager::CoVolumeUpdate(Ref<AudioSource> source, float toVolume, float seconds,
                                         Callback<Ref<AudioSource>> callback) {
    if (!source) co_return;
    const double startTime = WorldClock().now;
    const float from = source->volume;
    const int playCount = m_playCounts[source];
    for (float rate = 0; rate < 1;) {
        // A duration of 0 jumps straight to the end instead of dividing by zero. The clamp makes
        // the last step land on exactly 1, which ends the loop.
        rate = seconds > 0 ? std::clamp(float(WorldClock().now - startTime) / seconds, 0.f, 1.f) : 1;
        // A different number means that the source has started another sound, whose volume must
        // stay. The routine still runs to its end and calls the callback, which has to check the
        // number itself if it touches the source.
        if (m_playCounts[source] == playCount) source->volume = Lerp(from, toVolume, rate);
        if (rate < 1) co_await NextFrame();
    }
    callback(source);
}

void AudioClipManager::RegisterCallback(float time, Callback<> callback) {
    Start(CoWaitForFinish(time, std::move(callback)));
}
Routine AudioClipManager::CoWaitForFinish(float time, Callback<> callback) {
    co_await Seconds(time);
    callback();
}

// -- stopping

static void StopSource(const Ref<AudioSource>& source) {
    source->Stop();
    source->SetEnabled(false);
}

void AudioClipManager::StopAudio(const Ref<AudioClip>& clip) {
    const Ref<AudioSource> source = FindAudioSource(clip);
    if (!source || !source->IsPlaying()) return;
    StopSource(source);
    source->isLooping = false;
    // Otherwise FindAudioSource could return this idle source while the same clip plays on another
    // one.
    source->clip = {};
}

void AudioClipManager::StopMusic(float isFade, Callback<> callback) {
    AudioClipManager& manager = Instance();
    const auto onFirstEnd = std::make_shared<Callback<>>(std::move(callback));  // called once, when the first fade ends
    for (const Ref<AudioSource>& source : manager.m_music) {
        if (isFade <= 0) {
            StopSource(source);
            continue;
        }
        const auto onFadeEnd = [&manager, onFirstEnd,
                                playCount = manager.m_playCounts[source]](Ref<AudioSource> fadedSource) {
            // If the number was 4 when the fade began and is now 5, new music has taken the source
            // and must not be stopped.
            if (manager.m_playCounts[fadedSource] == playCount) StopSource(fadedSource);
            // Empties the shared callback before calling it, so fades that end later find nothing
            // left to call.
            std::exchange(*onFirstEnd, {})();
        };
        manager.VolumeUpdate(source, 0, isFade, {&manager, onFadeEnd});
    }
}

void AudioClipManager::StopEffect() { std::ranges::for_each(Effect(), StopSource); }

void AudioClipManager::PauseMusic(const Ref<AudioClip>& clip) {
    // A null clip stands for the whole set of music sources; ResumeMusic follows the same rule.
    for (const Ref<AudioSource>& source : Music())
        if (!clip || source->clip == clip) source->Pause();
}
void AudioClipManager::ResumeMusic(const Ref<AudioClip>& clip) {
    for (const Ref<AudioSource>& source : Music())
        if (!clip || source->clip == clip) source->Resume();
}

void AudioClipManager::MusicOnOff(bool isOn) {
    // Changes volumes only, so muted music plays on silently. PlayAudio sets the level anew with
    // each play.
    for (const Ref<AudioSource>& source : Music()) source->volume = isOn ? GlobalMusicVolume : 0;
}
void AudioClipManager::EffectOnOff(bool isOn) {
    for (const Ref<AudioSource>& source : Effect()) source->volume = isOn ? GlobalEffectVolume : 0;
}

// -- state

Ref<AudioSource> AudioClipManager::FindAudioSource(const Ref<AudioClip>& clip) {
    // Without this check, null would match a source that has no clip.
    if (!clip) return {};
    // Searches music before effects, so a clip that is in both sets is found as music.
    for (const Sources* sources : {&Music(), &Effect()})
        for (const Ref<AudioSource>& source : *sources)
            if (source->clip == clip) return source;
    return {};
}
bool AudioClipManager::IsPlaying(const Ref<AudioClip>& clip) {
    const Ref<AudioSource> source = FindAudioSource(clip);
    // A source can keep its clip after the sound has ended, so finding it is not enough.
    return source && source->IsPlaying();
}
static bool IsAnyPlaying(const AudioClipManager::Sources& sources) {
    return std::ranges::any_of(sources, [](const Ref<AudioSource>& one) { return one->IsPlaying(); });
}
bool AudioClipManager::IsPlayingMusic() { return IsAnyPlaying(Music()); }
bool AudioClipManager::IsPlayingEffect() { return IsAnyPlaying(Effect()); }

// -- requests

AudioClipManagerExtension::AudioInfo AudioClipManager::Key(std::string_view key) {
    return AudioClipManagerExtension::AudioInfo(key);
}

namespace AudioClipManagerExtension {
Ref<AudioClip> AudioInfo::PlayEffect() {
    // Effects don't loop, whatever the request asked for; PlayMusic keeps the chosen setting.
    m_loop = false;
    m_effect = true;
    return Play();
}
Ref<AudioClip> AudioInfo::PlayMusic() {
    m_effect = false;
    return Play();
}
Ref<AudioClip> AudioInfo::Play() {
    // A setting that was not saved yet counts as on.
    if (Preferences::GetInt(m_effect ? "SOUND_EFFECT" : "GAME_BGM", 1) == 0) return {};
    // Overlap comes first and ignores a subkey. Without it, an empty subkey selects by index, and
    // a filled one by clip name.
    const Ref<AudioClip> clip = m_overlap          ? AudioClipManager::GetOverlap(m_key, m_index)
                                : m_subkey.empty() ? AudioClipManager::Get(m_key, m_index)
                                                   : AudioClipManager::Get(m_key, m_subkey);
    AudioClipManager::PlayAudio(clip, m_volume, m_loop, m_effect, m_fadeSeconds, m_action);
    // Returned even if PlayAudio found no idle source, so a clip here doesn't prove that it is
    // playing.
    return clip;
}
}  // namespace AudioClipManagerExtension
