/*
 * Starts, pauses and ends the sounds of a source. Each started sound is appended to one list, and
 * the source registers with Sounds, which advances the positions and hands out voices. Pausing
 * gives up the voices but keeps the list, so that resuming continues at the same positions;
 * stopping empties it.
 */
#include <algorithm>

#include "audio/sounds.h"
#include "core/bundle_rules.h"
#include "world/finite.h"
#include "world/object.h"

COMPONENT(AudioSource, Component)
FOR_BUNDLES(AudioSource)

void AudioSource::Play() {
    if (!clip) return;
    m_isPaused = false;
    std::erase_if(m_sounds, [](const Sound& sound) {  // ends what an earlier Play started
        if (sound.isMain && sound.voice >= 0) Speaker::Instance().Stop(sound.voice);
        return sound.isMain;
    });
    Begin(clip, 1, MAIN);
}

void AudioSource::PlayOnce(Ref<AudioClip> oneShot, float loudness) { Begin(oneShot, loudness, ONE_SHOT); }

// Returns -1 to 1 from its own generator, so that sounds don't affect the game's random numbers.
static float RandomDeviation() {
    // All sources share this state, which starts at the same value in each run.
    static std::uint32_t s_randomState = 1;
    s_randomState = s_randomState * 1664525u + 1013904223u;
    // Reading the state as signed centres the range on 0: 1073741824 gives 0.5, and 2147483648
    // wraps to -1.
    return float(std::int32_t(s_randomState)) / 2147483648.f;
}

void AudioSource::Begin(const Ref<AudioClip>& startedClip, float loudness, IsMain isMain) {
    // Requests to a disabled source or an inactive object are dropped, not postponed.
    if (!startedClip || !startedClip->m_data || !Host() || !Host()->IsActive() || !IsEnabled()) return;
    // The pause applies to the whole source, so a new sound also resumes the paused ones.
    m_isPaused = false;
    Sound sound;
    sound.clip = startedClip;
    sound.data = startedClip->m_data;
    sound.loudness = std::isfinite(loudness) ? std::max(loudness, 0.f) : 1;
    // With `uneven` 0.1 the pitch lies between 0.9 and 1.1. The cap of 0.5 keeps it from falling
    // below half.
    if (std::isfinite(uneven)) sound.pitch = 1 + std::clamp(uneven, 0.f, 0.5f) * RandomDeviation();
    sound.isMain = isMain;
    m_sounds.push_back(std::move(sound));
    if (Sounds* sounds = Sounds::Current()) sounds->Add(*this);
}

void AudioSource::Pause() {
    m_isPaused = true;
    Sounds::Silence(*this);
}

void AudioSource::Resume() {
    m_isPaused = false;
    // Needed because Sounds::Step removes paused sources from its list.
    if (Sounds* sounds = Sounds::Current(); sounds && !m_sounds.empty()) sounds->Add(*this);
}

void AudioSource::Stop() {
    // Must precede the clearing, since the sounds hold the only record of their voice numbers.
    Sounds::Silence(*this);
    m_sounds.clear();
    m_isPaused = false;
}

bool AudioSource::IsPlaying() const { return !m_isPaused && !m_sounds.empty(); }
float AudioSource::Time() const { return m_sounds.empty() ? 0 : float(m_sounds.back().time); }

std::vector<AudioSource::PlayingSound> AudioSource::PlayingSounds() const {
    std::vector<PlayingSound> playingSounds;
    if (IsPlaying())
        for (const Sound& sound : m_sounds) playingSounds.push_back({sound.clip, float(sound.time)});
    return playingSounds;
}

void AudioSource::OnEnable() {
    if (playOnShow) Play();
}
void AudioSource::OnDisable() { Stop(); }

// Sounds::Step calls this before it computes with the fields. `uneven` is absent because Begin
// checks it.
void AudioSource::KeepFieldsFinite() {
    EnsureFinite(*this, volume, m_finiteValues.volume, m_isBadValueLogged);
    EnsureFinite(*this, pitch, m_finiteValues.pitch, m_isBadValueLogged);
    EnsureFinite(*this, minDistance, m_finiteValues.minDistance, m_isBadValueLogged);
    EnsureFinite(*this, maxDistance, m_finiteValues.maxDistance, m_isBadValueLogged);
}
