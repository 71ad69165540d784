// A sound that comes in or goes out.
#pragma once

class AudioSource;

struct SoundFade {
    enum class FadeType { IN, OUT };
    FadeType type = FadeType::IN;
    float time = 0, maxTime = 0;  // seconds
    // Each frame. True once it is over: what came in goes on, what went out has stopped.
    bool Step(AudioSource& source);
};
