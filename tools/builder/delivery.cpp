#include "tools/builder/delivery.h"

#include <nlohmann/json.hpp>

#include "tools/builder/disk.h"

Delivery ReadDelivery(const Path& file) {
    Delivery delivery;
    if (!std::filesystem::exists(file)) return delivery;
    try {
        const auto json = nlohmann::json::parse(ReadText(file));
        for (const auto& [key, value] : json.items()) {
            if (key == "ship")
                delivery.ship = value;
            else if (key == "skip")
                delivery.skip = value;
            else if (key == "preload")
                delivery.preload = value;
            else if (key == "uses")
                delivery.uses = value;
            else
                throw SourceError(file, "\"" + key + "\" is no part of a delivery");
        }
    } catch (const nlohmann::json::exception& problem) {
        throw SourceError(file, problem.what());
    }
    return delivery;
}
