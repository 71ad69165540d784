// Sounds while they are made.
#pragma once
#include <string>
#include <vector>

#include "core/bytes.h"

namespace Content {

struct Sound {
    int rate = 44100, channels = 1;
    std::vector<float> samples;  // -1 to 1; channels in turn

    std::size_t Length() const { return samples.size() / std::size_t(channels); }
    void Mix(const Sound& other, std::size_t at = 0);  // grows as needed
    void SetPeak(float decibels);                      // 0: as loud as can be
    void Drive(float decibels);                        // bends the peaks: denser, so louder at the same peak
    // What sounds in a stadium is answered by it: a few echoes, and a dark tail of so many seconds. `dry`: share that
    // stays of the sound itself.
    void Answer(float dry, float seconds, float wet = 1);
    void CloseLoop(float seconds);  // the end fades into the beginning, which hides the seam
    void Soften();                  // a jump out of silence or into it would click
    void Trim();                    // silence at both ends
    Bytes Encode() const;           // Ogg Vorbis; equal samples give equal bytes
};
// Runs sox: `from` is its input, or empty for a sound made from nothing. Effects as on its command line.
Sound RunSox(const Sound& from, const std::vector<std::string>& effects);
Sound ReadWave(ByteView wave);  // any form that sox reads as WAV

}  // namespace Content
