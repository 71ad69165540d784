// What sources become, and how templates, clips and models find each other among them.
#pragma once
#include <string_view>
#include <vector>

#include "assets/bundle_file.h"

namespace Content {

using Resources = std::vector<BundleResource>;
Resources ReadResources(const BundleFile& bundle);

using SearchPath = std::vector<const Resources*>;  // searched in this order
const BundleResource* Find(const SearchPath& shelf, std::string_view name, std::string_view kind);
std::string FindText(const SearchPath& shelf, std::string_view name,
                     std::string_view kind);  // empty when it is missing

}  // namespace Content
