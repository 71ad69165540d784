#include <cmath>
#include <glm/gtc/constants.hpp>

#include "tools/builder/synth.h"
#include "world/notation.h"

namespace Content {

static constexpr int kSteps = 16;
static constexpr float kGain = -10;  // 7 below the effects

namespace {
struct SongHead {
    float tempo = 128, shift = 0, gain = kGain;
    std::vector<std::string> order;
    FIELDS(tempo, shift, gain, order)
};
struct Line {
    std::string instrument, steps;
};

// A cheap noise whose values never change, so that songs stay the same.
class Noise {
public:
    float Next() {
        m_state = m_state * 1664525u + 1013904223u;
        return float(std::int32_t(m_state)) / 2147483648.f;
    }

private:
    std::uint32_t m_state = 1;
};

class Band {
public:
    Band(float tempo, float shift) : m_step(float(kRate) * 15 / tempo), m_shift(shift) {}

    void Play(const Line& line, std::size_t bar) {
        for (int i = 0; i < kSteps; ++i) {
            const char sign = line.steps[std::size_t(i)];
            const auto at = std::size_t(m_step * float(bar * kSteps + std::size_t(i)));
            if (sign == '.' || sign == '-') continue;
            if (line.instrument == "drums") {
                Drum(sign, at);
                continue;
            }
            int held = 1;
            while (i + held < kSteps && line.steps[std::size_t(i + held)] == '-') ++held;
            const float seconds = m_step * float(held) / float(kRate);
            if (line.instrument == "bass") Bass(Pitch(sign, -24), at, seconds);
            if (line.instrument == "lead") Lead(Pitch(sign, 0), at, seconds);
            if (line.instrument == "chords") Chord(sign, at, seconds);
        }
    }
    Sound Finish(std::size_t bars) {  // what rings beyond the end belongs to the beginning: the song loops
        const std::size_t length = std::size_t(m_step * float(bars * kSteps)) * 2;
        std::vector<float>& all = m_sound.samples;
        all.resize(std::max(all.size(), length));
        for (std::size_t i = length; i < all.size(); ++i) all[i % length] += all[i];
        all.resize(length);
        return std::move(m_sound);
    }

private:
    static constexpr int kRate = 44100;

    float Pitch(char sign, int octave) const {  // in hertz
        static constexpr int scale[] = {0, 2, 3, 5, 7, 8, 10};
        const bool isHigh = sign >= 'A' && sign <= 'G';
        const int semitones = scale[(isHigh ? sign - 'A' : sign - 'a') % 7] + (isHigh ? 12 : 0) + octave;
        return 440 * std::exp2((float(semitones) + m_shift) / 12);
    }
    // Adds `seconds` of what `at(time)` gives, more to one side or the other.
    template <class F>
    void Add(std::size_t from, float seconds, float volume, float side, F&& at) {
        const auto count = std::size_t(seconds * kRate);
        if (m_sound.samples.size() < (from + count) * 2) m_sound.samples.resize((from + count) * 2);
        for (std::size_t i = 0; i < count; ++i) {
            const float time = float(i) / kRate;
            const float edge = std::min({1.f, time * 300, (seconds - time) * 100});
            const float value = at(time) * volume * edge;
            m_sound.samples[(from + i) * 2] += value * (1 - side);
            m_sound.samples[(from + i) * 2 + 1] += value * (1 + side);
        }
    }
    static float Saw(float turns) { return 2 * (turns - std::floor(turns + 0.5f)); }
    static float Square(float turns, float share) { return turns - std::floor(turns) < share ? 1.f : -1.f; }

    void Bass(float pitch, std::size_t at, float seconds) {
        float low = 0;
        Add(at, seconds * 0.95f, 0.5f, 0, [&](float t) {
            const float raw = Saw(pitch * t) + 0.6f * Square(pitch * t * 1.005f, 0.5f);
            const float open = 0.06f + 0.22f * std::exp(-t * 9);  // the filter closes: a pluck
            low += open * (raw - low);
            return std::tanh(low * 1.6f);
        });
    }
    void Lead(float pitch, std::size_t at, float seconds) {
        float low = 0;
        for (int echo = 0; echo < 3; ++echo)
            Add(at + std::size_t(m_step * 3 * float(echo)), seconds * 0.9f + 0.05f, 0.16f / float(1 + 2 * echo),
                echo % 2 ? -0.5f : 0.3f, [&](float t) {
                    const float bent = t + 0.004f / 35 * (1 - std::cos(t * 35));  // the pitch sways by 0.4 %
                    low += 0.35f * (Square(pitch * bent, 0.3f) - low);
                    return low * std::exp(-t * 2.5f);
                });
    }
    void Chord(char sign, std::size_t at, float seconds) {
        const char first = sign < 'a' ? 'A' : 'a';
        const char third = char(first + (sign - first + 2) % 7), fifth = char(first + (sign - first + 4) % 7);
        float side = -0.6f;
        for (const char tone : {sign, third, fifth}) {
            const float pitch = Pitch(tone, -12);
            Add(at, seconds * 0.95f, 0.13f, side,
                [&](float t) { return (Saw(pitch * t) + Saw(pitch * 1.007f * t)) * 0.5f * std::exp(-t * 4); });
            side += 0.6f;
        }
    }
    void Drum(char sign, std::size_t at) {
        if (sign == 'x') {
            float turns = 0;
            Add(at, 0.28f, 0.95f, 0, [&](float t) {
                turns += (48 + 130 * std::exp(-t * 40)) / kRate;
                return std::sin(turns * glm::two_pi<float>()) * std::exp(-t * 11);
            });
        }
        float before = 0;
        if (sign == 'h')
            Add(at, 0.06f, 0.16f, 0.35f, [&](float t) {
                const float noise = m_noise.Next();
                return (noise - std::exchange(before, noise)) * std::exp(-t * 70);
            });
        if (sign == 's')
            Add(at, 0.2f, 0.45f, -0.1f, [&](float t) {
                return (m_noise.Next() * std::exp(-t * 20) + 0.7f * std::sin(t * 1250) * std::exp(-t * 28));
            });
    }

    float m_step, m_shift;  // samples, semitones
    Sound m_sound{kRate, 2, {}};
    Noise m_noise;
};
}  // namespace

static std::vector<Line> ReadPart(Notation& line) {
    static const std::set<std::string> instruments = {"bass", "drums", "lead", "chords"};
    std::vector<Line> part;
    while (line.Peek()) {
        part.push_back({line.Name(), ""});
        part.back().steps = line.Text();
        if (!instruments.contains(part.back().instrument)) throw Mistake{"there is no " + part.back().instrument};
        if (part.back().steps.size() != kSteps) throw Mistake{part.back().instrument + " needs 16 steps"};
        const char* signs = part.back().instrument == "drums" ? ".-xhs" : ".-abcdefgABCDEFG";
        if (const std::size_t wrong = part.back().steps.find_first_not_of(signs); wrong != std::string::npos)
            throw Mistake{part.back().instrument + " cannot play " + part.back().steps[wrong]};
    }
    return part;
}

Sound PlaySong(const Path& file, std::string_view text) {
    SongHead head;
    std::map<std::string, std::vector<Line>> parts;
    for (const NotationLine& written : ReadLines(text)) {
        Notation line(written.text);
        try {
            if (!written.isFields) {
                const std::string name = line.Name();
                parts[name] = ReadPart(line);
                continue;
            }
            while (line.Peek()) {
                const std::string name = line.Name();
                const Variable field = VariableOf(head).Find(name);
                if (!field) throw Mistake{"a song has no " + name};
                line.Need('=');
                line.Read(field, {});
            }
        } catch (const Mistake& mistake) {
            throw SourceError(file, written.number, mistake.text);
        }
    }
    Band band(head.tempo, head.shift);
    for (std::size_t bar = 0; bar < head.order.size(); ++bar) {
        const auto part = parts.find(head.order[bar]);
        if (part == parts.end()) throw SourceError(file, "there is no part " + head.order[bar]);
        for (const Line& line : part->second) band.Play(line, bar);
    }
    Sound sound = band.Finish(head.order.size());
    sound.SetPeak(head.gain);
    return sound;
}

}  // namespace Content
