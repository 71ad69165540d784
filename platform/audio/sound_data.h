// What a clip holds, and how its samples are had: all at once, or piece by piece.
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "core/bytes.h"

using Samples = std::vector<std::int16_t>;  // channels in turn

struct SoundData {
    Bytes ogg;      // or
    Samples plain;  // made from numbers
    int channels = 1, rate = 48000;
    std::int64_t frames = 0;
    unsigned buffers[2] = {};  // OpenAL's, made at their first use: for both ears, and for a place
    int opening = 0;           // of the device that they belong to

    ~SoundData();
    double Seconds() const { return double(frames) / rate; }
    bool IsLong() const { return Seconds() > 10; }  // decoded piece by piece, while it plays
    bool Unpack();                                  // decodes a short one; false: that was done already
};

class Decoder {  // reads on from any moment
public:
    explicit Decoder(const SoundData& data);
    ~Decoder();
    static void Describe(SoundData& data);  // from its Ogg stream; throws DataError
    void Seek(double seconds);
    Samples Read(std::int64_t frames);  // fewer at the end

private:
    struct Ogg;
    const SoundData& m_data;
    std::unique_ptr<Ogg> m_ogg;
    std::int64_t m_next = 0;
};

Samples MixDown(const Samples& samples, int channels);
