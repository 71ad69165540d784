#include "core/text.h"
#include "tools/builder/disk.h"
#include "tools/builder/synth.h"
#include "tools/builder/texts.h"

namespace Content {

namespace {
struct Speaker {
    std::vector<std::string> command;  // the text comes last; gives a wave file
    std::vector<std::string> effects;  // of sox
};
}  // namespace

static const std::map<std::string, Speaker>& Speakers() {
    // The stadium's speaker: excited, and as dense as a shout. A speech recogniser tells his 35 lines apart among 600
    // common words; an echo costs it the numbers.
    const std::vector<std::string> shout = Split(
        "flite -voice awb --setf duration_stretch=1.08 --setf int_f0_target_mean=155 "
        "--setf int_f0_target_stddev=45 -o /dev/stdout -t",
        " ");
    const std::vector<std::string> dense =
        Split("compand 0.005,0.15 -70,-70,-30,-14,0,-3 bass 3 treble 2 gain -l 3", " ");
    const auto talk = [](const char* voice, const char* pitch, const char* speed) {
        return std::vector<std::string>{"espeak-ng", "-v", voice, "-p", pitch, "-s", speed, "--stdout", "--"};
    };
    // Riders speak amid the blows: louder by 7 dB, with a limit for the peaks.
    const auto bright = [](const char* treble) {
        return std::vector<std::string>{"treble", treble, "gain", "-l", "7"};
    };
    static const std::map<std::string, Speaker> all = {
        {"speaker", {shout, dense}},
        {"rider", {talk("en-us+m3", "55", "165"), bright("3")}},
        {"other", {talk("en-gb+m5", "45", "160"), bright("2")}},
        {"super", {talk("en-us+m3", "55", "165"), bright("3")}},  // the rider with a voice an octave below, see Say
        {"othersuper", {talk("en-gb+m5", "45", "160"), bright("2")}},
    };
    return all;
}

static Sound Say(const std::string& name, const std::string& text) {
    const Speaker& speaker = Speakers().at(name);
    std::vector<std::string> command = speaker.command;
    command.push_back(text);
    Sound sound = ReadWave(RunTool(command));
    sound.Trim();
    if (name.ends_with("super")) sound.Mix(RunSox(sound, {"pitch", "-1200"}));
    sound.SetPeak(-3);
    sound = RunSox(sound, speaker.effects);
    sound.Trim();
    sound.Soften();
    sound.SetPeak(-3);
    return sound;
}

Resources Speak(const Path& file, Cache& cache) {
    const std::vector<CsvRow> rows = ReadRows(file);
    std::vector<Resources> made(rows.size());
    ForEach(rows.size(), [&](std::size_t i) {
        const CsvRow& row = rows[i];
        if (i == 0) return;  // heads the columns
        if (row.size() != 3) throw SourceError(file, "needs name, speaker and text: " + WriteCsv({row}));
        if (!Speakers().contains(row[1])) throw SourceError(file, "nobody is called " + row[1]);
        made[i] = cache.Get("voice 6", {AsBytes(row[1]), AsBytes(row[2])}, [&] {
            return Resources{{"", "sound", MakeFrom(file, [&] { return Say(row[1], row[2]).Encode(); })}};
        });
        made[i][0].name = "Sounds/" + row[0];
    });
    Resources all;
    for (Resources& one : made) std::move(one.begin(), one.end(), std::back_inserter(all));
    return all;
}

}  // namespace Content
