#include <algorithm>

#include "audio/sounds.h"
#include "core/outside.h"
#include "world/finite.h"
#include "world/object.h"

COMPONENT(AudioSource, Component)
FOR_BUNDLES(AudioSource)

void AudioSource::Play() {
    if (!clip) return;
    m_isPaused = false;
    std::erase_if(m_sounds, [](const Sound& one) {  // it starts again
        if (one.isMain && one.voice >= 0) Speaker::Instance().Stop(one.voice);
        return one.isMain;
    });
    Begin(clip, 1, MAIN);
}

void AudioSource::PlayOnce(Ref<AudioClip> one, float loudness) { Begin(one, loudness, BESIDE_IT); }

// Its own generator, so that a seeded game draws the same numbers with and without sound. From -1 to 1.
static float Draw() {
    static std::uint32_t s_state = 1;
    s_state = s_state * 1664525u + 1013904223u;
    return float(std::int32_t(s_state)) / 2147483648.f;
}

void AudioSource::Begin(const Ref<AudioClip>& one, float loudness, IsMain isMain) {
    if (!one || !one->m_data || !Host() || !Host()->IsActive() || !IsEnabled()) return;
    m_isPaused = false;
    Sound sound;
    sound.clip = one;
    sound.data = one->m_data;
    sound.loudness = std::isfinite(loudness) ? std::max(loudness, 0.f) : 1;
    if (std::isfinite(uneven)) sound.pitch = 1 + std::clamp(uneven, 0.f, 0.5f) * Draw();
    sound.isMain = isMain;
    m_sounds.push_back(std::move(sound));
    if (Sounds* sounds = Sounds::Current()) sounds->Enter(*this);
}

void AudioSource::Pause() {
    m_isPaused = true;
    Sounds::Silence(*this);
}

void AudioSource::Resume() {
    m_isPaused = false;
    if (Sounds* sounds = Sounds::Current(); sounds && !m_sounds.empty()) sounds->Enter(*this);
}

void AudioSource::Stop() {
    Sounds::Silence(*this);
    m_sounds.clear();
    m_isPaused = false;
}

bool AudioSource::IsPlaying() const { return !m_isPaused && !m_sounds.empty(); }
float AudioSource::Time() const { return m_sounds.empty() ? 0 : float(m_sounds.back().time); }

std::vector<AudioSource::Playing> AudioSource::Sounding() const {
    std::vector<Playing> all;
    if (IsPlaying())
        for (const Sound& one : m_sounds) all.push_back({one.clip, float(one.time)});
    return all;
}

void AudioSource::OnEnable() {
    if (playOnShow) Play();
}
void AudioSource::OnDisable() { Stop(); }

void AudioSource::CheckNumbers() {
    KeepFinite(*this, volume, m_finite.volume, m_isReported);
    KeepFinite(*this, pitch, m_finite.pitch, m_isReported);
    KeepFinite(*this, minDistance, m_finite.minDistance, m_isReported);
    KeepFinite(*this, maxDistance, m_finite.maxDistance, m_isReported);
}
