// A strength that oscillates between -1 and 1. It fades out unless it loops.
#pragma once

struct Shaking {
    float time = 0, delta = 0;  // phase; change of the strength in the last step
    float freq = 0, delay = 0;  // `delay`: increase of `time` per second
    float prevStrength = 0, currStrength = 0;
    bool isPlay = false, isLoop = false;

    void Play(float frequency, float duration, bool loop);
    void Stop() { isPlay = false; }
    bool Update(float deltaTime);  // false if not playing
    static float Shake(bool loop, float t, float frequency);
};
