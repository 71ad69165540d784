// Converts source files to resources.
#pragma once
#include <string>
#include <vector>

#include "tools/builder/cache.h"
#include "tools/builder/palette.h"

namespace Content {

struct Source {
    std::string name;       // the resource's name: the path without extension
    std::string extension;  // without the dot; "atlas" is a folder of sprites
    Path file;
};
// All sources in these folders, sorted by name. If several folders contain the same file name, the first folder wins.
std::vector<Source> ListSources(const std::vector<Path>& folders);

struct BuildContext {  // shared by all conversions
    const Palette& palette;
    Cache& cache;
};
Resources Convert(const Source& source, BuildContext& context);
// Returns the resources in the order of the sources. Throws one SourceError with the messages of all std::exceptions.
Resources ConvertAll(const std::vector<Source>& sources, BuildContext& context);
// Calls `call` with 0 to count - 1 on all cores. Throws one SourceError with the messages of all std::exceptions.
void CallInParallel(std::size_t count, const std::function<void(std::size_t)>& call);

}  // namespace Content
