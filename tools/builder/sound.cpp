/*
 * Edits sounds held as interleaved floats, and converts them from and to other formats. Raw
 * samples arrive from the external program sox, the methods of Sound change them in place, and
 * Encode() turns the result into Ogg Vorbis without altering the sound. Positions and lengths are
 * mostly counted in frames, one sample per channel, and multiplied by the channels to index the
 * floats. Mixing and echo can push samples beyond full scale, so the level should be set after
 * them: Encode() cuts off whatever exceeds it.
 */
#include "tools/builder/sound.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <utility>

#include "tools/builder/disk.h"

namespace Content {

// `at` counts frames of this sound: 100 in stereo is float 200. Nothing is converted, so both
// sounds need the same rate and channels.
void Sound::Mix(const Sound& other, std::size_t at) {
    const std::size_t from = at * std::size_t(channels);
    if (samples.size() < from + other.samples.size()) samples.resize(from + other.samples.size());
    for (std::size_t i = 0; i < other.samples.size(); ++i) samples[from + i] += other.samples[i];
}

void Sound::SetPeak(float decibels) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    // Silent or empty sounds stay as they are, as there is no peak to divide by.
    if (peak == 0) return;
    // For -6 dB the new peak is about 0.5, so a sound that peaks at 0.25 is doubled.
    const float factor = std::pow(10.f, decibels / 20) / peak;
    for (float& sample : samples) sample *= factor;
}

// The level before the call doesn't matter, since the peak is set first. With 9 dB it becomes
// about 2.8, which tanh bends to 0.99, while quiet samples keep most of their boost. The final
// peak is therefore not `decibels`.
void Sound::SoftClip(float decibels) {
    SetPeak(decibels);
    for (float& sample : samples) sample = std::tanh(sample);
}

namespace {
// A reverb: four delay lines that feed each other and damp the high frequencies.
class Reverb {
public:
    Reverb(int rate, float seconds, float stretch) {
        for (std::size_t i = 0; i < m_delayLines.size(); ++i) {
            // The delays have unrelated lengths, so that their echoes rarely coincide and ring as
            // a tone.
            const float delay = std::array{0.0297f, 0.0371f, 0.0411f, 0.0437f}[i] * stretch;
            m_delayLines[i].resize(std::size_t(delay * float(rate)));
            // Each round trip loses just enough for the echo to fall by 60 dB within `seconds`,
            // whichever line it takes. A delay of 0.0297 with 1.1 seconds gives a factor of about
            // 0.83.
            m_feedback[i] = std::pow(10.f, -3 * delay / seconds);
        }
        for (std::size_t i = 0; i < m_filters.size(); ++i)
            m_filters[i].resize(std::size_t(std::array{0.0047f, 0.0083f, 0.0127f}[i] * stretch * float(rate)));
    }
    float Next(float in) {
        for (std::vector<float>& filter : m_filters) {  // these all-pass filters split each echo into many small ones
            // One running position serves all buffers; the modulo turns it into a separate ring
            // for each length.
            float& echo = filter[m_position % filter.size()];
            const float storedSample = in - 0.6f * echo;
            in = std::exchange(echo, storedSample) + 0.6f * storedSample;
        }
        std::array<float, 4> out;
        float sum = 0;
        for (std::size_t i = 0; i < 4; ++i) {
            // This slot holds the oldest sample and must be read before the loop below overwrites
            // it.
            const float delayedSample = m_delayLines[i][m_position % m_delayLines[i].size()];
            // Updates the damped sample, keeps it in `out` and adds it to the sum. As this happens
            // on each round trip, high frequencies die away sooner than low ones.
            sum += out[i] = m_dampedSamples[i] += 0.45f * (delayedSample - m_dampedSamples[i]);
        }
        // Needs the complete sum, hence a second loop. Subtracting half the sum mixes the lines
        // without changing their total energy: 1, 0, 0, 0 becomes 0.5, -0.5, -0.5, -0.5. Only the
        // feedback factors and the damping make the echo fade.
        for (std::size_t i = 0; i < 4; ++i)
            m_delayLines[i][m_position % m_delayLines[i].size()] = in + m_feedback[i] * (out[i] - sum / 2);
        ++m_position;
        return sum * 0.5f;
    }

private:
    std::array<std::vector<float>, 4> m_delayLines;
    std::array<std::vector<float>, 3> m_filters;
    std::array<float, 4> m_feedback{}, m_dampedSamples{};
    std::size_t m_position = 0;
};
}  // namespace

void Sound::AddEcho(float dry, float seconds, float wet) {
    // The sound grows by 80% of the reverb time. `length` is taken before the resize, as it marks
    // where the original ends.
    const auto stride = std::size_t(channels), length = Length(), tail = std::size_t(seconds * 0.8f * float(rate));
    samples.resize((length + tail) * stride);
    for (std::size_t c = 0; c < stride; ++c) {
        // The second channel has slightly longer delays, so that the echo differs between left and
        // right and sounds wide.
        Reverb reverb(rate, seconds, c ? 1.083f : 1);
        float lowPass = 0;
        for (std::size_t i = 0; i < length + tail; ++i) {
            float& sample = samples[i * stride + c];
            lowPass += 0.08f * (sample - lowPass);  // subtracted below: low frequencies would make the echo muddy
            // Stays at 1 until the original sound ends, then falls evenly towards 0, because the
            // tail is cut before the reverb has died out.
            const float end = std::min(1.f, float(length + tail - i) / float(tail));
            sample = sample * dry + reverb.Next(sample - lowPass) * wet * end;
        }
    }
}

void Sound::CloseLoop(float seconds) {
    const auto stride = std::size_t(channels);
    // At most half of the sound, so that the samples read from the end are not the ones being
    // changed at the beginning.
    const std::size_t overlap = std::min(std::size_t(seconds * float(rate)), Length() / 2);
    const std::size_t loopLength = Length() - overlap;
    for (std::size_t i = 0; i < overlap; ++i) {
        // Square roots keep the power constant during the crossfade; linear fades would dip in the
        // middle.
        const float fadeIn = std::sqrt(float(i) / float(overlap)), fadeOut = std::sqrt(1 - float(i) / float(overlap));
        for (std::size_t c = 0; c < stride; ++c) {
            float& start = samples[i * stride + c];
            // The first frame becomes purely the one at loopLength, which originally followed the
            // last frame that is kept. So the jump back is seamless. The sound gets shorter by the
            // overlap: 3 seconds with a crossfade of 0.2 leave 2.8.
            start = start * fadeIn + samples[(loopLength + i) * stride + c] * fadeOut;
        }
    }
    samples.resize(loopLength * stride);
}

void Sound::FadeEnds() {
    const auto isAudible = [](float one) { return one != 0; };
    // The fades start at the first and last samples that aren't zero, as a fade within leading
    // silence would do nothing against a click.
    const auto soundBegin = std::find_if(samples.begin(), samples.end(), isAudible);
    const auto soundEnd = std::find_if(samples.rbegin(), samples.rend(), isAudible);
    const int fade = rate * channels / 1000;  // one millisecond: a longer fade would make hits sound soft
    // The second condition stops at the end of very short sounds, and at once if all is silent.
    for (int i = 0; i < fade && soundBegin + i < samples.end(); ++i) soundBegin[i] *= float(i) / float(fade);
    for (int i = 0; i < fade && soundEnd + i < samples.rend(); ++i) soundEnd[i] *= float(i) / float(fade);
}

void Sound::Trim() {
    // About -48 dB; anything quieter counts as silence.
    const auto isLoud = [](float one) { return std::abs(one) > 0.004f; };
    const auto loudBegin = std::find_if(samples.begin(), samples.end(), isLoud);
    const auto loudEnd = std::find_if(samples.rbegin(), samples.rend(), isLoud).base();
    // If nothing is loud, the sound is kept whole rather than emptied.
    if (loudBegin >= loudEnd) return;
    const std::ptrdiff_t stride = channels;
    // Cuts only between frames, or the channels would swap. In stereo, a first loud sample at 5
    // starts the cut at 4, and an end at 7 moves to 8.
    const std::ptrdiff_t from = (loudBegin - samples.begin()) / stride * stride;
    const std::ptrdiff_t to =
        std::min((loudEnd - samples.begin() + stride) / stride * stride, std::ptrdiff_t(samples.size()));
    samples = std::vector<float>(samples.begin() + from, samples.begin() + to);
}

static void AppendPage(Bytes& to, const ogg_page& page) {
    to.insert(to.end(), page.header, page.header + page.header_len);
    to.insert(to.end(), page.body, page.body + page.body_len);
}

// Must follow each vorbis_analysis_wrote, to take out the blocks that are ready. Pages come out
// only once they are full; the rest waits in the stream until Encode() flushes it.
static void WritePackets(vorbis_dsp_state& state, vorbis_block& block, ogg_stream_state& stream, Bytes& to) {
    while (vorbis_analysis_blockout(&state, &block) == 1) {
        vorbis_analysis(&block, nullptr);
        vorbis_bitrate_addblock(&block);
        ogg_packet packet;
        while (vorbis_bitrate_flushpacket(&state, &packet)) {
            ogg_stream_packetin(&stream, &packet);
            ogg_page page;
            while (ogg_stream_pageout(&stream, &page)) AppendPage(to, page);
        }
    }
}

Bytes Sound::Encode() const {
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, channels, rate, 0.4f) != 0) throw DataError("This sound cannot be encoded");
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_block block;
    vorbis_analysis_init(&state, &info);
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);  // a fixed serial number, so that the same samples give the same bytes
    Bytes file;
    ogg_packet infoHeader, commentHeader, codebookHeader;
    vorbis_analysis_headerout(&state, &comment, &infoHeader, &commentHeader, &codebookHeader);
    // Vorbis requires these three headers first, in this order.
    for (ogg_packet* packet : {&infoHeader, &commentHeader, &codebookHeader}) ogg_stream_packetin(&stream, packet);
    // Flushing ends the page early, because the audio has to begin on a new one.
    ogg_page page;
    while (ogg_stream_flush(&stream, &page)) AppendPage(file, page);
    constexpr std::size_t CHUNK = 1024;
    for (std::size_t at = 0; at < Length(); at += CHUNK) {
        const std::size_t count = std::min(CHUNK, Length() - at);
        // The encoder wants a separate array for each channel, so the interleaved samples are
        // split here.
        float** buffer = vorbis_analysis_buffer(&state, int(count));
        for (std::size_t i = 0; i < count; ++i)
            for (int c = 0; c < channels; ++c)
                buffer[c][i] = std::clamp(samples[(at + i) * std::size_t(channels) + std::size_t(c)], -1.f, 1.f);
        vorbis_analysis_wrote(&state, int(count));
        WritePackets(state, block, stream, file);
    }
    // A count of 0 marks the end of the sound, which lets the encoder release its last blocks.
    vorbis_analysis_wrote(&state, 0);
    WritePackets(state, block, stream, file);
    while (ogg_stream_flush(&stream, &page)) AppendPage(file, page);
    ogg_stream_clear(&stream);
    // The block and the state refer to the structures set up before them, so they are cleared in
    // reverse order.
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return file;
}

static Sound SoundFromRaw(const Bytes& rawSamples, int rate, int channels) {
    // The division drops an incomplete float at the end.
    Sound sound{rate, channels, std::vector<float>(rawSamples.size() / sizeof(float))};
    std::memcpy(sound.samples.data(), rawSamples.data(), sound.samples.size() * sizeof(float));
    return sound;
}

Sound RunSox(const Sound& from, const std::vector<std::string>& effects) {
    const std::string rate = std::to_string(from.rate), channels = std::to_string(from.channels);
    const std::vector<std::string> rawFormat = {"-t", "f32", "-r", rate, "-c", channels};
    std::vector<std::string> command = {"sox", "-R", "-V1"};  // -R: the same noise each time
    if (from.samples.empty()) {
        // Without input, "-n" stands in for the file, and the effects must generate the sound.
        command.insert(command.end(), {"-r", rate, "-c", channels, "-n"});
    } else {
        command.insert(command.end(), rawFormat.begin(), rawFormat.end());
        command.push_back("-");
    }
    // Raw samples have no header, so the format is given again for the output. This also makes sox
    // return the rate and channels that the result is labelled with.
    command.insert(command.end(), rawFormat.begin(), rawFormat.end());
    command.push_back("-");
    // sox expects the effects after the output file.
    command.insert(command.end(), effects.begin(), effects.end());
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(from.samples.data());
    return SoundFromRaw(RunTool(command, {bytes, from.samples.size() * sizeof(float)}), from.rate, from.channels);
}

Sound ReadWave(ByteView wave) {
    const std::vector<std::string> command = {"sox", "-R", "-V1",   "-t", "wav", "-", "-t",
                                              "f32", "-r", "44100", "-c", "1",   "-"};
    // The rate and channel here must match those in the command.
    return SoundFromRaw(RunTool(command, wave), 44100, 1);
}

}  // namespace Content
