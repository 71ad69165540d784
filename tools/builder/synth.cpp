#include "tools/builder/synth.h"

#include "core/text.h"

namespace Content {

Sound PlaySynth(const Path& file, std::string_view text) {
    Sound whole;
    float loop = 0, gain = -3;
    int number = 0;
    for (const std::string& raw : Split(text, "\n")) {
        ++number;
        const std::string line = Trim(raw.substr(0, raw.find("//")));
        if (line.empty()) continue;
        const std::size_t sign = line.find('=');
        if (sign != line.npos && line.find(' ') == line.npos) {
            const auto value = Parse<float>(line.substr(sign + 1));
            float* to = line.starts_with("loop=") ? &loop : line.starts_with("gain=") ? &gain : nullptr;
            if (!value || !to) throw SourceError(file, number, "means nothing here: " + line);
            *to = *value;
            continue;
        }
        std::vector<std::string> effects;
        for (const std::string& word : Split(line, " "))
            if (!word.empty()) effects.push_back(word);
        try {
            Sound layer = RunSox({}, effects);
            layer.Soften();
            whole.Mix(layer);
        } catch (const std::runtime_error& problem) {
            throw SourceError(file, number, problem.what());
        }
    }
    if (whole.samples.empty()) throw SourceError(file, "makes no sound");
    if (loop > 0) whole.CloseLoop(loop);
    whole.SetPeak(gain);
    return whole;
}

}  // namespace Content
