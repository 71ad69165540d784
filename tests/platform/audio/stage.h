// A world with sound, and clips of pure tones.
#pragma once
#include <gtest/gtest.h>

#include "audio/audio.h"
#include "core/log.h"
#include "world/camera.h"
#include "world/world.h"

// Channels are interleaved and get the same value, so 1 s in stereo gives 96000 numbers.
inline std::vector<float> ToneSamples(float seconds, float hertz, float loudness = 0.5f, int channels = 1) {
    std::vector<float> out;
    for (int i = 0; i < int(seconds * 48000); ++i)
        for (int k = 0; k < channels; ++k) out.push_back(loudness * std::sin(float(i) * hertz * 6.2831853f / 48000));
    return out;
}

class AudioTest : public testing::Test {
protected:
    static constexpr float FRAME_SECONDS = 1 / 60.f;
    static constexpr Audio::WithSoundCard NO_SOUND_CARD = false;

    AudioTest() { Audio::Attach(world); }
    Ref<AudioClip> Clip(float seconds, float hertz = 440, float loudness = 0.5f) {
        // The fixture owns the clips. Each has its own allocation, so returned references stay
        // valid when the vector grows.
        clips.push_back(std::make_unique<AudioClip>(ToneSamples(seconds, hertz, loudness)));
        return clips.back().get();
    }
    Ref<AudioSource> AddSource(const Ref<AudioClip>& clip, Vector3 at = {}) {
        Ref<Object> object = Object::Create("source");
        object->SetPosition(at);
        Ref<AudioSource> source = object->Add<AudioSource>();
        source->clip = clip;
        return source;
    }
    void Run(float seconds) {
        // Rounds to whole frames: 0.1 s is 6 steps, and less than half a frame is none.
        for (int i = 0, frames = int(std::lround(seconds / FRAME_SECONDS)); i < frames; ++i) world.Step(FRAME_SECONDS);
    }

    // Declared before the world and therefore destroyed after it, so the clips outlive whatever
    // still plays there.
    std::vector<std::unique_ptr<AudioClip>> clips;
    World world;
};
