/*
 * Reads 16-bit samples from Ogg Vorbis in memory or from samples that are already decoded, through
 * the same Decoder. ReadFormat must have set the channels, rate and length first, because Seek and
 * Read derive their limits from them. Short sounds are decoded once and then replace their encoded
 * form; long ones stay encoded and are read piece by piece.
 */
#include "audio/sound_data.h"

#include <vorbis/vorbisfile.h>
#include <algorithm>
#include <cstring>

#include "core/preparing.h"

// -- Ogg Vorbis from memory
struct Decoder::Ogg {
    // Only a view: the encoded bytes must outlive this object.
    ByteView content;
    size_t at = 0;
    OggVorbis_File file{};
    bool isOpen = false;

    explicit Ogg(ByteView bytes) : content(bytes) {
        // The null entry is the close callback: there is no file to close. The library keeps
        // `this` for the other callbacks, so the object must stay at its address.
        const ov_callbacks callbacks{OnRead, OnSeek, nullptr, OnTell};
        isOpen = ov_open_callbacks(this, &file, nullptr, 0, callbacks) == 0;
    }
    ~Ogg() {
        // After a failed open there is nothing to clear, as the library has already cleaned up.
        if (isOpen) ov_clear(&file);
    }
    static size_t OnRead(void* target, size_t size, size_t count, void* self) {
        Ogg& ogg = *static_cast<Ogg*>(self);
        const size_t byteCount = std::min(size * count, ogg.content.size() - ogg.at);
        if (byteCount) std::memcpy(target, ogg.content.data() + ogg.at, byteCount);
        ogg.at += byteCount;
        // Like fread, counts whole elements; 0 tells the library that the data has ended.
        return size ? byteCount / size : 0;
    }
    static int OnSeek(void* self, ogg_int64_t offset, int origin) {
        Ogg& ogg = *static_cast<Ogg*>(self);
        const auto end = std::int64_t(ogg.content.size());
        const std::int64_t to = offset + (origin == SEEK_SET ? 0 : origin == SEEK_CUR ? std::int64_t(ogg.at) : end);
        // The end itself is a valid target, because the library seeks there to find the length.
        if (to < 0 || to > end) return -1;
        ogg.at = size_t(to);
        return 0;
    }
    static long OnTell(void* self) { return long(static_cast<Ogg*>(self)->at); }
};

bool SoundData::DecodeIfShort() {
    // Speaker::Step and BufferOf may both ask for the same sound; the second call finds `ogg`
    // empty and does nothing.
    if (ogg.empty() || IsLong()) return false;
    Preparing::Report(EPreparedResource::Sound, "");
    // The temporary decoder views `ogg`, so the encoded bytes may be released only after this
    // line.
    pcm = Decoder(*this).Read(frames);
    ogg = Bytes();  // `{}` would not release the memory
    return true;
}

Decoder::Decoder(const SoundData& data) : m_data(data) {
    // The source is chosen once, so `ogg` must not be released while the decoder exists.
    if (!data.ogg.empty()) m_ogg = std::make_unique<Ogg>(data.ogg);
}
Decoder::~Decoder() = default;

void Decoder::ReadFormat(SoundData& data) {
    Ogg ogg(data.ogg);
    if (!ogg.isOpen) throw DataError("this is not Ogg Vorbis");
    const vorbis_info& info = *ov_info(&ogg.file, -1);
    data.channels = info.channels;
    data.rate = int(info.rate);
    data.frames = ov_pcm_total(&ogg.file, -1);
    // A failed length query returns a negative number, which is caught here too.
    if (data.frames <= 0) throw DataError("the sound is empty");
}

void Decoder::Seek(double seconds) {
    // At 48000 Hz, 0.5 seconds is frame 24000. Positions beyond the end become the end, where Read
    // returns nothing.
    m_nextFrame = std::clamp(std::int64_t(seconds * m_data.rate), std::int64_t(0), m_data.frames);
    if (m_ogg && m_ogg->isOpen) ov_pcm_seek(&m_ogg->file, m_nextFrame);
}

Samples Decoder::Read(std::int64_t frames) {
    const auto channelCount = size_t(m_data.channels);
    // The samples start as zeros, which is silence wherever decoding stops early. With 1000 frames
    // left, a request for 12000 returns 1000.
    Samples out(size_t(std::clamp(frames, std::int64_t(0), m_data.frames - m_nextFrame)) * channelCount);
    if (!m_ogg) {
        std::copy_n(m_data.pcm.begin() + std::int64_t(channelCount) * m_nextFrame, out.size(), out.begin());
    } else {
        auto* to = reinterpret_cast<char*>(out.data());
        size_t bytesLeft = out.size() * sizeof out[0];
        int stream = 0;
        while (bytesLeft && m_ogg->isOpen) {
            // Asks for little-endian, 2-byte, signed samples. A call may deliver less than
            // requested, hence the loop.
            const long bytes = ov_read(&m_ogg->file, to, int(std::min(bytesLeft, size_t(1) << 16)), 0, 2, 1, &stream);
            if (bytes == OV_HOLE) continue;  // skips a damaged page
            if (bytes <= 0) break;           // the rest stays silent
            to += bytes;
            bytesLeft -= size_t(bytes);
        }
    }
    // Counts the silent frames too, so the position agrees with what the caller received.
    m_nextFrame += std::int64_t(out.size() / channelCount);
    return out;
}

Samples MixToMono(const Samples& samples, int channels) {
    if (channels == 1) return samples;
    Samples monoSamples(samples.size() / size_t(channels));
    for (size_t i = 0; i < monoSamples.size(); ++i) {
        int sum = 0;
        for (int k = 0; k < channels; ++k) sum += samples[i * size_t(channels) + size_t(k)];
        // The sum is an int because two samples of 32767 add up to 65534, too much for 16 bits;
        // their average is 32767 again.
        monoSamples[i] = std::int16_t(sum / channels);
    }
    return monoSamples;
}
