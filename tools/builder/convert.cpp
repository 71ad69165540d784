/*
 * Finds the source files in several folders and converts each according to its extension.
 * ConvertAll spreads the calls of Convert over threads with CallInParallel and joins the results
 * in the order of the sources, so the output doesn't depend on which thread finishes first.
 * Drawings and synthesized sounds go through the cache of the context. Colors are filled in before
 * a drawing's key is made, so a changed palette also changes the key.
 */
#include "tools/builder/convert.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "core/text.h"
#include "io/json.h"
#include "tools/builder/atlas.h"
#include "tools/builder/disk.h"
#include "tools/builder/model.h"
#include "tools/builder/picture.h"
#include "tools/builder/synth.h"

namespace Content {

namespace fs = std::filesystem;

static void AddSourcesBelow(const Path& root, const Path& folder, std::map<std::string, Source>& sources) {
    for (const auto& entry : fs::directory_iterator(folder)) {
        const Path& file = entry.path();
        const std::string extension = file.extension().string();
        // Hidden files are passed over before the check for an extension, which some of them would
        // fail.
        if (file.filename().string()[0] == '.') continue;
        // A folder ending in .atlas is one source as a whole, so its files are not listed.
        if (entry.is_directory() && extension != ".atlas") {
            AddSourcesBelow(root, file, sources);
            continue;
        }
        if (extension.size() < 2) throw SourceError(file, "has no extension, so its kind is unknown");
        // The name is the path below the root without the extension: Prefab/a.model becomes
        // "Prefab/a". For a file directly in the root the relative folder is ".", which
        // lexically_normal removes.
        const std::string name = (fs::relative(file.parent_path(), root) / file.stem()).lexically_normal().string();
        // emplace keeps an existing entry, so the folder listed first wins. The key includes the
        // extension, so a.svg and a.txt can stand side by side.
        sources.emplace(name + extension, Source{name, extension.substr(1), file});
    }
}

std::vector<Source> ListSources(const std::vector<Path>& folders) {
    // The map also sorts the sources, as directory_iterator returns files in no particular order.
    std::map<std::string, Source> sourcesByName;
    for (const Path& folder : folders)
        if (fs::is_directory(folder)) AddSourcesBelow(folder, folder, sourcesByName);
    std::vector<Source> sources;
    for (auto& [key, source] : sourcesByName) sources.push_back(std::move(source));
    return sources;
}

static BundleResource AsResource(const Source& source, std::string kind, std::string_view content) {
    return {source.name, std::move(kind), Bytes(content.begin(), content.end())};
}

// Replaces colours by lists of numbers, as materials need them.
static std::string ColorsAsLists(std::string text) {
    // The search can go on at the same place, because the list that replaces a color contains no
    // quote.
    for (std::size_t at = 0; (at = text.find("\"#", at)) != text.npos;) {
        const std::size_t end = text.find('"', at + 1);
        const std::string digits = text.substr(at + 2, end - at - 2);
        if (!IsColor("#" + digits)) throw DataError("This is not a color: #" + digits);
        std::string list;
        // Runs at least four times, and a missing fourth channel counts as 255. "#ff0000" becomes
        // [1,0,0,1].
        for (std::size_t i = 0; i + 1 < std::max<std::size_t>(digits.size(), 8); i += 2) {
            const int channel = i < digits.size() ? std::stoi(digits.substr(i, 2), nullptr, 16) : 255;
            list += (list.empty() ? "[" : ",") + Format("{0:0.####}", float(channel) / 255);
        }
        text.replace(at, end + 1 - at, list + "]");
    }
    return text;
}

static Resources ConvertPicture(const Source& source, BuildContext& context) {
    const std::string svg = context.palette.ReplaceColorNames(ReadText(source.file), source.file);
    const std::string& style = context.palette.StyleSheet();
    Resources picture = context.cache.Get("svg 1", {AsBytes(svg), AsBytes(style)}, [&] {
        return Resources{{"", "texture", DrawSvg(svg, style)}};
    });
    // The name isn't part of the key, so equal drawings with different names share one result and
    // get their names here.
    picture[0].name = source.name;
    return picture;
}

static Resources ConvertSound(const Source& source, BuildContext& context) {
    const Bytes content = ReadFile(source.file);
    // The extension is part of the key because it decides how the same bytes are read.
    Resources resources = context.cache.Get(source.extension + " 9", {content}, [&] {
        const std::string text = ToText(content);
        const Sound sound = source.extension == "song"    ? PlaySong(source.file, text)
                            : source.extension == "synth" ? PlaySynth(source.file, text)
                                                          : ReadWave(content);
        return Resources{{"", "sound", sound.Encode()}};
    });
    resources[0].name = source.name;
    return resources;
}

Resources Convert(const Source& source, BuildContext& context) {
    const std::string& fileType = source.extension;
    const auto text = [&] { return context.palette.ReplaceColorNames(ReadText(source.file), source.file); };
    const auto lenientText = [&] {  // for files in which "$" may be an ordinary character
        constexpr bool isLenient = true;
        return context.palette.ReplaceColorNames(ReadText(source.file), source.file, isLenient);
    };
    if (fileType == "atlas") return MakeAtlas(source, context);
    if (fileType == "model") return MakeModel(source, text(), context.palette);
    if (fileType == "svg") return ConvertPicture(source, context);
    if (fileType == "synth" || fileType == "song" || fileType == "wav") return ConvertSound(source, context);
    if (fileType == "ogg") return {{source.name, "sound", ReadFile(source.file)}};
    if (fileType == "png" || fileType == "jpg") return {{source.name, "texture", ReadFile(source.file)}};
    if (fileType == "ttf") return {{source.name, "font", ReadFile(source.file)}};
    if (fileType == "txt" || fileType == "csv" || fileType == "json" || fileType == "xml")
        return {AsResource(source, "text", lenientText())};
    if (fileType == "material" || fileType == "mixer") {
        const std::string json = ColorsAsLists(text());
        // The parsed value is not needed. The call is there to make broken JSON fail during the
        // build.
        ReadJson(json);  // reports errors
        return {AsResource(source, fileType, json)};
    }
    if (fileType == "template" || fileType == "scene" || fileType == "clip")
        return {AsResource(source, fileType, text())};
    throw SourceError(source.file, "has an unknown extension");
}

// Calls may overlap, so `call` has to be able to run on several threads at once. A failed call
// doesn't stop the others: all problems are gathered and thrown as one error, in the order of the
// indices.
void CallInParallel(std::size_t count, const std::function<void(std::size_t)>& call) {
    std::atomic<std::size_t> nextIndex = 0;
    // One text per index, so threads never write to the same one and need no lock.
    std::vector<std::string> problems(count);
    const auto runCalls = [&] {
        // The atomic counter gives each index to exactly one thread. A thread that is done early
        // simply takes the next one.
        for (std::size_t i; (i = nextIndex++) < count;) {
            try {
                call(i);
            } catch (const std::exception& problem) {
                problems[i] = problem.what();
            }
        }
    };
    {
        // The jthreads are joined at the end of this block, so all calls have finished before the
        // problems are read.
        std::vector<std::jthread> workers;
        // Counts from 1 because the calling thread works too. If the number of processors is
        // unknown, hardware_concurrency returns 0, no worker starts and the caller does
        // everything.
        for (unsigned i = 1; i < std::min<std::size_t>(std::thread::hardware_concurrency(), count); ++i)
            workers.emplace_back(runCalls);
        runCalls();
    }
    std::string errorText;
    for (const std::string& problem : problems)
        if (!problem.empty()) errorText += (errorText.empty() ? "" : "\n") + problem;
    if (!errorText.empty()) throw SourceError(errorText);
}

Resources ConvertAll(const std::vector<Source>& sources, BuildContext& context) {
    // Has its full size from the start, so each call can fill its own element while others are
    // running.
    std::vector<Resources> results(sources.size());
    CallInParallel(sources.size(), [&](std::size_t i) {
        results[i] = NameFileInErrors(sources[i].file, [&] { return Convert(sources[i], context); });
    });
    Resources resources;
    for (Resources& result : results) std::move(result.begin(), result.end(), std::back_inserter(resources));
    return resources;
}

}  // namespace Content
