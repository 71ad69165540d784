#include "tools/builder/synth.h"

#include "core/text.h"

namespace Content {

Sound PlaySynth(const Path& file, std::string_view text) {
    Sound whole;
    float loop = 0, gain = -3, drive = 0;
    int number = 0;
    for (const std::string& raw : Split(text, "\n")) {
        ++number;
        const std::string line = Trim(raw.substr(0, raw.find("//")));
        if (line.empty()) continue;
        const std::size_t sign = line.find('=');
        if (sign != line.npos && line.find(' ') == line.npos) {
            const auto value = Parse<float>(line.substr(sign + 1));
            float* to = line.starts_with("loop=")    ? &loop
                        : line.starts_with("gain=")  ? &gain
                        : line.starts_with("drive=") ? &drive
                                                     : nullptr;
            if (!value || !to) throw SourceError(file, number, "means nothing here: " + line);
            *to = *value;
            continue;
        }
        std::vector<std::string> effects;
        for (const std::string& word : Split(line, " "))
            if (!word.empty()) effects.push_back(word);
        // sox's noise is the same each time: without another piece of it for each line, blows in a row are copies.
        if (effects.size() > 2 && effects[0] == "synth" && effects[2].ends_with("noise"))
            if (const auto seconds = Parse<float>(effects[1])) {
                const float skipped = 0.1f * float(number);
                effects[1] = Format("{0}", *seconds + skipped);
                effects.insert(effects.begin() + 3, {"trim", Format("{0}", skipped)});
            }
        try {
            Sound layer = RunSox({}, effects);
            layer.Soften();
            whole.Mix(layer);
        } catch (const std::runtime_error& problem) {
            throw SourceError(file, number, problem.what());
        }
    }
    if (whole.samples.empty()) throw SourceError(file, "makes no sound");
    if (drive > 0) whole.Drive(drive);
    if (loop > 0) whole.CloseLoop(loop);
    whole.SetPeak(gain);
    return whole;
}

}  // namespace Content
