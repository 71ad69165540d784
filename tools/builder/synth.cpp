/*
 * Turns lines of text into one sound. Each line of effects becomes a layer: sox renders it, a
 * detuned copy may be added, its decay is shaped and its ends are faded. The layers are then mixed
 * from a common start. Settings are collected in the same pass and applied to the finished mix,
 * except that `loop` also decides whether a layer gets its detuned copy, so it has to stand above
 * the layers.
 */
#include "tools/builder/synth.h"

#include <algorithm>
#include <cmath>

#include "core/text.h"

namespace Content {

// Lets sounds with the effect "fade t 0 0.3 ..." decay exponentially, like a hit. The effect itself is linear.
static void AddDecay(Sound& layer, const std::vector<std::string>& effects) {
    const auto fade = std::ranges::find(effects, "fade");
    // If there is no "fade", the distance is 0, which ends the function here as well.
    if (effects.end() - fade < 4 || fade[1] != "t" || fade[2] != "0") return;
    // Counting from the first sample that isn't zero keeps a delayed hit from losing volume before
    // it starts.
    const auto soundStart = std::ranges::find_if(layer.samples, [](float one) { return one != 0; });
    // The volume falls to exp(-2.8), about 0.06, by the time the fade ends. For 0.3 seconds at
    // 44100 Hz that takes 13230 steps.
    const float decay = std::exp(-2.8f / (Parse<float>(fade[3]).value_or(1) * float(layer.rate)));
    float volume = 1;
    for (auto sample = soundStart; sample != layer.samples.end(); ++sample) *sample *= volume *= decay;
}

// Returns the effects for a detuned, quieter copy of a tone, as a pure tone alone sounds artificial. Empty for noise.
static std::vector<std::string> DetunedEffects(std::vector<std::string> effects) {
    // The position of a letter is its distance from C in semitones; the spaces stand for the notes
    // between.
    static const std::string s_notes = "C D EF G A B";
    if (effects.size() < 4 || effects[0] != "synth") return {};
    std::string detunedPitches;
    for (const std::string& pitch : Split(effects[3], "-")) {  // a sweep has two pitches
        std::optional<float> hertz = Parse<float>(pitch);
        const std::size_t note = pitch.size() == 2 ? s_notes.find(pitch[0]) : s_notes.npos;
        // "C5" gives (0 - 9) / 12 + 1 = 0.25 octaves above 440 Hz, about 523 Hz.
        if (note != s_notes.npos) hertz = 440 * std::exp2((float(note) - 9) / 12 + float(pitch[1] - '4'));
        // Noise ends here too, as the word after its type is no pitch.
        if (!hertz) return {};
        detunedPitches += (detunedPitches.empty() ? "" : "-") + Format("{0}", *hertz * 1.009f);
    }
    effects[3] = detunedPitches;
    effects.insert(effects.end(), {"vol", "0.35"});
    return effects;
}

// `number` is the line in the file, so moving a line also changes its noise.
static Sound PlayLayer(std::vector<std::string> effects, int number, bool isLoop) {
    // sox always generates the same noise. Each line uses another part of it, so that repeated hits differ.
    if (effects.size() > 2 && effects[0] == "synth" && effects[2].ends_with("noise"))
        if (const auto seconds = Parse<float>(effects[1])) {
            const float offset = 0.1f * float(number);
            effects[1] = Format("{0}", *seconds + offset);
            effects.insert(effects.begin() + 3, {"trim", Format("{0}", offset)});
        }
    Sound layer = RunSox({}, effects);
    if (const std::vector<std::string> detunedEffects = DetunedEffects(effects); !isLoop && !detunedEffects.empty())
        layer.Mix(RunSox({}, detunedEffects));
    // Comes after the mixing, so that the tone and its copy decay together.
    AddDecay(layer, effects);
    layer.FadeEnds();
    return layer;
}

namespace {
struct SynthSettings {
    float loop = 0, gain = -3, drive = 0, hall = 0.2f;
    bool Read(std::string_view name, std::string_view value) {
        const std::pair<std::string_view, float*> fields[] = {
            {"loop", &loop}, {"gain", &gain}, {"drive", &drive}, {"hall", &hall}};
        const auto found = std::ranges::find(fields, name, &std::pair<std::string_view, float*>::first);
        const auto number = Parse<float>(value);
        // An unknown name and a value that isn't a number both fail, and leave the settings
        // unchanged.
        if (found == std::end(fields) || !number) return false;
        *found->second = *number;
        return true;
    }
};
}  // namespace

Sound PlaySynth(const Path& file, std::string_view text) {
    Sound sound;
    SynthSettings settings;
    int number = 0;
    for (const std::string& rawLine : Split(text, "\n")) {
        ++number;
        const std::string line = Trim(rawLine.substr(0, rawLine.find("//")));
        if (line.empty()) continue;
        const std::size_t sign = line.find('=');
        // Effects need spaces between their words, so a line with "=" and no space is a setting.
        if (sign != line.npos && line.find(' ') == line.npos) {
            if (!settings.Read(line.substr(0, sign), line.substr(sign + 1)))
                throw SourceError(file, number, "unknown setting: " + line);
            continue;
        }
        std::vector<std::string> effects = Split(line, " ");
        // Repeated spaces would otherwise reach sox as empty arguments.
        std::erase(effects, "");
        try {
            sound.Mix(PlayLayer(effects, number, settings.loop > 0));
        } catch (const std::runtime_error& problem) {
            throw SourceError(file, number, problem.what());
        }
    }
    if (sound.samples.empty()) throw SourceError(file, "is silent");
    // Clipping comes before the echo, so that the echo itself stays undistorted.
    if (settings.drive > 0) sound.SoftClip(settings.drive);
    if (settings.loop > 0)
        sound.CloseLoop(settings.loop);
    else if (settings.hall > 0)
        sound.AddEcho(1, 0.5f, settings.hall);
    // The steps above change the level, so the peak is set last.
    sound.SetPeak(settings.gain);
    return sound;
}

}  // namespace Content
