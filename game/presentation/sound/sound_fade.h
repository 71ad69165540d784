// Fades a sound in or out.
#pragma once

class AudioSource;

struct SoundFade {
    enum class FadeType { IN, OUT };
    FadeType type = FadeType::IN;
    float time = 0, maxTime = 0;  // seconds
    // Called each frame. Returns true when the fade has ended, and then stops a source that was faded out.
    bool Step(AudioSource& source);
};
