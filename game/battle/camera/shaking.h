// A strength that swings between -1 and 1, and dies down or goes on for ever.
#pragma once

struct Shaking {
    float time = 0, delta = 0;  // the phase; how much the strength changed in the last step
    float freq = 0, delay = 0;  // the latter: phase a second
    float prevStrength = 0, currStrength = 0;
    bool isPlay = false, isLoop = false;

    void Play(float frequency, float duration, bool loop);
    void Stop() { isPlay = false; }
    bool Update(float deltaTime);  // false: it is at rest
    static float Shake(bool loop, float t, float frequency);
};
