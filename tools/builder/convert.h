// From source files to resources.
#pragma once
#include <string>
#include <vector>

#include "tools/builder/cache.h"
#include "tools/builder/palette.h"

namespace Content {

struct Source {
    std::string name;       // of the resource: the path without extension
    std::string extension;  // without the dot; "atlas" is a folder of sprites
    Path file;
};
// All below one folder, by name. Where several folders have a source of one name, the first folder's counts.
std::vector<Source> ListSources(const std::vector<Path>& folders);

struct BuildContext {  // what conversions share
    const Palette& palette;
    Cache& cache;
};
Resources Convert(const Source& source, BuildContext& shop);
// The sources' resources, in their order. All problems are gathered before they are thrown as one.
Resources ConvertAll(const std::vector<Source>& sources, BuildContext& shop);
// Runs the calls 0 to count - 1 on all cores. Throws one SourceError with everything that was wrong.
void ForEach(std::size_t count, const std::function<void(std::size_t)>& call);

}  // namespace Content
