#include <algorithm>
#include <cmath>

#include "core/text.h"
#include "tools/builder/disk.h"
#include "tools/builder/synth.h"
#include "tools/builder/texts.h"

namespace Content {

namespace {
struct Speaker {
    std::vector<std::string> command;  // followed by the text; outputs a wave file
    std::vector<std::string> effects;  // sox effects
    float loudness = -18;              // dB; see SetLoudness
};
}  // namespace

static const std::map<std::string, Speaker>& Speakers() {
    const auto fliteCommand = [](const char* voice, const char* stretch, const char* pitch, const char* pitchRange) {
        return Split(Format("flite -voice {0} --setf duration_stretch={1} --setf int_f0_target_mean={2} "
                            "--setf int_f0_target_stddev={3} -o /dev/stdout -t",
                            voice, stretch, pitch, pitchRange),
                     " ");
    };
    // All of them speak up: a loud voice is strongest near 1 kHz, which a phone's loudspeaker plays well, too.
    // The stadium announcer: excited, and compressed like a shout. An echo would make the words hard to understand.
    const std::vector<std::string> shoutEffects =
        Split("highpass 220 equalizer 1300 2.5o 12 compand 0.005,0.15 -70,-70,-30,-14,0,-3 gain -l 3", " ");
    // The riders: one is small and hasty, the other big.
    const std::vector<std::string> hastyEffects = Split("speed 1.1 highpass 200 equalizer 1300 2.5o 10 gain -l 3", " "),
                                   deepEffects = Split("speed 0.88 highpass 200 equalizer 1500 2.5o 11 gain -l 3", " ");
    const std::vector<std::string> riderVoice = fliteCommand("rms", "1.15", "112", "30"),
                                   otherRiderVoice = fliteCommand("slt", "0.98", "165", "40");
    static const std::map<std::string, Speaker> speakers = {
        {"speaker", {fliteCommand("awb", "1.08", "155", "45"), shoutEffects, -16.5f}},
        {"rider", {riderVoice, hastyEffects}},
        {"aside", {riderVoice, hastyEffects, -26}},  // for frequent remarks and cries
        {"other", {otherRiderVoice, deepEffects}},
        {"otheraside", {otherRiderVoice, deepEffects, -26}},
        {"super", {riderVoice, hastyEffects}},  // mixed with a voice an octave lower, see RecordVoice
        {"othersuper", {otherRiderVoice, deepEffects}},
    };
    return speakers;
}

// Sets the level above 400 Hz, where most of speech is understood. Otherwise dull words such as "Two" would be quieter
// on a phone than others. Compresses the peaks if necessary.
static void SetLoudness(Sound& sound, float decibels) {
    constexpr float PEAK = -3, MOST_COMPRESSION = 6;  // dB
    sound.SetPeak(PEAK);
    double squareSum = 0;
    for (const float sample : RunSox(sound, {"highpass", "400"}).samples) squareSum += double(sample) * double(sample);
    const float gain = decibels - float(10 * std::log10(squareSum / double(sound.samples.size())));
    if (gain <= 0) return sound.SetPeak(PEAK + gain);
    sound.SetPeak(-0.1f);
    sound = RunSox(sound, {"gain", "-l", Format("{0}", std::min(gain, MOST_COMPRESSION))});
    sound.SetPeak(PEAK);
}

static Sound RecordVoice(const std::string& name, const std::string& text, float pause) {
    const Speaker& speaker = Speakers().at(name);
    std::vector<std::string> command = speaker.command;
    command.push_back(text);
    Sound sound = ReadWave(RunTool(command));
    sound.Trim();
    if (name.ends_with("super")) sound.Mix(RunSox(sound, {"pitch", "-1200"}));
    sound.SetPeak(-3);
    sound = RunSox(sound, speaker.effects);
    sound.Trim();
    sound.FadeEnds();
    SetLoudness(sound, speaker.loudness);
    sound.samples.insert(sound.samples.begin(), std::size_t(pause * float(sound.rate)) * std::size_t(sound.channels),
                         0);
    return sound;
}

Resources RecordVoices(const Path& file, Cache& cache) {
    const std::vector<CsvRow> rows = ReadRows(file);
    std::vector<Resources> results(rows.size());
    CallInParallel(rows.size(), [&](std::size_t i) {
        const CsvRow& row = rows[i];
        if (i == 0) return;  // column names
        const std::string pauseText = row.size() == 4 ? row[3] : "0";
        const std::optional<float> pause = Parse<float>(pauseText);
        if (row.size() < 3 || row.size() > 4 || !pause || *pause < 0)
            throw SourceError(file, "needs name, speaker, text and optionally a pause: " + WriteCsv({row}));
        if (!Speakers().contains(row[1])) throw SourceError(file, "there is no speaker " + row[1]);
        results[i] = cache.Get("voice 10", {AsBytes(row[1]), AsBytes(row[2]), AsBytes(pauseText)}, [&] {
            return Resources{
                {"", "sound", NameFileInErrors(file, [&] { return RecordVoice(row[1], row[2], *pause).Encode(); })}};
        });
        results[i][0].name = "Sounds/" + row[0];
    });
    Resources sounds;
    for (Resources& resources : results) std::move(resources.begin(), resources.end(), std::back_inserter(sounds));
    return sounds;
}

}  // namespace Content
