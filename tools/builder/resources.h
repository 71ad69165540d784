// The built resources, and how to find one by name.
#pragma once
#include <string_view>
#include <vector>

#include "assets/bundle_file.h"

namespace Content {

using Resources = std::vector<BundleResource>;
Resources ReadResources(const BundleFile& bundle);

using SearchPath = std::vector<const Resources*>;  // the first match wins
const BundleResource* FindResource(const SearchPath& path, std::string_view name, std::string_view kind);
std::string FindText(const SearchPath& path, std::string_view name,
                     std::string_view kind);  // empty when it is missing

}  // namespace Content
