#include "tools/builder/resources.h"

namespace Content {

Resources ReadResources(const BundleFile& bundle) {
    Resources all;
    for (const BundleEntry& one : bundle.Manifest().resources) all.push_back({one.name, one.kind, bundle.Read(one)});
    return all;
}

const BundleResource* Find(const SearchPath& shelf, std::string_view name, std::string_view kind) {
    for (const Resources* bundle : shelf)
        for (const BundleResource& one : *bundle)
            if (one.kind == kind && one.name == name) return &one;
    return nullptr;
}

std::string FindText(const SearchPath& shelf, std::string_view name, std::string_view kind) {
    const BundleResource* found = Find(shelf, name, kind);
    return found ? ToText(found->content) : std::string();
}

}  // namespace Content
