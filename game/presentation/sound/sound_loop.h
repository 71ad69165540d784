// Owns a looping sound, which stops when this object is destroyed. `AudioMixerManager::PlayLoop` creates it.
#pragma once
#include <utility>

#include "audio/audio.h"

class SoundLoop {
public:
    SoundLoop() = default;
    explicit SoundLoop(Ref<AudioSource> source) : m_source(std::move(source)) {}
    SoundLoop(SoundLoop&& other) noexcept { std::swap(m_source, other.m_source); }
    SoundLoop& operator=(SoundLoop other) noexcept {
        std::swap(m_source, other.m_source);
        return *this;
    }
    ~SoundLoop() {
        if (m_source) m_source->Destroy();
    }
    Ref<AudioClip> Clip() const { return m_source ? m_source->clip : Ref<AudioClip>(); }

private:
    Ref<AudioSource> m_source;  // used only by this loop
};
