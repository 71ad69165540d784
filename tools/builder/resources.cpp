/*
 * Loads a bundle's entries into memory and finds them by name and kind, searching the bundles of a
 * path in order.
 */
#include "tools/builder/resources.h"

namespace Content {

Resources ReadResources(const BundleFile& bundle) {
    Resources resources;
    for (const BundleEntry& resource : bundle.Manifest().resources)
        resources.push_back({resource.name, resource.kind, bundle.Read(resource)});
    return resources;
}

// The result points into the bundle's vector, so it is valid only while that vector lives and is
// not changed.
const BundleResource* FindResource(const SearchPath& path, std::string_view name, std::string_view kind) {
    for (const Resources* bundle : path)
        for (const BundleResource& resource : *bundle)
            if (resource.kind == kind && resource.name == name) return &resource;
    return nullptr;
}

std::string FindText(const SearchPath& path, std::string_view name, std::string_view kind) {
    const BundleResource* found = FindResource(path, name, kind);
    return found ? ToText(found->content) : std::string();
}

}  // namespace Content
