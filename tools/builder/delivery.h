// How bundles reach the players: assets/delivery.json.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "tools/builder/problem.h"

namespace Content {

struct Delivery {
    std::vector<std::string> ship;                         // lie beside the program; "*": all but those to fetch
    std::vector<std::string> fetch;                        // come from the server
    std::vector<std::string> skip;                         // of these, never to be used from there
    std::map<std::string, bool> preload;                   // right after the start; true: with script data
    std::map<std::string, std::vector<std::string>> uses;  // whose resources a bundle refers to
};
bool Ships(const Delivery& delivery, const std::string& bundle);
Delivery ReadDelivery(const Path& file);  // an absent file: nothing ships

}  // namespace Content
