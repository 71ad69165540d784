// assets/delivery.json: which bundles are installed with the game, and which are downloaded.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "tools/builder/problem.h"

namespace Content {

struct Delivery {
    std::vector<std::string> ship;                         // installed with the game; "*": all except those in `fetch`
    std::vector<std::string> fetch;                        // downloaded from the server
    std::vector<std::string> skip;                         // always downloaded, even if a copy is installed
    std::map<std::string, bool> preload;                   // loaded at the start; true: the game adds components to it
    std::map<std::string, std::vector<std::string>> uses;  // the bundles whose resources a bundle uses
};
bool IsShipped(const Delivery& delivery, const std::string& bundle);
Delivery ReadDelivery(const Path& file);  // a missing file means that nothing is installed

}  // namespace Content
