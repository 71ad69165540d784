/*
 * Turns a JSON file into a Delivery and decides from it whether a bundle is installed.
 * ReadDelivery loads the text, Read picks the field for each key, and the ReadValue overloads
 * convert the value to that field's type. The inner functions throw DataErrors that don't know the
 * file; ReadDelivery turns them into SourceErrors that do.
 */
#include "tools/builder/delivery.h"

#include <algorithm>

#include "core/type.h"
#include "io/json.h"
#include "tools/builder/disk.h"

namespace Content {

template <class T>
static void ReadValue(const Value& from, T& to) {
    auto value = from.As<T>();
    if (!value) throw DataError("has a value of the wrong type: " + WriteJson(from));
    to = std::move(*value);
}

// More specialized than the template above, so maps come here. Each member goes through ReadValue
// again, which lets one function fill both `preload` and `uses`.
template <class T>
static void ReadValue(const Value& from, std::map<std::string, T>& to) {
    const auto* members = from.GetIf<Value::Record>();
    if (!members) throw DataError("has a value that is not an object: " + WriteJson(from));
    for (const auto& [name, value] : *members) ReadValue(value, to[name]);
}

static void Read(const Value& json, Delivery& to) {
    const auto* parts = json.GetIf<Value::Record>();
    if (!parts) throw DataError("is not an object");
    for (const auto& [key, value] : *parts) {
        if (key == "ship")
            ReadValue(value, to.ship);
        else if (key == "fetch")
            ReadValue(value, to.fetch);
        else if (key == "skip")
            ReadValue(value, to.skip);
        else if (key == "preload")
            ReadValue(value, to.preload);
        else if (key == "uses")
            ReadValue(value, to.uses);
        else
            throw DataError("\"" + key + "\" is not a known field");
    }
}

Delivery ReadDelivery(const Path& file) {
    Delivery delivery;
    if (!std::filesystem::exists(file)) return delivery;
    try {
        Read(ReadJson(ReadText(file)), delivery);
    } catch (const DataError& problem) {
        throw SourceError(file, problem.what());
    }
    return delivery;
}

// `fetch` wins over `ship`: with "*" in `ship` and "a" in `fetch`, "a" gives false and "b" gives
// true.
bool IsShipped(const Delivery& delivery, const std::string& bundle) {
    const auto contains = [](const std::vector<std::string>& list, std::string_view name) {
        return std::find(list.begin(), list.end(), name) != list.end();
    };
    return !contains(delivery.fetch, bundle) && (contains(delivery.ship, "*") || contains(delivery.ship, bundle));
}

}  // namespace Content
