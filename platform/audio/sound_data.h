// The data of an audio clip, and its decoder.
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "core/bytes.h"

using Samples = std::vector<std::int16_t>;  // interleaved channels

struct SoundData {
    Bytes ogg;    // encoded; empty if `pcm` is used
    Samples pcm;  // decoded
    int channels = 1, rate = 48000;
    std::int64_t frames = 0;
    unsigned buffers[2] = {};  // OpenAL buffers, created on first use: [0] for stereo, [1] for sounds with a position
    int deviceNumber = 0;      // number of the device that the buffers belong to

    ~SoundData();
    double Seconds() const { return double(frames) / rate; }
    bool IsLong() const { return Seconds() > 10; }  // long sounds are decoded while they play
    bool DecodeIfShort();                           // decodes a short sound; false if there was nothing to do
};

class Decoder {  // reads samples from any position
public:
    explicit Decoder(const SoundData& data);
    ~Decoder();
    static void ReadFormat(SoundData& data);  // reads format and length from `ogg`; throws DataError
    void Seek(double seconds);
    Samples Read(std::int64_t frames);  // returns fewer frames at the end of the sound

private:
    struct Ogg;
    const SoundData& m_data;
    std::unique_ptr<Ogg> m_ogg;
    std::int64_t m_nextFrame = 0;
};

Samples MixToMono(const Samples& samples, int channels);
