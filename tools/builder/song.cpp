// Synthesizes .song files: bass, drums, lead, guitars, and an audience.
#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <numeric>

#include "tools/builder/synth.h"
#include "world/notation.h"

namespace Content {

// ReadPart accepts only lines of exactly this many steps, because Band::Play indexes them without
// a check of its own.
static constexpr int STEPS_PER_BAR = 16;
static constexpr float DEFAULT_GAIN = -10;  // decibels

namespace {
// PlaySong sets these values by name. Only those listed in FIELDS can be found, so a new setting
// must be added there too.
struct SongHead {
    float tempo = 128, shift = 0, gain = DEFAULT_GAIN;
    float crowd = 0;  // volume of the audience, relative to the band
    bool loop = true;
    std::vector<std::string> order;
    FIELDS(tempo, shift, gain, crowd, loop, order)
};
struct InstrumentLine {
    std::string instrument, steps;
};

// White noise with a fixed seed, so that songs are always the same.
class Noise {
public:
    // The unsigned product wraps at 32 bits, and reading it as a signed number spreads the values
    // from -1 to 1. The first one is 1015568748 / 2147483648, about 0.47.
    float Next() {
        m_state = m_state * 1664525u + 1013904223u;
        return float(std::int32_t(m_state)) / 2147483648.f;
    }

private:
    std::uint32_t m_state = 1;
};

constexpr int SAMPLE_RATE = 44100;
constexpr float TWO_PI = glm::two_pi<float>();

// A low-pass filter with a slight resonance.
class Filter {
public:
    // Must run once per sample and in order, with a separate Filter for each sound, because both
    // members carry over to the next call. A smaller `damping` resonates more.
    float LowPass(float in, float hertz, float damping = 1.2f) {
        // Too large a coefficient would make the filter unstable. The limit of 1 is reached at
        // about 7019 Hz, so higher cutoffs make no difference.
        const float coefficient = std::min(TWO_PI * hertz / float(SAMPLE_RATE), 1.f);
        m_lowPass += coefficient * m_bandPass;
        m_bandPass += coefficient * (in - m_lowPass - damping * m_bandPass);
        return m_lowPass;
    }

private:
    float m_lowPass = 0, m_bandPass = 0;
};

// A plucked string: noise circulates in a delay line that damps the high frequencies.
class String {
public:
    // The averaging in Next() delays the wave by half a sample, which is subtracted here to keep
    // the pitch true. At 110 Hz a cycle is 400.9 samples, so m_length is 400.4 and the line holds
    // 402 samples, enough to read 401 back. m_length must be declared before m_line, whose size
    // depends on it.
    String(float pitch, Noise& noise) : m_length(float(SAMPLE_RATE) / pitch - 0.5f), m_line(std::size_t(m_length) + 2) {
        float lowPass = 0;
        // Each sample moves only 60% of the way towards new noise, which softens the pluck.
        for (float& sample : m_line) sample = lowPass += 0.6f * (noise.Next() - lowPass);
        const float mean = std::accumulate(m_line.begin(), m_line.end(), 0.f) / float(m_line.size());
        for (float& sample : m_line) sample -= mean;  // a constant part would hardly fade
    }
    float Next(float decay) {  // `decay`: the share that remains after each cycle
        const std::size_t size = m_line.size(), wholeLength = std::size_t(m_length);
        const float fraction = m_length - float(wholeLength);
        // Adding `size` first keeps the unsigned subtraction from wrapping. The two samples lie on
        // either side of the fractional length, and interpolating between them keeps high notes in
        // tune, where a whole sample is a large part of the cycle.
        const float firstSample = m_line[(m_position + size - wholeLength) % size],
                    secondSample = m_line[(m_position + size - wholeLength - 1) % size];
        const float sample = firstSample + fraction * (secondSample - firstSample);
        // The mean of this output and the previous one goes back into the line. Neighbouring
        // samples differ most at high frequencies, so these fade first.
        m_line[m_position] = decay * 0.5f * (sample + std::exchange(m_lastSample, sample));
        m_position = (m_position + 1) % size;
        return sample;
    }

private:
    float m_length, m_lastSample = 0;
    std::vector<float> m_line;
    std::size_t m_position = 0;
};

// Renders a song into stereo buffers. Play() adds one line of one bar, AddCrowd() adds the
// audience, and Finish() joins the buffers. Finish() must come last and only once, because it
// moves the mix out of the band.
class Band {
public:
    // A step is a quarter of a beat, so it lasts 60 / 4 / tempo = 15 / tempo seconds. At tempo 128
    // that is about 5168 samples.
    Band(float tempo, float shift) : m_step(float(SAMPLE_RATE) * 15 / tempo), m_shift(shift) {}

    void Play(const InstrumentLine& line, std::size_t bar) {
        // A crash opens every eighth bar, starting with the first, if the part played there has
        // drums.
        if (line.instrument == "drums" && bar % 8 == 0) AddCrash(std::size_t(m_step * float(bar * STEPS_PER_BAR)));
        for (int i = 0; i < STEPS_PER_BAR; ++i) {
            const char sign = line.steps[std::size_t(i)];
            // Computed from the start of the song rather than by adding up rounded steps, so that
            // rounding errors don't accumulate.
            const auto at = std::size_t(m_step * float(bar * STEPS_PER_BAR + std::size_t(i)));
            // A "-" is silent here because the note before it has already counted it in its
            // length.
            if (sign == '.' || sign == '-') continue;
            // Notes on the beat are louder, and a little noise varies them: about 0.94 to 1.06 on
            // the beat, 0.78 to 0.90 elsewhere.
            const float accent = (i % 4 == 0 ? 1 : 0.84f) + 0.06f * m_noise.Next();
            if (line.instrument == "drums") {
                AddDrum(sign, at, accent, i % 4 == 2);
                continue;
            }
            // Counts the note and the holds after it: "a--." gives 3 steps. The count stops at the
            // end of the bar, so a note cannot be held into the next one.
            int steps = 1;
            while (i + steps < STEPS_PER_BAR && line.steps[std::size_t(i + steps)] == '-') ++steps;
            const float seconds = m_step * float(steps) / float(SAMPLE_RATE);
            if (line.instrument == "bass") AddBass(Pitch(sign, -24), at, seconds, accent);
            if (line.instrument == "lead") AddLead(Pitch(sign, 0), at, seconds, accent);
            if (line.instrument == "chords") AddGuitars(Pitch(sign, -24), at, seconds, accent);
            // The first two steps of each beat are on the left, the other two on the right. The
            // length is not passed on, so holds don't change a picked note.
            if (line.instrument == "picking") AddPickedNote(Pitch(sign, -12), at, accent, i % 4 < 2 ? -0.35f : 0.35f);
        }
    }
    // The noise of an audience: groups of voices with independent volumes. In a loop, the end crossfades into the
    // beginning. Otherwise, the audience cheers soon after the beginning.
    void AddCrowd(std::size_t bars, float volume, bool isLoop) {
        constexpr float FADE = 2;
        const float fadeIn = isLoop ? FADE : 0.4f;
        const float seconds = m_step * float(bars * STEPS_PER_BAR) / float(SAMPLE_RATE);
        for (int group = 0; group < 8; ++group) {
            // The groups climb from 330 Hz to about 1485 Hz, alternating between right and left.
            const float hertz = 330 * std::exp2(float(group) * 0.31f), side = group % 2 ? -0.7f : 0.7f;
            const float swell = (1.3f + 0.37f * float(group)) * TWO_PI, sway = (0.21f + 0.05f * float(group)) * TWO_PI;
            Filter lowFilter, lowerFilter;
            // The sound runs FADE seconds past the last bar. In a loop, Finish() adds this tail to
            // the beginning, where the same sound is fading in.
            Add(m_mix, 0, seconds + FADE, {volume * 0.13f, side, 0.3f}, [&](float t) {
                const float lowNoise = lowFilter.LowPass(m_noise.Next(), hertz * 1.25f, 0.5f);
                // Subtracting the lower frequencies leaves a band around `hertz`; for the first
                // group roughly 231 to 412 Hz.
                const float voices = lowNoise - lowerFilter.LowPass(lowNoise, hertz * 0.7f);
                // The slow sine also shifts the phase of the faster one, so the swells come at
                // uneven intervals. The result stays between 0.15 and 1.05, so a group never falls
                // silent by itself.
                const float loudness =
                    0.6f + 0.25f * std::sin(swell * t + 2 * std::sin(sway * t)) + 0.2f * std::sin(sway * t);
                // Square roots keep the combined power even while the two ends of a loop overlap,
                // as their noise is unrelated.
                return voices * loudness *
                       std::sqrt(std::clamp(std::min(t / fadeIn, (seconds + FADE - t) / FADE), 0.f, 1.f));
            });
        }
    }
    Sound Finish(std::size_t bars, bool isLoop) {  // a loop's sound beyond the end is added to the beginning
        // Ducking must come before the mixing, while bass and guitars are still separate from the
        // drums.
        DuckBacking();
        m_mix.Mix(m_backing);
        // The direct sound is already in m_mix, so only the echo is kept here.
        m_hall.AddEcho(0, 1.1f);
        m_mix.Mix(m_hall);
        // Counts floats, not frames: two channels for each step in time.
        const std::size_t length = std::size_t(m_step * float(bars * STEPS_PER_BAR)) * 2;
        std::vector<float>& samples = m_mix.samples;
        // Pads a song that falls silent early, so that a loop keeps its full number of bars.
        samples.resize(std::max(samples.size(), length));
        if (isLoop) {
            // The modulo also wraps a tail that is longer than the loop itself. `length` is even,
            // so left stays left and right stays right.
            for (std::size_t i = length; i < samples.size(); ++i) samples[i % length] += samples[i];
            samples.resize(length);
        }
        // Comes after the folding, so that the added tail is clipped together with the beginning.
        // The peak becomes about 2 and then tanh(2), about 0.96.
        m_mix.SoftClip(6);
        return std::move(m_mix);
    }

private:
    // The scale counts semitones above A, and 'a' without transposition is 440 Hz. For example,
    // 'C' with -24 gives 3 + 12 - 24 = -9 semitones, about 262 Hz. ReadPart has already rejected
    // other letters.
    float Pitch(char sign, int transposition) const {  // returns hertz
        static constexpr int scale[] = {0, 2, 3, 5, 7, 8, 10};
        const bool isHigh = sign >= 'A' && sign <= 'G';
        const int semitones = scale[(isHigh ? sign - 'A' : sign - 'a') % 7] + (isHigh ? 12 : 0) + transposition;
        return 440 * std::exp2((float(semitones) + m_shift) / 12);
    }
    struct Place {                   // an instrument's place in the mix
        float volume = 1, side = 0;  // `side`: -1 left, 1 right
        float hall = 0;              // share that is sent to the hall's echo
    };
    // Adds a sound that lasts `seconds`. `wave(t)` returns its value `t` seconds after its start.
    template <class F>
    void Add(Sound& to, std::size_t from, float seconds, const Place& place, F&& wave) {
        const auto count = std::size_t(seconds * float(SAMPLE_RATE));
        // Both buffers grow to the same end, even if `place.hall` is 0, because the loop below
        // writes to both.
        for (Sound* sound : {&to, &m_hall})
            if (sound->samples.size() < (from + count) * 2) sound->samples.resize((from + count) * 2);
        for (std::size_t i = 0; i < count; ++i) {
            const float time = float(i) / float(SAMPLE_RATE);
            // Fades in within 1/600 second and out within the last 1/100 second, so that no sound
            // starts or ends with a click.
            const float value = wave(time) * place.volume * std::min({1.f, time * 600, (seconds - time) * 100});
            for (const std::size_t channel : {0u, 1u}) {
                // With a side of -0.35, the left channel gets 1.35 of the value and the right one
                // 0.65.
                const float sample = value * (1 + (channel ? place.side : -place.side));
                to.samples[(from + i) * 2 + channel] += sample;
                m_hall.samples[(from + i) * 2 + channel] += sample * place.hall;
            }
        }
    }
    // Rises from -1 to 1 and jumps back at each half turn: 0.25 turns give 0.5, and 0.75 turns
    // give -0.5.
    static float SawWave(float turns) { return 2 * (turns - std::floor(turns + 0.5f)); }
    static float SquareWave(float turns, float duty) { return turns - std::floor(turns) < duty ? 1.f : -1.f; }

    void AddBass(float pitch, std::size_t at, float seconds, float accent) {
        Filter filter;
        Add(m_backing, at, seconds * 0.95f, {.volume = 0.25f * accent}, [&](float t) {
            // The square wave is 0.4% sharp, so the two waves slowly drift against each other and
            // the tone stays alive.
            const float rawWave = SawWave(pitch * t) + 0.5f * SquareWave(pitch * t * 1.004f, 0.5f);
            const float cutoff =
                220 + 1900 * accent * std::exp(-t * 14);  // the filter closes quickly, which sounds plucked
            // The sine bypasses the filter, so the fundamental keeps its strength after the filter
            // has closed.
            return std::tanh(filter.LowPass(rawWave, cutoff, 0.9f) * 1.5f) + 0.35f * std::sin(TWO_PI * pitch * t);
        });
    }
    // Plays the note three times, three steps apart, at 1, 1/3 and 1/5 of the volume. The repeats
    // are panned twice as far out. Each is a pair of slightly detuned voices, one per side.
    void AddLead(float pitch, std::size_t at, float seconds, float accent) {
        for (int echo = 0; echo < 3; ++echo)
            for (const float side : {-0.35f, 0.35f}) {
                Filter filter;
                const Place place{0.13f * accent / float(1 + 2 * echo), echo ? side * 2 : side, 0.35f};
                Add(m_mix, at + std::size_t(m_step * 3 * float(echo)), seconds * 0.92f + 0.05f, place, [&](float t) {
                    // This shifts time, and the slope of the shift is what bends the pitch: up to
                    // 0.45% either way, about 5.6 times per second. It takes a quarter of a second
                    // to reach full strength.
                    const float vibrato =
                        0.0045f / 35 * (1 - std::cos(t * 35)) * std::min(t * 4, 1.f);  // only on long notes
                    const float turns = pitch * (1 + side * 0.004f) * (t + vibrato);
                    // A square wave that is high for 30% of each turn has a mean of 0.3 - 0.7 =
                    // -0.4, which the constant cancels.
                    const float rawWave = SquareWave(turns, 0.3f) + 0.4f + 0.7f * SawWave(turns);
                    return filter.LowPass(rawWave, 1500 + 4200 * std::exp(-t * 7), 0.8f) *
                           (0.35f + 0.65f * std::exp(-t * 2.5f));
                });
            }
    }
    // Root, fifth and octave with distortion, played by two guitars, left and right.
    void AddGuitars(float pitch, std::size_t at, float seconds, float accent) {
        const float decay = seconds < 0.2f ? 0.975f : 0.9975f;  // short notes are damped
        for (const float side : {-0.75f, 0.75f}) {
            // Each string draws fresh noise, so left and right differ even where their pitches are
            // equal. 1.4983 is seven semitones.
            String root(pitch * (1 + side * 0.002f), m_noise), fifth(pitch * 1.4983f, m_noise),
                octave(pitch * 2, m_noise);
            Filter speakerFilter, bodyFilter;
            // The right guitar enters 350 samples, about 8 ms, after the left one, which makes the
            // pair sound wide.
            Add(m_backing, at + std::size_t(side > 0 ? 350 : 0), seconds * 0.97f, {0.28f * accent, side, 0.12f},
                [&](float) {
                    // The strings are added before the distortion, so that they distort each other
                    // like a chord through one amplifier.
                    const float strings = root.Next(decay) + 0.8f * fifth.Next(decay) + 0.6f * octave.Next(decay);
                    const float distortion = std::tanh(strings * 5);
                    return speakerFilter.LowPass(distortion - 0.8f * bodyFilter.LowPass(distortion, 110), 3600, 0.9f);
                });
        }
    }
    // A clean guitar, whose notes ring on beneath the next ones.
    void AddPickedNote(float pitch, std::size_t at, float accent, float side) {
        // The length is fixed at 1.6 seconds, whatever follows in the line.
        String string(pitch, m_noise);
        Add(m_mix, at, 1.6f, {1.5f * accent, side, 0.3f},
            [&](float t) { return string.Next(0.998f) * std::exp(-t * 2); });
    }
    void AddDrum(char sign, std::size_t at, float accent, bool isOffbeat) {
        if (sign == 'x') {
            // DuckBacking() later lowers the backing from here.
            m_kickStarts.push_back(at);
            float turns = 0;
            Add(m_mix, at, 0.3f, {.volume = 0.62f * accent}, [&](float t) {
                // The pitch drops from 200 Hz towards 50 Hz. Turns are summed sample by sample
                // because multiplying a changing pitch by the time would give a wrong phase.
                turns += (50 + 150 * std::exp(-t * 38)) / float(SAMPLE_RATE);
                const float click = m_noise.Next() * std::exp(-t * 420) * 0.7f;
                return std::tanh(1.8f * std::sin(turns * TWO_PI) * std::exp(-t * 10)) + click;
            });
        }
        // The hat in the middle of a beat rings longer, like an open one.
        if (sign == 'h') AddCymbal(at, isOffbeat ? 0.24f : 0.09f, isOffbeat ? 16 : 60, {0.2f * accent, 0.35f, 0.05f});
        if (sign == 's') {
            Filter lowFilter;
            Add(m_mix, at, 0.32f, {0.5f * accent, -0.08f, 0.4f}, [&](float t) {
                const float noise = m_noise.Next(), rattle = noise - lowFilter.LowPass(noise, 1300);
                const float drumSkin = std::sin(TWO_PI * 186 * t) + 0.6f * std::sin(TWO_PI * 331 * t);
                return std::tanh(rattle * (std::exp(-t * 16) + 0.5f * std::exp(-t * 90)) +
                                 0.9f * drumSkin * std::exp(-t * 26));
            });
        }
    }
    // Six dissonant square waves and noise, of which only the highest frequencies remain.
    void AddCymbal(std::size_t at, float seconds, float decay, const Place& place) {
        Filter lowFilter, lowerFilter;
        Add(m_mix, at, seconds, place, [&](float t) {
            float sum = m_noise.Next();
            for (const float hertz : {2050.f, 3040.f, 3693.f, 5224.f, 5403.f, 8004.f})
                sum += 0.4f * SquareWave(hertz * t, 0.5f);
            // Removing the low frequencies here and again in the next line gives a steeper cut
            // than a single pass.
            sum -= lowFilter.LowPass(sum, 6500);
            return (sum - lowerFilter.LowPass(sum, 6500)) * std::exp(-t * decay);
        });
    }
    void AddCrash(std::size_t at) { AddCymbal(at, 1.9f, 2.6f, {0.16f, -0.4f, 0.3f}); }
    // Lowers bass and guitars briefly after each kick.
    void DuckBacking() {
        for (std::size_t i = 0; i < m_kickStarts.size(); ++i) {
            // Ducking ends at the next kick, after a third of a second, or with the backing.
            // Without the first limit, close kicks would lower the same samples twice.
            const std::size_t end = std::min({i + 1 < m_kickStarts.size() ? m_kickStarts[i + 1] : m_backing.Length(),
                                              m_kickStarts[i] + std::size_t(SAMPLE_RATE) / 3, m_backing.Length()});
            for (std::size_t at = m_kickStarts[i]; at < end; ++at) {
                // The volume drops to 0.45 at the kick, is back at about 0.85 after 0.1 seconds,
                // and at 0.99 after a third of a second, so the end makes no audible jump. Echo
                // already sent to m_hall is not lowered.
                const float factor = 1 - 0.55f * std::exp(-float(at - m_kickStarts[i]) / float(SAMPLE_RATE) * 13);
                m_backing.samples[at * 2] *= factor;
                m_backing.samples[at * 2 + 1] *= factor;
            }
        }
    }

    float m_step, m_shift;  // length of a step in samples; transposition of the song in semitones
    // m_hall collects what is sent to the echo. m_mix must stay first, because the others are
    // copied from it.
    Sound m_mix{SAMPLE_RATE, 2, {}}, m_backing = m_mix, m_hall = m_mix;
    std::vector<std::size_t> m_kickStarts;
    // All sounds draw from this one sequence, so an added note changes the noise in those rendered
    // after it.
    Noise m_noise;
};
}  // namespace

static std::vector<InstrumentLine> ReadPart(Notation& line) {
    static const std::set<std::string> instruments = {"bass", "drums", "lead", "chords", "picking"};
    std::vector<InstrumentLine> part;
    while (line.Peek()) {
        part.push_back({line.ReadName(), ""});
        part.back().steps = line.ReadText();
        if (!instruments.contains(part.back().instrument)) throw ParseError{"there is no " + part.back().instrument};
        if (part.back().steps.size() != STEPS_PER_BAR) throw ParseError{part.back().instrument + " needs 16 steps"};
        // Band::Pitch relies on this check to find each note in its scale.
        const char* signs = part.back().instrument == "drums" ? ".-xhs" : ".-abcdefgABCDEFG";
        if (const std::size_t unknown = part.back().steps.find_first_not_of(signs); unknown != std::string::npos)
            throw ParseError{part.back().instrument + " cannot play " + part.back().steps[unknown]};
    }
    return part;
}

Sound PlaySong(const Path& file, std::string_view text) {
    SongHead head;
    std::map<std::string, std::vector<InstrumentLine>> parts;
    for (const NotationLine& source : ReadLines(text)) {
        Notation line(source.text);
        try {
            if (!source.hasOnlyFields) {
                const std::string name = line.ReadName();
                // A later line with the same name replaces the part.
                parts[name] = ReadPart(line);
                continue;
            }
            while (line.Peek()) {
                const std::string name = line.ReadName();
                const Variable field = VariableOf(head).Find(name);
                if (!field) throw ParseError{"a song has no " + name};
                line.Expect('=');
                line.Read(field, {});
            }
        } catch (const ParseError& error) {
            // Adds the file and line number, which the parser doesn't know.
            throw SourceError(file, source.number, error.what());
        }
    }
    // Created after all lines are read, because tempo and shift must be known before the first
    // note.
    Band band(head.tempo, head.shift);
    for (std::size_t bar = 0; bar < head.order.size(); ++bar) {
        const auto part = parts.find(head.order[bar]);
        if (part == parts.end()) throw SourceError(file, "there is no part " + head.order[bar]);
        for (const InstrumentLine& line : part->second) band.Play(line, bar);
    }
    // The audience comes after the notes, so that turning it on leaves their noise as it was.
    if (head.crowd > 0) band.AddCrowd(head.order.size(), head.crowd, head.loop);
    Sound sound = band.Finish(head.order.size(), head.loop);
    // Mixing and clipping have changed the level, so the gain is applied last: -10 dB is a peak of
    // about 0.32.
    sound.SetPeak(head.gain);
    return sound;
}

}  // namespace Content
