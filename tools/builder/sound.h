// A sound in memory, and the effects that build sounds.
#pragma once
#include <string>
#include <vector>

#include "core/bytes.h"

namespace Content {

struct Sound {
    int rate = 44100, channels = 1;
    std::vector<float> samples;  // -1 to 1; channels interleaved

    std::size_t Length() const { return samples.size() / std::size_t(channels); }
    void Mix(const Sound& other, std::size_t at = 0);  // extends this sound if necessary
    void SetPeak(float decibels);                      // 0 is full scale
    void SoftClip(float decibels);                     // soft clipping: sounds louder at the same peak
    // Adds the echo of a stadium, with a dull reverb of `seconds`. `dry` and `wet`: shares of sound and echo.
    void AddEcho(float dry, float seconds, float wet = 1);
    void CloseLoop(float seconds);  // crossfades the end into the beginning
    void FadeEnds();                // fades both ends, to avoid clicks
    void Trim();                    // removes silence at both ends
    Bytes Encode() const;           // Ogg Vorbis; the same samples always give the same bytes
};
// Runs sox. `from` is its input, or empty to synthesize a sound. Effects are written as on its command line.
Sound RunSox(const Sound& from, const std::vector<std::string>& effects);
Sound ReadWave(ByteView wave);  // any WAV format that sox can read

}  // namespace Content
