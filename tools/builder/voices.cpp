#include "core/text.h"
#include "tools/builder/disk.h"
#include "tools/builder/synth.h"
#include "tools/builder/texts.h"

namespace Content {

namespace {
struct Speaker {
    const char *voice, *pitch, *speed;
    std::vector<std::string> effects;  // of sox
};
}  // namespace

static const std::map<std::string, Speaker>& Speakers() {
    // As much of a stadium as leaves the words clear: a speech recogniser tells 30 of his 35 lines apart.
    static const std::vector<std::string> stadium = {"pitch",  "-100", "overdrive", "4",   "10",  "echo", "0.8",
                                                     "0.7",    "90",   "0.18",      "190", "0.1", "bass", "2",
                                                     "treble", "3",    "gain",      "-l",  "6"};
    // Riders speak amid the blows: louder by 7 dB, with a limit for the peaks.
    const auto bright = [](const char* treble) {
        return std::vector<std::string>{"treble", treble, "gain", "-l", "7"};
    };
    static const std::map<std::string, Speaker> all = {
        {"speaker", {"en-us", "20", "135", stadium}},
        {"rider", {"en-us+m3", "55", "165", bright("3")}},
        {"other", {"en-gb+m5", "45", "160", bright("2")}},
        {"super", {"en-us+m3", "55", "165", bright("3")}},  // the rider with a voice an octave below, see Say
        {"othersuper", {"en-gb+m5", "45", "160", bright("2")}},
    };
    return all;
}

static Sound Say(const std::string& name, const std::string& text) {
    const Speaker& speaker = Speakers().at(name);
    const Bytes wave =
        RunTool({"espeak-ng", "-v", speaker.voice, "-p", speaker.pitch, "-s", speaker.speed, "--stdout", "--", text});
    Sound sound = ReadWave(wave);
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
        made[i] = cache.Get("voice 5", {AsBytes(row[1]), AsBytes(row[2])}, [&] {
            return Resources{{"", "sound", MakeFrom(file, [&] { return Say(row[1], row[2]).Encode(); })}};
        });
        made[i][0].name = "Sounds/" + row[0];
    });
    Resources all;
    for (Resources& one : made) std::move(one.begin(), one.end(), std::back_inserter(all));
    return all;
}

}  // namespace Content
